import { Component, computed, inject, input } from '@angular/core';
import type { BetslipBet } from '../../services/bets/betslip-bet';
import { BetsService } from '../../services/bets/bets.service';
import { BetslipSettingsService } from '../../services/money/betslip-settings.service';
import { TypeSingleService } from '../../services/types/type-single.service';
import { BetslipBetComponent } from '../rows/betslip-bet.component';
import { BetslipSelectionErrorsComponent } from '../../errors/betslip-selection-errors.component';
import { StakeWarningsService } from '../../errors/stake-warnings.service';
import { VirtualKeyboardInputComponent } from '../stakes/virtual-keyboard-input.component';

/**
 * A single bet with a field for its stake. If the betslip has only one bet, the stake is entered in the summary
 * instead.
 */
@Component({
  selector: 'betslip-bet-single',
  imports: [BetslipBetComponent, BetslipSelectionErrorsComponent, VirtualKeyboardInputComponent],
  template: `
    <betslip-bet-combi [bet]="bet()">
      <div betWarnings>
        <betslip-selection-errors [warnings]="warnings()" />
        @if (limit(); as limit) {
          <p class="limit">(limit: {{ limit }})</p>
        }
      </div>
      @if (hasOwnStake()) {
        <virtual-keyboard-input
          betStake
          title="Stawka"
          [amount]="bet().stake"
          [selectionId]="bet().selection.id"
          (typed)="single.enterBetStake($event, bet().selection.id)"
        />
      }
    </betslip-bet-combi>
  `,
  styles: `
    .limit {
      font-size: var(--qv-text-xs);
      color: var(--qv-ink-3);
    }
    virtual-keyboard-input {
      grid-column: 1 / -1;
      margin-right: 0.75rem;
    }
  `,
})
export class BetslipBetSingleComponent {
  readonly bet = input.required<BetslipBet>();
  protected readonly single = inject(TypeSingleService);
  private readonly betsService = inject(BetsService);
  private readonly settingsService = inject(BetslipSettingsService);
  private readonly stakeWarnings = inject(StakeWarningsService);

  protected readonly warnings = computed(() => this.stakeWarnings.ofBet(this.bet()));
  protected readonly limit = computed(() => {
    const limit = this.bet().selection.limit ?? 0;
    return this.settingsService.showLimit() && limit > 0 ? limit : undefined;
  });
  protected readonly hasOwnStake = computed(() => this.betsService.getNumberOfBets() > 1);
}
