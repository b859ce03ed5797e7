import { Component, computed, inject } from '@angular/core';
import { BetsService } from '../../services/bets/bets.service';
import { BetslipBetComponent } from '../rows/betslip-bet.component';
import { groupByMatch } from '../rows/group-by-match';
import { BetslipSummaryCombiComponent } from './betslip-summary-combi.component';

/** The betslip as one combination. Bets on the same match are highlighted, because they can't be combined. */
@Component({
  selector: 'betslip-type-combi',
  imports: [BetslipBetComponent, BetslipSummaryCombiComponent],
  template: `
    <div class="sb-betslip-bets">
      @for (group of groupedBets(); track group.matchId) {
        <div [class.sb-conflict]="group.bets.length > 1">
          @for (bet of group.bets; track bet.selection.id) {
            <betslip-bet-combi [bet]="bet" />
          }
        </div>
      }
    </div>
    <betslip-summary-combi />
  `,
  // A box around the summary would keep it from sticking to the bottom of the panel.
  styles: ':host { display: contents }',
})
export class BetslipTypeCombiComponent {
  private readonly betsService = inject(BetsService);
  protected readonly groupedBets = computed(() => groupByMatch(this.betsService.bets()));
}
