import {
  Component,
  DestroyRef,
  ElementRef,
  type OnInit,
  ViewEncapsulation,
  effect,
  inject,
  input,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { lazyCode } from '../../core/page/lazy-code';
import { backoff } from '../../core/requests/backoff';
import { MatchesService } from '../../offer/store/matches.service';
import type { Match } from '../../records/match.model';
import type { StatsRecord } from '../../records/stats.model';
import type { VisualizationsManager } from './match-animation';
import type { EventNames } from './shared/event-names';
import { hasScene, pictureSize, type SportName } from './shared/sports';
import type { Pair, VisualizationEvent } from './shared/visualization.model';
import { SoftnetService, type Tracker, hasTrackerId } from './softnet.service';

const ANIMATION_FOLDER = 'visualization/';
/** Statistics that agree in all these fields report the same event again. */
const EVENT_FIELDS = ['eventType', 'side', 'score', 'gameScore', 'setScore', 'periodScore', 'period'] as const;

const pairOf = (score: string | undefined): Pair => {
  const [home = '', away = ''] = score?.split(':') ?? [];
  return [home, away];
};

const sumOf = ([home, away]: Pair): number => Number(home) + Number(away);

/** Where a match's tracker is drawn, or the app's own picture of a match that has none. */
@Component({
  selector: 'visualizations-common',
  template: '',
  // The styles must reach the tracker's frame, which is made outside the template.
  encapsulation: ViewEncapsulation.None,
  styles: `
    visualizations-common,
    visualizations-common > iframe {
      display: block;
      width: 100%;
      border: 0;
    }
    visualizations-common > iframe {
      height: 140px;
    }
  `,
})
export class VisualizationsCommonComponent implements OnInit {
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly softnetService = inject(SoftnetService);
  private readonly matchesService = inject(MatchesService);
  private readonly destroyed = inject(DestroyRef);
  private tracker?: Tracker;
  /** The sport whose picture is shown. */
  private sport?: SportName;
  private readonly animation = lazyCode(() => this.openAnimation(this.sport!));
  private manager?: VisualizationsManager;
  private statistics: StatsRecord = {};
  private event?: VisualizationEvent;

  readonly match = input.required<Match>();

  constructor() {
    effect(() => {
      const match = this.match();
      if (hasTrackerId(match)) void this.showTracker(match);
    });
    this.destroyed.onDestroy(() => {
      this.tracker?.remove();
      this.manager?.destroy();
    });
  }

  ngOnInit(): void {
    const match = this.match();
    const sport = match.sportsGroups?.[0]?.label;
    if (hasTrackerId(match) || !hasScene(sport)) return;
    this.sport = sport;
    void this.showAnimation(match, sport);
  }

  /** Sends the latest event of the match to the picture, under the names that the picture has for events. */
  handleStatsActionNameValueUpdated({ eventTypeName, periodTypeName }: EventNames): void {
    if (!eventTypeName || !this.event) return;
    this.event.periodName = periodTypeName;
    this.manager?.update({ event: this.event, actionName: eventTypeName });
  }

  private async showAnimation(match: Match, sport: SportName): Promise<void> {
    const { width, height } = pictureSize(sport);
    // Reserves the space, so that nothing below moves when the picture has loaded.
    this.element.style.aspectRatio = `${width} / ${height}`;
    let { stats } = match;
    const tell = () => {
      const namesOfEvent = this.animation.loaded();
      if (namesOfEvent && stats && this.takeStatistics(stats))
        this.handleStatsActionNameValueUpdated(namesOfEvent(stats, sport));
    };
    this.matchesService.matchUpdater.pipe(takeUntilDestroyed(this.destroyed)).subscribe(({ match: update }) => {
      if (update.id !== match.id || !update.stats) return;
      ({ stats } = update);
      tell();
    });
    await this.animation.show();
    tell();
  }

  private async openAnimation(sport: SportName) {
    const { VisualizationsManager, namesOfEvent } = await import('./match-animation');
    if (this.destroyed.destroyed) throw new Error('nobody looks any more');
    const parts = { baseUrl: ANIMATION_FOLDER, container: this.element, sportName: sport, surfaceName: '' };
    const manager = (this.manager = new VisualizationsManager(parts));
    await manager.ready.catch((error: unknown) => {
      manager.destroy();
      throw error;
    });
    return namesOfEvent;
  }

  /** Stores a match's new statistics. Returns true when they report a new event. */
  private takeStatistics(stats: StatsRecord): boolean {
    const before = this.statistics;
    const isRepeat = EVENT_FIELDS.every((field) => stats[field] === before[field]);
    // A copy is kept, as the store changes its records in place: the next updates are compared with the old values.
    this.statistics = { ...stats };
    if (isRepeat || !stats.eventType) return false;
    // When updates of a match come without a score, the earlier score stays, as on the scoreboard.
    const score = stats.score || !this.event ? pairOf(stats.score) : this.event.score;
    const isSameEvent = stats.eventType === before.eventType && stats.side === before.side;
    const isTakenBack = isSameEvent && !!this.event && sumOf(score) < sumOf(this.event.score);
    this.event = {
      // A goal that is taken back is shown as a new score, not celebrated again.
      type: isTakenBack ? 'period' : stats.eventType,
      side: stats.side,
      score,
      participants: this.match().participants,
      periodScore: pairOf(stats.periodScore),
      gameScore: pairOf(stats.gameScore),
      setScore: pairOf(stats.setScore),
      server: stats.server,
    };
    return true;
  }

  private async showTracker(match: Match, attempt = 1): Promise<void> {
    // The page is still useful without its tracker.
    const tracker = await this.softnetService.initialize(this.element, match).catch(() => undefined);
    // The tracker of an earlier match may be ready only after that of the match that is shown now.
    if (this.destroyed.destroyed || match !== this.match()) {
      tracker?.remove();
      return;
    }
    this.tracker?.remove();
    this.tracker = tracker;
    // A tracker that couldn't be loaded is tried again: its provider may be down for minutes, and a shop's screen shows
    // a match for hours.
    if (!tracker)
      backoff(attempt)
        .pipe(takeUntilDestroyed(this.destroyed))
        .subscribe(() => match === this.match() && void this.showTracker(match, attempt + 1));
  }
}
