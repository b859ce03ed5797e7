import { DecimalPipe } from '@angular/common';
import { Component, inject, viewChild } from '@angular/core';
import type { GrantedBonus } from '../../../records/bonuses.model';
import { ProductType } from '../../../records/app.enums';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { addressPages } from './address-pages';
import { BonusCancelModalComponent, BonusType } from './bonus-cancel-modal.component';
import { BonusesListFooterComponent } from './bonuses-list-footer.component';
import { bonusChanges } from '../bonus-changes';
import { WalletService } from '../wallet.service';

const ACTIVE = 'A';

/** Lists the granted bonuses and how much of the required turnover the player has reached. */
@Component({
  selector: 'my-bonuses',
  imports: [BonusCancelModalComponent, BonusesListFooterComponent, DecimalPipe, LoadingStateComponent],
  templateUrl: './settings-my-bonuses.component.html',
  styleUrls: ['../../pages/page.css', '../../pages/card-rows.css'],
})
export class SettingsMyBonusesComponent {
  private readonly walletService = inject(WalletService);
  private readonly cancelModal = viewChild.required(BonusCancelModalComponent);
  protected readonly types = BonusType;
  protected readonly bonuses = addressPages('my-bonuses-page', (page) => this.walletService.getMyBonuses(page));
  protected readonly changes = bonusChanges(this.bonuses);

  /**
   * Sum of the bonus money and the player's own money in the bonus. Rounded, because adding decimals can leave stray
   * digits.
   */
  protected amountOf({ real_part, granted_amount }: GrantedBonus): number {
    return Math.round((Number(real_part) + Number(granted_amount)) * 100) / 100;
  }

  protected currencyOf({ active_bonus_balance }: GrantedBonus): string {
    const code = active_bonus_balance?.currency?.toUpperCase() || 'EUR';
    return code === 'EUR' ? '€' : ` ${code}`;
  }

  protected canBeCancelled({ raw_status, product }: GrantedBonus): boolean {
    return raw_status === ACTIVE && product !== ProductType.sportsbook;
  }

  protected cancel({ id, active_bonus_balance }: GrantedBonus): void {
    this.cancelModal().confirm({
      ...active_bonus_balance,
      accept: () => this.changes.cancel(id, this.walletService.cancelBonus(id)),
    });
  }
}
