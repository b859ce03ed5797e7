import { Component, inject, input } from '@angular/core';
import type { BetslipBet } from '../../services/bets/betslip-bet';
import { BetsService } from '../../services/bets/bets.service';
import { BetslipBetComponent } from '../rows/betslip-bet.component';

/** A bet with a button that makes it a banker. Every combination of the system then includes this bet. */
@Component({
  selector: 'betslip-bet-bankers',
  imports: [BetslipBetComponent],
  template: `
    <betslip-bet-events [bet]="bet()">
      <button
        betAction
        type="button"
        class="qv-tool"
        aria-label="Bankier"
        [attr.aria-pressed]="bet().isBanker"
        (click)="betsService.toggleBanker(bet().selection.id)"
      >
        <img class="qv-ico" [src]="'img/icons/' + (bet().isBanker ? 'banker.svg' : 'banker-grey.svg')" alt="" />
      </button>
    </betslip-bet-events>
  `,
  styles: `
    [aria-pressed='true'] {
      --qv-icon: var(--qv-icon-accent);
      background: var(--qv-accent-tint);
    }
  `,
})
export class BetslipBetBankersComponent {
  readonly bet = input.required<BetslipBet>();
  protected readonly betsService = inject(BetsService);
}
