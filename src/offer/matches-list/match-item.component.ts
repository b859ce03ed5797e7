import { DatePipe } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { MarketSelectionsComponent } from '../markets-list/market-selections.component';
import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import { Stats } from '../../records/stats.model';
import { periodWord } from '../../records/sport-periods';
import { clockText } from '../odds/match-time.component';
import { EParticipant } from '../odds/participant.enum';
import { ScorePipe } from '../odds/score.pipe';
import { SingleMatchViewService } from '../addresses/single-match-view.service';
import { followRecord } from '../store/record-changes';
import { LinkOpenDirective } from '../../ui/views/link-open.directive';

/** One match of a list. A tap on the teams opens the match's page, a tap on odds sends the selection to the betslip. */
@Component({
  selector: 'match-item',
  imports: [DatePipe, LinkOpenDirective, MarketSelectionsComponent, ScorePipe],
  host: {
    class: 'qv-halves qv-match',
    '[class.is-suspended]': 'state().isSuspended',
    '[hidden]': '!state().isVisible',
  },
  templateUrl: './match-item.component.html',
  styleUrl: './match-item.component.css',
})
export class MatchItemComponent {
  private readonly pages = inject(SingleMatchViewService);

  readonly match = input.required<Match>();
  /** Contains the `primaryColumn` of each market that the row shows, not the market's `id`. */
  readonly marketsIds = input<readonly (number | undefined)[]>([]);
  readonly showLeague = input(true);
  readonly live = input(false);
  /**
   * Set in lists of top matches: if the match lacks the chosen market, the row shows its first primary market instead.
   */
  readonly top = input(false);

  protected readonly eParticipant = EParticipant;
  protected readonly address = computed(() => this.pages.addressOf(this.match()));
  protected readonly region = computed(() => this.match().sportsGroups?.[1]);
  protected readonly league = computed(() => this.match().sportsGroups?.[2]);

  /**
   * Copies the fields shown here. Live updates change the match object itself, so only a copy reveals what has changed.
   */
  protected readonly state = computed(
    () => {
      const { isVisible, isSuspended, stats } = followRecord(this.match());
      return { isVisible, isSuspended, score: stats?.score, time: this.live() ? this.timeText(this.match()) : '' };
    },
    {
      equal: (a, b) =>
        a.time === b.time && a.score === b.score && a.isVisible === b.isVisible && a.isSuspended === b.isSuspended,
    },
  );

  protected readonly markets = computed(
    () => {
      const { primaryMarkets = [] } = followRecord(this.match());
      const markets = this.marketsIds().map((id) => primaryMarkets.find(({ primaryColumn }) => primaryColumn === id));
      if (this.top() && !markets[0]) markets.splice(0, Infinity, primaryMarkets[0]);
      return markets.map((market) => ({ market, isVisible: !!market?.isVisible }));
    },
    { equal: (a, b) => a.length === b.length && a.every((cell, i) => sameCell(cell, b[i]!)) },
  );

  protected openMatch(): void {
    this.pages.openMatch(this.match());
  }

  private timeText({ group, sportsGroups, stats }: Match): string {
    if (!stats) return '';
    if (group?.label === 'football') return clockText(stats);
    const sport = sportsGroups?.[0]?.label ?? '';
    const withPeriod = new Stats(stats);
    withPeriod.getPeriodDependedData(sport);
    const { periodOrderNumeral } = withPeriod;
    return periodOrderNumeral ? `${periodOrderNumeral} ${periodWord(sport)}` : '';
  }
}

interface MarketCell {
  market: Market | undefined;
  isVisible: boolean;
}
const sameCell = (a: MarketCell, b: MarketCell): boolean => a.market === b.market && a.isVisible === b.isVisible;
