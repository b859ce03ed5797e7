import { DatePipe, DecimalPipe, UpperCasePipe } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import type { Observable } from 'rxjs';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { outcomeNow } from '../../core/requests/command';
import { OPERATION_FAILED, serverMessage } from '../../ui/forms/server-messages';
import { ListEndComponent } from '../lists/list-end.component';
import { playerPages } from '../lists/player-pages';
import { MyBonusesService, ReorderDirection } from './my-bonuses.service';

const UNKNOWN = 'Nie wiemy, czy zmiana doszła do skutku. Sprawdź kolejkę bonusów.';
const NOTICE_DURATION = 8000;

/** Bonuses that wait for their turn; the player decides in which order, and which not at all. */
@Component({
  selector: 'available',
  imports: [DatePipe, DecimalPipe, ListEndComponent, UpperCasePipe],
  templateUrl: './available.component.html',
  styleUrl: '../lists/list-table.css',
})
export class AvailableComponent {
  private readonly myBonusesService = inject(MyBonusesService);
  private readonly snackbarService = inject(SnackbarService);
  private readonly tapShield = inject(TapShieldService);

  protected readonly queue = playerPages((page) => this.myBonusesService.getUserBonusQueue(page));
  private readonly isPosting = signal(false);
  /** The rows are about to move: a tap would reach another bonus. */
  protected readonly isBusy = computed(() => this.isPosting() || this.queue.state().state === 'loading');
  protected readonly isLastPage = computed(
    () => this.queue.shown() + 1 >= Math.ceil(this.queue.count() / this.queue.perPage()),
  );

  protected onUp(id: number): void {
    this.change(this.myBonusesService.reorderUserBonusQueueItem(id, ReorderDirection.TOP));
  }
  protected onDown(id: number): void {
    this.change(this.myBonusesService.reorderUserBonusQueueItem(id, ReorderDirection.DOWN));
  }
  protected onCancel(id: number): void {
    this.change(this.myBonusesService.cancelUserBonusQueueItem(id));
  }

  private change(request: Observable<unknown>): void {
    if (this.isBusy()) return;
    this.isPosting.set(true);
    this.tapShield.raise();
    const reload = () => {
      this.queue.again();
      this.isPosting.set(false);
    };
    request.pipe(outcomeNow({ isDone: (_body): _body is unknown => true })).subscribe((result) => {
      if (result.state !== 'done')
        this.snackbarService.show({
          content: result.state === 'unknown' ? UNKNOWN : (serverMessage(result.refusal) ?? OPERATION_FAILED),
          duration: NOTICE_DURATION,
        });
      reload();
    });
  }
}
