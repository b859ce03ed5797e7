import { Component, computed, inject } from '@angular/core';
import { ErrorsService } from '../../errors/errors.service';
import { eError } from '../../../../records/betslip.enums';
import { BetsService } from '../../services/bets/bets.service';
import { groupByMatch } from '../rows/group-by-match';
import { BetslipBetSingleComponent } from './betslip-bet-single.component';
import { BetslipSummarySingleComponent } from './betslip-summary-single.component';

/**
 * Shows the betslip's bets as singles. While the banner about conflicting bets is visible, bets on the same match are
 * highlighted.
 */
@Component({
  selector: 'betslip-type-single',
  imports: [BetslipBetSingleComponent, BetslipSummarySingleComponent],
  template: `
    <div class="sb-betslip-bets">
      @for (group of groupedBets(); track group.matchId) {
        <div [class.sb-conflict]="conflictErrorVisible() && group.bets.length > 1">
          @for (bet of group.bets; track bet.selection.id) {
            <betslip-bet-single [bet]="bet" />
          }
        </div>
      }
    </div>
    <betslip-summary-single />
  `,
  // A box around the summary would keep it from sticking to the bottom of the panel.
  styles: ':host { display: contents }',
})
export class BetslipTypeSingleComponent {
  private readonly errorsService = inject(ErrorsService);
  private readonly betsService = inject(BetsService);
  protected readonly groupedBets = computed(() => groupByMatch(this.betsService.bets()));
  protected readonly conflictErrorVisible = computed(() => this.errorsService.getError(eError.Conflict).visible);
}
