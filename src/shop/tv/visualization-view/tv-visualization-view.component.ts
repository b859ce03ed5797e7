import { Component, type Signal, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, type ParamMap, Router } from '@angular/router';
import { MarketsListComponent } from '../../../offer/markets-list/markets-list.component';
import { followRecord } from '../../../offer/store/record-changes';
import type { Match } from '../../../records/match.model';
import { VisualizationsComponent } from '../../../sports/visualizations/visualizations.component';
import { TvMatchesGroupComponent } from '../matches-list/tv-matches-group.component';
import { type OfferQuery, followOffer } from '../shared/follow-offer';
import { sportOf } from '../shared/sport-parameter';
import { TvClockComponent } from '../shared/tv-clock.component';
import { TvInformationBarComponent } from '../shared/tv-information-bar.component';
import { TvType } from '../shared/tv-type';

const MINUTE_IN_MILISECONDS = 60_000;
/** The longest delay of a browser timer, in milliseconds. Longer timers would fire at once. */
const LONGEST_TIMER = 2 ** 31 - 1;

/** Which live matches are shown in turn: those of the sport in the URL, the top matches, or all. */
const TvVisualizationSource = { SPORT: 1, TOP: 2, ALL: 3 } as const;
type TvVisualizationSource = (typeof TvVisualizationSource)[keyof typeof TvVisualizationSource];

/** Shows live matches one after another, each with its match tracker. */
@Component({
  selector: 'tv-visualization-view',
  imports: [
    MarketsListComponent,
    TvClockComponent,
    TvInformationBarComponent,
    TvMatchesGroupComponent,
    VisualizationsComponent,
  ],
  templateUrl: './tv-visualization-view.component.html',
  styleUrl: './tv-visualization-view.component.css',
})
export class TvVisualizationViewComponent {
  private readonly router = inject(Router);
  private readonly params = toSignal(inject(ActivatedRoute).queryParamMap, { requireSync: true });
  protected readonly sportId = computed(() => sportOf(this.params().get('sport')));
  protected readonly right = computed(() => this.params().get('right'));
  protected readonly bottom = computed(() => this.params().get('bottom'));
  protected readonly tvType = TvType.ConferenceView;

  /**
   * Which live matches to load: those of one sport, the top matches, or all. Each load sets a new object. If the
   * signal's value stayed the same, no load would start.
   */
  private readonly load = signal<{ source: TvVisualizationSource } | undefined>(undefined);
  private readonly offer = followOffer(() => this.queryOf(this.load()?.source));
  /**
   * True while the display shows the matches of the loaded list one after another. A reload of the list must not make
   * the display start again with the first match.
   */
  private blocked = false;
  private candidates: readonly Match[] = [];
  private availableMatchesIndex = 0;
  private startFrom = 0;
  private startFromParamWasUsed = false;
  private isMoreMatchesThenInLastQueue = false;

  /**
   * The visible match as it was when it was chosen. It isn't replaced with newer data, because a new object would
   * restart the match tracker.
   */
  protected readonly match = signal<Match | undefined>(undefined);
  /** The visible match with its current data. */
  protected readonly currentMatch: Signal<Match | undefined> = computed(() => {
    const chosen = this.match();
    return this.offer.matches().find(({ id }) => id === chosen?.id) ?? chosen;
  });
  protected readonly primaryMarkets = computed(
    () => {
      const match = this.currentMatch();
      return match ? followRecord(match).primaryMarkets.filter(({ isVisible }) => isVisible) : [];
    },
    { equal: (a, b) => a.length === b.length && a.every((market, index) => market === b[index]) },
  );
  protected readonly currentSportMatches = computed(() => {
    const sport = this.match()?.sportsGroups?.[0]?.id;
    return this.offer.matches().filter(({ sportsGroups }) => sportsGroups?.[0]?.id === sport);
  });

  constructor() {
    effect((onCleanup) => {
      const params = this.params();
      untracked(() => {
        this.startFrom = startFromOf(params);
        this.changeMatch();
      });
      const timer = setInterval(() => this.changeMatch(), Math.min(minutesOf(params) * MINUTE_IN_MILISECONDS, LONGEST_TIMER)); // prettier-ignore
      onCleanup(() => clearInterval(timer));
    });
    this.offer.answers.pipe(takeUntilDestroyed()).subscribe(() => {
      if (!this.blocked) this.getMatchesWithSoftnetViz(this.offer.matches());
    });
    effect(() => {
      const matches = this.offer.matches();
      const shown = this.match();
      // Shows the next match if the visible match has disappeared from the list. Despite its name, `blocked` means that
      // the list has loaded.
      if (shown && this.blocked && !includes(matches, shown)) untracked(() => this.getNextAvailableMatch());
    });
  }

  private changeMatch(): void {
    if (this.candidates.length) this.getNextAvailableMatch();
    else this.getMatches(TvVisualizationSource.SPORT);
  }

  private getMatches(source: TvVisualizationSource): void {
    this.blocked = false;
    this.load.set({ source: this.sportId() ? source : TvVisualizationSource.ALL });
  }

  private queryOf(source: TvVisualizationSource | undefined): OfferQuery | undefined {
    if (!source) return undefined;
    if (source === TvVisualizationSource.TOP) return { live: true, top: true, limit: 20 };
    return { live: true, sportId: source === TvVisualizationSource.SPORT ? this.sportId() : undefined };
  }

  private getMatchesWithSoftnetViz(matches: readonly Match[]): void {
    this.blocked = true;
    const candidates = matches.filter(({ livescoreproId }) => !!livescoreproId);
    if (!candidates.length && this.load()?.source === TvVisualizationSource.SPORT) {
      // No match of this sport has a tracker, so the top matches are loaded instead. Don't empty `candidates` here, or
      // the app could load the same lists again and again.
      this.getMatches(TvVisualizationSource.TOP);
      return;
    }
    const earlier = this.candidates.length;
    this.candidates = candidates;
    this.isMoreMatchesThenInLastQueue = this.candidates.length > earlier;
    this.startFromParamWasUsed ||= startFromOf(this.params()) < this.candidates.length;
    this.availableMatchesIndex = this.startFrom;
    if (this.candidates.length) this.getNextAvailableMatch();
    // There is no match to show, so the display switches to the shop's main screen. The URL must contain
    // `minutesToShift`, because without this parameter the main screen would never switch back to the match tracker.
    else {
      const minutesToShift = minutesOf(this.params());
      void this.router.navigate(['/en'], { queryParams: { minutesToShift }, queryParamsHandling: 'merge' });
    }
  }

  private getNextAvailableMatch(): void {
    const matches = this.offer.matches();
    while (this.availableMatchesIndex < this.candidates.length) {
      const next = this.candidates[this.availableMatchesIndex++]!;
      if (!includes(matches, next)) continue;
      if (this.match()?.id !== next.id) this.match.set(next);
      return;
    }
    const isParameterDue = this.isMoreMatchesThenInLastQueue && !this.startFromParamWasUsed;
    this.startFrom = isParameterDue ? startFromOf(this.params()) : 0;
    this.getMatches(TvVisualizationSource.SPORT);
  }
}

const includes = (matches: readonly Match[], { id }: Match): boolean => matches.some((match) => match.id === id);

function startFromOf(params: ParamMap): number {
  const position = Number(params.get('startFrom'));
  return Number.isInteger(position) && position >= 0 ? position : 0;
}

function minutesOf(params: ParamMap): number {
  const minutes = Number(params.get('minutesToShift'));
  return Number.isFinite(minutes) && minutes > 0 ? minutes : 1;
}
