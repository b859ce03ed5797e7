import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, signal } from '@angular/core';
import { SwipeDirective } from '../../../../ui/views/swipe.directive';
import type { BetslipBet } from '../../services/bets/betslip-bet';
import { BetsService } from '../../services/bets/bets.service';
import { BetslipRateComponent } from './betslip-rate.component';
import { CountdownTimerComponent } from './countdown-timer.component';

/**
 * A bet on the betslip, with its odds and a remove button. The slots `betStake` and `betWarnings` are for single bets.
 * Content in the slot `betAction` replaces the remove button.
 */
@Component({
  selector: 'betslip-bet-combi, betslip-bet-events',
  imports: [BetslipRateComponent, CountdownTimerComponent, NgTemplateOutlet, SwipeDirective],
  templateUrl: './betslip-bet.component.html',
  styleUrl: './betslip-bet.component.css',
})
export class BetslipBetComponent {
  readonly bet = input.required<BetslipBet>();
  private readonly betsService = inject(BetsService);
  protected readonly additionalInfoVisible = signal(false);
  protected readonly path = computed(() =>
    this.bet()
      .match.sportsGroups.slice(0, 3)
      .map(({ name }) => name)
      .join(' / '),
  );
  protected readonly info = computed(() => this.bet().match.stats?.info);

  toggleAdditionalInfo(): void {
    this.additionalInfoVisible.update((visible) => !visible);
  }

  deleteBet(): void {
    this.betsService.deleteBetId(this.bet().selection.id);
  }
}
