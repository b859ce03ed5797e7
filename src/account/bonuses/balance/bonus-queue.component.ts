import { DecimalPipe, UpperCasePipe } from '@angular/common';
import { Component, inject, viewChild } from '@angular/core';
import type { QueuedBonus } from '../../../records/bonuses.model';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { TapOnceDirective } from '../../../ui/views/tap-once.directive';
import { addressPages } from './address-pages';
import { BonusCancelModalComponent, BonusType } from './bonus-cancel-modal.component';
import { BonusesListFooterComponent } from './bonuses-list-footer.component';
import { bonusChanges } from '../bonus-changes';
import { type ReorderDirection, WalletService } from '../wallet.service';

/** Deposit bonuses in the order in which they will be applied. */
@Component({
  selector: 'bonus-queue',
  imports: [
    BonusCancelModalComponent,
    BonusesListFooterComponent,
    DecimalPipe,
    LoadingStateComponent,
    TapOnceDirective,
    UpperCasePipe,
  ],
  templateUrl: './bonus-queue.component.html',
  styleUrls: ['../../pages/list-table.css', '../../pages/page.css', './bonus-table.css'],
})
export class BonusQueueComponent {
  private readonly walletService = inject(WalletService);
  private readonly cancelModal = viewChild.required(BonusCancelModalComponent);
  protected readonly types = BonusType;
  protected readonly queue = addressPages('bonus-queue-page', (page) => this.walletService.getUserBonusQueue(page));
  protected readonly changes = bonusChanges(this.queue);

  protected readonly statuses: Partial<Record<string, string>> = {
    Q: 'Pending',
    A: 'Applied',
    C: 'Cancelled',
    F: 'Failed',
  };

  protected move({ id }: QueuedBonus, direction: ReorderDirection): void {
    this.changes.move(id, this.walletService.reorderUserBonusQueueItem(direction, id));
  }

  protected cancel({ id, bonus_base_deposit, bonus_amount, bonus_currency }: QueuedBonus): void {
    this.cancelModal().confirm({
      real: bonus_base_deposit,
      bonus: bonus_amount,
      currency: bonus_currency,
      accept: () => this.changes.reject(id, this.walletService.cancelBonusQueue(id)),
    });
  }
}
