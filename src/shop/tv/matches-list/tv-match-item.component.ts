import { DatePipe } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { MarketSelectionsComponent } from '../../../offer/markets-list/market-selections.component';
import { clockText } from '../../../offer/odds/match-time.component';
import { EParticipant } from '../../../offer/odds/participant.enum';
import { ScorePipe } from '../../../offer/odds/score.pipe';
import { followRecord } from '../../../offer/store/record-changes';
import type { Market } from '../../../records/market.model';
import type { Match } from '../../../records/match.model';
import { type TopDisplayMessage, TopDisplayAction } from '../../top-display/top-display-message';
import { TopDisplayService } from '../../top-display/top-display.service';
import { MATCH_ITEM_CSS_HEIGHT } from '../shared/sizes';
import { TvMatchNameComponent } from '../shared/tv-match-name.component';
import { getTvMarkets } from './tv-markets';

@Component({
  selector: '[tv-match-item]',
  imports: [DatePipe, MarketSelectionsComponent, ScorePipe, TvMatchNameComponent],
  host: {
    '[class.is-live]': 'live()',
    '[class.is-suspended]': 'state().isSuspended',
    '[style.height.px]': 'height',
  },
  templateUrl: './tv-match-item.component.html',
  styleUrl: './tv-match-item.component.css',
})
export class TvMatchItemComponent {
  private readonly topDisplay = inject(TopDisplayService);

  readonly match = input.required<Match>();
  readonly live = input(false);
  /** The market columns chosen in the list's header. If undefined, `getTvMarkets` chooses the markets. */
  readonly marketsIds = input<readonly (number | undefined)[]>();

  protected readonly height = MATCH_ITEM_CSS_HEIGHT;
  protected readonly eParticipant = EParticipant;
  protected readonly state = computed(
    () => {
      const { isSuspended, stats } = followRecord(this.match());
      return { isSuspended, score: stats?.score, time: clockText(stats) };
    },
    { equal: (a, b) => a.isSuspended === b.isSuspended && a.score === b.score && a.time === b.time },
  );

  /**
   * The markets in the row's columns. They follow live updates, because the sportsbook may replace markets at any time.
   */
  protected readonly _markets = computed(
    () => {
      const { primaryMarkets = [] } = followRecord(this.match());
      const columns = this.marketsIds();
      const markets = columns
        ? columns.map((column) =>
            primaryMarkets.find(({ primaryColumn }) => primaryColumn !== undefined && primaryColumn === column),
          )
        : getTvMarkets(primaryMarkets);
      return markets.map((market) => ({ market, isHidden: !market?.isVisible }));
    },
    { equal: (a, b) => a.length === b.length && a.every((slot, index) => sameSlot(slot, b[index]!)) },
  );
  /** The only market shown for an upcoming match, under the titles "1 x 2". A two-way market leaves "x" empty. */
  protected readonly outcome = computed(() =>
    this._markets()
      .slice(0, 2)
      .find(({ market }) => market),
  );
  protected readonly emptyColumns = computed(() => {
    const first = this._markets().findIndex(({ market }) => market);
    return first < 0 ? this._markets().length : first;
  });
  protected readonly nameColumns = computed(() => `span ${1 + this.emptyColumns()}`);

  /** Tells the main display which match was tapped. */
  protected openMatch(): void {
    const { id, isLive, sportsGroups, participants } = this.match();
    const groups = isLive ? sportsGroups.slice(0, 1) : sportsGroups;
    const message: TopDisplayMessage = {
      action: TopDisplayAction.NAVIGATE_TO_MATCH,
      data: {
        isLive: this.live(),
        openMatchDetails: {
          ids: [...groups.map((group) => group.id), id],
          names: groups.map(({ name }) => name),
          labels: groups.map(({ label }) => label),
        },
        participants,
      },
    };
    this.topDisplay.send(JSON.stringify(message));
  }
}

interface Slot {
  market: Market | undefined;
  isHidden: boolean;
}
const sameSlot = (a: Slot, b: Slot): boolean => a.market === b.market && a.isHidden === b.isHidden;
