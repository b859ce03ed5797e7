import { DecimalPipe, UpperCasePipe } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { DateTextPipe } from '../../../ui/pipes/date-text.pipe';
import { TapOnceDirective } from '../../../ui/views/tap-once.directive';
import { ListEndComponent } from '../../pages/list-end.component';
import { playerPages } from '../../pages/player-pages';
import { bonusChanges } from '../bonus-changes';
import { MyBonusesService } from '../my-bonuses.service';
import { ReorderDirection } from '../wallet.service';

/** Lists the bonuses in the queue. The player can reorder or remove them. */
@Component({
  selector: 'available',
  imports: [DateTextPipe, DecimalPipe, ListEndComponent, TapOnceDirective, UpperCasePipe],
  templateUrl: './available.component.html',
  styleUrl: '../../pages/list-table.css',
})
export class AvailableComponent {
  private readonly myBonusesService = inject(MyBonusesService);

  protected readonly queue = playerPages((page) => this.myBonusesService.getUserBonusQueue(page));
  protected readonly changes = bonusChanges(this.queue);
  protected readonly isLastPage = computed(
    () => this.queue.shown() + 1 >= Math.ceil(this.queue.count() / this.queue.perPage()),
  );

  protected onUp(id: number): void {
    this.move(id, ReorderDirection.TOP);
  }
  protected onDown(id: number): void {
    this.move(id, ReorderDirection.DOWN);
  }
  protected onCancel(id: number): void {
    this.changes.reject(id, this.myBonusesService.cancelUserBonusQueueItem(id));
  }

  private move(id: number, direction: ReorderDirection): void {
    this.changes.move(id, this.myBonusesService.reorderUserBonusQueueItem(id, direction));
  }
}
