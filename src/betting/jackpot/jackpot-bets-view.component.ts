/*
 * Loads the jackpot named in the route, shows the time left until it starts, and turns the picks
 * of all matches into a number of lines and a permission to bet. Picks come up from the market
 * rows through `onSelectionToggled` and go into `JackpotService`, which the stake buttons use to
 * place the bet. `take` has to reset this shared state for each jackpot, or the new id would be
 * combined with old picks.
 */
import { Component, inject, signal, viewChildren } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { switchMap } from 'rxjs';
import { ServerClock } from '../../core/requests/server-clock.service';
import { JackpotBetsMarketComponent } from './jackpot-bets-market.component';
import { JackpotBetsStakeComponent } from './jackpot-bets-stake.component';
import { countLines, readStart } from './jackpot-rules';
import { type Jackpot, JackpotStatus } from './jackpot.model';
import { JackpotService, shownCurrency } from './jackpot.service';
import { NO_TIME, timeLeftTo } from './time-left';

const SECOND = 1_000;

/** The page of one jackpot. The player picks results for every match and then chooses a stake. */
@Component({
  selector: 'jackpot-bets-view',
  imports: [JackpotBetsMarketComponent, JackpotBetsStakeComponent],
  templateUrl: './jackpot-bets-view.component.html',
  styleUrl: './jackpot-bets-view.component.css',
})
export class JackpotBetsViewComponent {
  private readonly clock = inject(ServerClock);
  private readonly jackpotService = inject(JackpotService);
  private readonly rows = viewChildren(JackpotBetsMarketComponent);

  protected readonly jackpotStatus = JackpotStatus;
  protected readonly jackpot = signal<Jackpot | undefined>(undefined);
  /**
   * Highest winnings among the stakes, or undefined for a jackpot that has no stakes.
   */
  protected readonly maxWinning = signal<number | undefined>(undefined);
  protected readonly linesCount = signal(1);
  protected readonly timeLeft = signal(NO_TIME);
  protected readonly currency = shownCurrency();

  constructor() {
    // When the id changes, the first `switchMap` drops a request that is still running. The second
    // ends the old countdown once the new jackpot arrives, and calls `take` before the new
    // countdown begins.
    inject(ActivatedRoute)
      .paramMap.pipe(
        switchMap((params) => this.jackpotService.getJackpotById(params.get('id')!)),
        switchMap((jackpot) => {
          this.take(jackpot);
          return timeLeftTo(readStart(jackpot.dateFrom), SECOND, this.clock);
        }),
        takeUntilDestroyed(),
      )
      .subscribe((timeLeft) => this.timeLeft.set(timeLeft));
  }

  /**
   * Reads all rows again, not just the one that changed. Picks of 3, 2, 1 and 1 make 6 lines; a
   * single match without a pick is enough to keep betting disabled.
   */
  protected onSelectionToggled(): void {
    const picks = this.rows().map((row) => row.picks);
    this.linesCount.set(countLines(picks.map(({ length }) => length)));
    this.jackpotService.selectedSelections = picks.flat();
    this.jackpotService.enablePlaceBet.set(picks.every(({ length }) => length > 0));
  }

  private take(jackpot: Jackpot): void {
    this.jackpot.set(jackpot);
    this.maxWinning.set(jackpot.stakes && Math.max(...jackpot.stakes.map(({ winnings }) => winnings)));
    this.linesCount.set(1);
    this.jackpotService.jackpotId = jackpot.id;
    this.jackpotService.selectedSelections = [];
    this.jackpotService.enablePlaceBet.set(false);
  }
}
