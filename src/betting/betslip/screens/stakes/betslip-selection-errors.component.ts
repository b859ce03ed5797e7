import { Component, inject, input } from '@angular/core';
import { StakePipe } from '../../../../ui/pipes/stake.pipe';
import { BetslipSettingsService } from '../../services/money/betslip-settings.service';
import type { StakeWarnings } from './stake-warnings.service';

/** What is wrong with one stake. */
@Component({
  selector: 'betslip-selection-errors',
  imports: [StakePipe],
  template: `
    @let currency = settingsService.getCurrency() ?? '';
    @if (warnings().possibleWinBelowStake) {
      <p class="limit">Możliwa wygrana jest niższa od stawki{{ fullStop() ? '.' : '' }}</p>
    }
    @if (warnings().underMinimumStake) {
      <p class="limit">Minimalna stawka to {{ settingsService.getMinimumStake() ?? 0 | stake: currency }}</p>
    }
    @if (warnings().limitExceed) {
      <p class="limit">Maksymalna stawka to {{ warnings().limit | stake: currency }}</p>
    }
  `,
  styles: `
    .limit {
      margin-top: var(--qv-1);
      color: var(--qv-down);
      font-size: var(--qv-text-xs);
      font-weight: var(--qv-medium);
    }
  `,
})
export class BetslipSelectionErrorsComponent {
  readonly warnings = input.required<StakeWarnings>();
  readonly fullStop = input(true);
  protected readonly settingsService = inject(BetslipSettingsService);
}
