import { Component, computed, inject, input } from '@angular/core';
import { StakePipe } from '../../../../ui/pipes/stake.pipe';
import { BetslipSettingsService } from '../../services/money/betslip-settings.service';
import type { SummaryWarnings } from './stake-warnings.service';

/** What is wrong with the stake being typed, or with one of those that it is split into. */
@Component({
  selector: 'betslip-virtual-keyboard-selection-errors',
  imports: [StakePipe],
  template: `
    @if (warnings().possibleWinBelowStake) {
      <p class="qv-banner is-error">
        {{
          warnings().isMulti
            ? 'Możliwa wygrana dla jednej selekcji jest niższa od stawki'
            : 'Możliwa wygrana jest niższa od stawki.'
        }}
      </p>
    }
    @if (warnings().underMinimumStake) {
      <p class="qv-banner is-error">
        {{ warnings().isMulti ? 'Minimalna dozwolona stawka dla selekcji to' : 'Minimalna stawka to' }}
        {{ settingsService.getMinimumStake() ?? 0 | stake: currency() }}
      </p>
    }
    @if (warnings().limitExceed) {
      <p class="qv-banner is-error">
        @if (warnings().isMulti) {
          Maksymalna dozwolona stawka dla jednej z selekcji to
        } @else {
          Maksymalna stawka to {{ warnings().limit | stake: currency() }}
        }
      </p>
    }
  `,
  styles: `
    .qv-banner {
      margin-top: var(--qv-2);
    }
  `,
})
export class KeypadWarningsComponent {
  readonly warnings = input.required<SummaryWarnings>();
  protected readonly settingsService = inject(BetslipSettingsService);
  protected readonly currency = computed(() => this.settingsService.getCurrency() ?? '');
}
