import { DatePipe } from '@angular/common';
import { HttpErrorResponse } from '@angular/common/http';
import {
  Component,
  type ElementRef,
  computed,
  inject,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import {
  EMPTY,
  type Observable,
  Subject,
  catchError,
  defer,
  filter,
  finalize,
  from,
  map,
  merge,
  retry,
  switchMap,
  tap,
  throwError,
} from 'rxjs';
import { CONNECTION_PROBLEM, type Loaded } from '../../core/requests/loaded';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { MatchesService } from '../../offer/store/matches.service';
import { backoff } from '../../core/requests/backoff';
import { MarketsGroupTabComponent } from '../../offer/markets-list/markets-group-tab.component';
import { MarketsGroupComponent } from '../../offer/markets-list/markets-group.component';
import { followRecord, recordChanged } from '../../offer/store/record-changes';
import type { Market, MarketsGroup } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import { Stats } from '../../records/stats.model';
import { NavigationService } from '../../session/navigation/navigation.service';
import { keptChoice } from '../../session/navigation/page-memory.service';
import { MatchPeriodTypeComponent } from '../../offer/odds/match-period-type.component';
import { MatchTimeComponent } from '../../offer/odds/match-time.component';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { SlideComponent, SliderComponent } from '../../ui/slider/slider.component';
import { hasScene } from '../visualizations/shared/sports';
import { hasTrackerId } from '../visualizations/softnet.service';
import { VisualizationsComponent } from '../visualizations/visualizations.component';
import { MatchEndOfPeriodLabelComponent } from './match-end-of-period-label.component';
import { MatchExtraTimeLabelComponent } from './match-extra-time-label.component';
import { ScoreboardComponent, type ScoreboardType } from './scoreboard/scoreboard.component';

/** Imports for the template of the match page, which all editions share. */
export const singleMatchViewParts = [
  DatePipe,
  MarketsGroupComponent,
  MarketsGroupTabComponent,
  MatchEndOfPeriodLabelComponent,
  MatchExtraTimeLabelComponent,
  MatchPeriodTypeComponent,
  MatchTimeComponent,
  LoadingStateComponent,
  ScoreboardComponent,
  SlideComponent,
  SliderComponent,
  VisualizationsComponent,
];

/** The page of one match with all its markets. Live updates keep the page current. */
@Component({
  selector: 'single-match-view',
  imports: singleMatchViewParts,
  templateUrl: './single-match-view.component.html',
  styleUrl: './single-match-view.component.css',
})
export class SingleMatchViewComponent {
  private readonly matchesService = inject(MatchesService);
  private readonly navigation = inject(NavigationService);
  private readonly storage = inject(LocalStorageService);

  protected readonly match = signal<Match | undefined>(undefined);
  /** The store's own array of markets. The store changes it in place. */
  private markets: Market[] = [];
  private readonly marketsMoved = signal(0);

  /** Whether the match is still loading or has failed to load. Not used after the match has loaded. */
  protected readonly answer = signal<Loaded<void>>({ state: 'loading' });
  protected readonly tryAgain = new Subject<void>();

  /**
   * Copies the match's values that this page shows, after every change. The store changes the match object in place,
   * which signals don't notice.
   */
  protected readonly state = computed(() => {
    const match = this.match();
    if (!match) return undefined;
    const { isLive, isPre, isVisible, sportsGroups } = followRecord(match);
    const stats = new Stats(match.stats);
    const sport = sportsGroups?.[0]?.label ?? '';
    if (sport) stats.getPeriodDependedData(sport);
    return { isLive, isPre, isVisible, sport, stats };
  });
  private readonly isVisible = computed(() => this.state()?.isVisible);
  /**
   * Whether the match is finished. A match with several overtimes can reach the period number for "finished" while it
   * is still being played, so this number counts only if no markets are left.
   */
  protected readonly isFinished = computed(() => {
    const stats = this.state()?.stats;
    return stats?.eventType === 'finished' || (!!stats?.hasFinished() && !this.marketsGroups().length);
  });
  /** Whether the match is finished or withdrawn, so that nobody can bet on it any more. */
  protected readonly isOver = computed(() => !this.isVisible() || this.isFinished());

  protected readonly marketsGroups = computed<MarketsGroup[]>(() => {
    this.marketsMoved();
    this.isVisible();
    const match = this.match();
    return match ? this.matchesService.sortMarketsByGroup(this.markets, match) : [];
  });

  private readonly chosenGroup = keptChoice<{ id?: number; position: number }>('markets', { position: 0 });
  /**
   * The group of markets that is shown. The same group stays on the screen when other groups appear or disappear,
   * because otherwise the player could tap the odds of a wrong market. If the shown group itself disappears, a
   * neighbouring group is shown.
   */
  private readonly shownGroup = linkedSignal<MarketsGroup[], { id?: number; position: number }>({
    source: this.marketsGroups,
    computation: (groups, before) => {
      const shown = before?.value ?? untracked(this.chosenGroup);
      const position = groups.findIndex(({ group }) => group.id === shown.id);
      if (position >= 0) return { id: shown.id, position };
      const next = Math.min(shown.position, groups.length - 1);
      return groups[next] ? { id: groups[next].group.id, position: next } : shown;
    },
  });
  protected readonly secondSliderPosition = computed(() => this.shownGroup().position);
  private readonly groupTabs = viewChild<ElementRef<HTMLElement>>('groupTabs');

  /**
   * The match as it was when its external tracker was created. It is replaced only if another tracker is needed, for
   * example when the match starts.
   */
  protected readonly trackedMatch = signal<Match | undefined>(undefined);
  /**
   * This number is incremented to replace the `<visualizations>` component with a new one. An existing component can't
   * change from the external tracker to the app's own animation.
   */
  protected readonly box = signal(0);
  protected readonly isVizualization = computed(() => !!this.trackedMatch());
  /**
   * The match to visualize. Undefined if the external tracker doesn't cover the match and the app has no animation for
   * it.
   */
  protected readonly animatedMatch = computed(() => {
    if (this.isVizualization()) return this.trackedMatch();
    const match = this.match();
    return match && this.state()?.isLive && !hasTrackerId(match) && hasScene(this.state()?.sport) ? match : undefined;
  });
  protected readonly title = computed(() => {
    const { home, away } = this.match()?.participants ?? {};
    return [home, away].filter(Boolean).join(' vs ');
  });
  protected readonly firstSliderLabel = signal('short');
  /** The views that can be chosen at the top of the page, with their icons. */
  protected readonly views = computed(() => {
    const views: { label: ScoreboardType; name: string; icon: string }[] = [
      { label: 'short', name: 'Wynik', icon: 'score' },
    ];
    if (this.state()?.isLive) views.push({ label: 'full', name: 'Statystyki', icon: 'chart' });
    if (this.animatedMatch()) views.push({ label: 'medium', name: 'Wizualizacja', icon: 'desktop' });
    return views;
  });

  constructor() {
    this.storage.initialize(LocalStorageNamespace.SINGLE_MATCH);
    inject(ActivatedRoute)
      .paramMap.pipe(
        map((params) => params.get('id')),
        filter((id) => id !== null),
        switchMap((id) => this.open(id)),
        takeUntilDestroyed(),
      )
      .subscribe();
  }

  protected moveSliderToLabel(label: string): void {
    this.firstSliderLabel.set(label);
    this.keepView(label);
  }

  protected keepView(label: string): void {
    this.storage.setValue(LocalStorageNamespace.SINGLE_MATCH, 'firstSliderLabel', label);
  }

  protected keptView(): string | null {
    return this.storage.getValue<string>(LocalStorageNamespace.SINGLE_MATCH, 'firstSliderLabel');
  }

  protected onSelectMarketsGroup(id: number): void {
    this.showGroup(this.marketsGroups().findIndex(({ group }) => group.id === id));
  }

  protected onSecondSliderPositionChange(position: number): void {
    this.showGroup(position);
    // After a swipe far down the page, the tabs may be off-screen. They are scrolled into view to show which group of
    // markets is open.
    this.groupTabs()?.nativeElement.scrollIntoView({ block: 'nearest' });
  }

  private showGroup(position: number): void {
    const group = { id: this.marketsGroups()[position]?.group.id, position };
    this.shownGroup.set(group);
    this.chosenGroup.set(group);
  }

  /** Loads the match, and applies its live updates until unsubscribed. */
  private open(id: string): Observable<unknown> {
    return this.read(parseInt(id, 10)).pipe(
      switchMap((match) => {
        if (!match.id) return this.leave();
        this.show(match);
        return merge(this.follow(match), this.checkPath(id, match));
      }),
    );
  }

  private read(id: number): Observable<Match> {
    return this.matchesService.matchSubscription(id).pipe(
      retry({
        delay: (error, attempt) => {
          if (isUnknown(error)) return throwError(() => error);
          this.answer.set({ state: 'failed', reason: CONNECTION_PROBLEM });
          return backoff(attempt, this.matchesService.wsService.opened$, this.tryAgain);
        },
      }),
      catchError(() => this.leave()),
    );
  }

  private show(match: Match): void {
    this.markets = this.matchesService.markets.value;
    this.match.set(match);
    // Copies the match as it is now, because live updates change the object in place. `followTracker()` needs the old
    // values to notice that the match has started.
    this.trackedMatch.set(hasTracker(match) ? { ...match } : undefined);
    this.box.update((count) => count + 1);
    this.firstSliderLabel.set(this.chooseView(match));
  }

  private chooseView({ isLive }: Match): string {
    const kept = this.keptView();
    if (kept === 'medium' && !this.animatedMatch()) return 'full';
    return kept ?? (isLive ? 'full' : 'short');
  }

  private follow(match: Match): Observable<unknown> {
    const { matchUpdater, marketUpdater } = this.matchesService;
    const league = match.sportsGroups?.at(-1);
    return defer(() => {
      this.matchesService.subscribeChannel('markets', match.id);
      if (league) this.matchesService.subscribeChannel('matches', league.id);
      return merge(
        matchUpdater.pipe(
          filter(({ match: update }) => update.id === match.id),
          tap(({ match: update }) => {
            // Uses `state()`, which still has the old value. The store may already have updated `match`.
            const wasLive = this.state()?.isLive;
            takeOver(match, update);
            this.followTracker(match, update);
            if (match.isLive && !wasLive) this.firstSliderLabel.set(this.chooseView(match));
          }),
        ),
        marketUpdater.pipe(
          filter(({ visibilityChanged }) => visibilityChanged),
          tap(() => this.marketsMoved.update((count) => count + 1)),
        ),
      );
    }).pipe(
      finalize(() => {
        this.matchesService.unsubscribeChannel('markets', match.id);
        if (league) this.matchesService.unsubscribeChannel('matches', league.id);
      }),
    );
  }

  private followTracker(match: Match, update: Match): void {
    if (!match.isLive) return;
    const tracked = this.trackedMatch();
    const livescoreproId = update.livescoreproId || tracked?.livescoreproId || match.livescoreproId;
    if (livescoreproId) {
      if (!tracked?.isLive || tracked.livescoreproId !== livescoreproId)
        this.trackedMatch.set({ ...match, livescoreproId });
    } else if (tracked) {
      this.trackedMatch.set(undefined);
      this.box.update((count) => count + 1);
    }
  }

  /**
   * Opens the 404 page if the server doesn't know the id in the address, such as "12x". Without this check, the page
   * would show match 12, because `parseInt()` ignores the "x".
   */
  private checkPath(id: string, match: Match): Observable<unknown> {
    if (id === `${match.id}`) return EMPTY;
    return from(this.matchesService.findMatch(id)).pipe(
      switchMap(({ state }) => (state === 'unknown' ? this.leave() : EMPTY)),
    );
  }

  private leave(): Observable<never> {
    void this.navigation.navigateTo404();
    return EMPTY;
  }
}

const isUnknown = (error: unknown): boolean => error instanceof HttpErrorResponse && error.status === 404;

const hasTracker = ({ isLive, isPre, livescoreproId, scoreframeId }: Match): boolean =>
  (isLive && !!livescoreproId) || (isPre && !!scoreframeId);

function takeOver(match: Match, { isLive, isSuspended, isVisible, stats }: Match): void {
  Object.assign(match, { isLive, isSuspended, isVisible, stats });
  recordChanged(match);
}
