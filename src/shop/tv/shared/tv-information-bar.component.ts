import { Component, computed, effect, input, signal, untracked, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { Market, Selection } from '../../../records/market.model';
import type { Match } from '../../../records/match.model';
import { followOffer } from './follow-offer';
import type { InformationBarItem } from './information-bar-item';
import { TvInformationBarItemComponent } from './tv-information-bar-item.component';
import { TvTickerComponent } from './tv-ticker.component';

const SLIDER_LIMIT = 5;

/** A ticker with the live matches whose score or odds have just changed. */
@Component({
  selector: 'tv-information-bar',
  imports: [TvInformationBarItemComponent, TvTickerComponent],
  template: `
    <tv-ticker [items]="informationBarItems()" [itemView]="itemView" />
    <ng-template #itemView let-item><tv-information-bar-item [informationBarItem]="item" /></ng-template>
  `,
  styles: `
    :host {
      display: grid;
      min-width: 0;
    }
  `,
})
export class TvInformationBarComponent {
  /** Id of the sport. Undefined for all sports. */
  readonly sportId = input<number>();

  protected readonly informationBarItems = signal<readonly InformationBarItem[]>([]);
  private readonly ticker = viewChild.required(TvTickerComponent);
  private readonly offer = followOffer(() => ({ live: true, sportId: this.sportId() }));
  /**
   * The last known score of each match. The store updates its match objects before it reports a change, so they no
   * longer contain the old score.
   */
  private scores = new Map<number, string | undefined>();
  private lastRate?: number;
  private replaceIndex?: number;

  constructor() {
    const candidates = computed(() => new Map(this.offer.matches().map((match) => [match.id, match])));
    effect(() => {
      const matches = candidates();
      this.scores = new Map(
        [...matches].map(([id, { stats }]) => [id, this.scores.has(id) ? this.scores.get(id) : stats?.score]),
      );
      // Each response contains new match objects. The ticker's items switch to these objects, and items whose match is
      // gone are removed.
      this.informationBarItems.update((items) =>
        items.flatMap((item) => {
          const match = matches.get(item.match.id);
          return match ? { ...item, match } : [];
        }),
      );
    });
    this.offer.updates
      .pipe(takeUntilDestroyed())
      .subscribe((match) => untracked(candidates).has(match.id) && this.takeUpdate(match));
  }

  private takeUpdate(match: Match): void {
    const score = match.stats?.score;
    if (this.scores.has(match.id) && this.scores.get(match.id) !== score) {
      this.scores.set(match.id, score);
      this.updateInformationBar(match);
      return;
    }
    const moved = getChangedSelection(match.primaryMarkets);
    if (!moved || moved.selection.rate.decimal === this.lastRate) return;
    this.lastRate = moved.selection.rate.decimal;
    this.updateInformationBar(match, moved);
  }

  private updateInformationBar(match: Match, moved?: MovedSelection): void {
    const items = this.informationBarItems();
    const place = items.findIndex(({ key }) => key === match.id);
    const item: InformationBarItem = { ...items[place], key: match.id, match, ...moved };
    if (place >= 0) this.informationBarItems.set(items.with(place, item));
    else if (items.length < SLIDER_LIMIT) this.informationBarItems.set([...items, item]);
    else {
      const left = this.getReplaceIndex();
      if (left !== undefined) this.informationBarItems.set(items.with(left, item));
    }
  }

  /**
   * Index of the item that a new item may replace. It must be off the screen, and must not be the item that was
   * replaced last.
   */
  private getReplaceIndex(): number | undefined {
    const left = this.ticker().placeLeft();
    this.replaceIndex = left === this.replaceIndex ? undefined : left;
    return this.replaceIndex;
  }
}

interface MovedSelection {
  market: Market;
  selection: Selection;
}

function getChangedSelection(markets: readonly Market[] = []): MovedSelection | undefined {
  for (const market of markets) {
    const selection = market.selections.find(({ rate }) => !!rate?.isIncreased !== !!rate?.isDecreased);
    if (selection) return selection.rate.decimal ? { market, selection } : undefined;
  }
  return undefined;
}
