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
/**
 * The fields of a match's statistics that describe the latest event. If an update changes none of them, nothing new has
 * happened in the match.
 */
const EVENT_FIELDS = ['eventType', 'side', 'score', 'gameScore', 'setScore', 'periodScore', 'period'] as const;

const pairOf = (score: string | undefined): Pair => {
  const [home = '', away = ''] = score?.split(':') ?? [];
  return [home, away];
};

const sumOf = ([home, away]: Pair): number => Number(home) + Number(away);

/** Shows a match's external tracker, or the app's own animation if the match has no tracker. */
@Component({
  selector: 'visualizations-common',
  template: '',
  // The styles must apply to the tracker's iframe, which isn't created by the template.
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

  /** Passes the latest event of the match to the animation, with the names that the animation shows. */
  handleStatsActionNameValueUpdated({ eventTypeName, periodTypeName }: EventNames): void {
    if (!eventTypeName || !this.event) return;
    this.event.periodName = periodTypeName;
    this.manager?.update({ event: this.event, actionName: eventTypeName });
  }

  private async showAnimation(match: Match, sport: SportName): Promise<void> {
    const { width, height } = pictureSize(sport);
    // Reserves the space, so that nothing below moves when the animation has loaded.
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

  /** Stores the match's new statistics. Returns true if they contain a new event. */
  private takeStatistics(stats: StatsRecord): boolean {
    const before = this.statistics;
    const isRepeat = EVENT_FIELDS.every((field) => stats[field] === before[field]);
    // Stores a copy, because the store changes its object in place. The next statistics are compared with this copy.
    this.statistics = { ...stats };
    if (isRepeat || !stats.eventType) return false;
    // If an update contains no score, the previous score is kept.
    const score = stats.score || !this.event ? pairOf(stats.score) : this.event.score;
    const isSameEvent = stats.eventType === before.eventType && stats.side === before.side;
    const isTakenBack = isSameEvent && !!this.event && sumOf(score) < sumOf(this.event.score);
    this.event = {
      // If a goal is annulled, the update repeats the goal with a lower score. The type "period" keeps it from being
      // celebrated again.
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
    // Ignores errors, because the page is still useful without the tracker.
    const tracker = await this.softnetService.initialize(this.element, match).catch(() => undefined);
    // If the page has moved on to another match while this tracker was loading, the tracker is removed.
    if (this.destroyed.destroyed || match !== this.match()) {
      tracker?.remove();
      return;
    }
    this.tracker?.remove();
    this.tracker = tracker;
    // Keeps trying to load the tracker. Its provider may be down for minutes, and shop displays show a match for hours.
    if (!tracker)
      backoff(attempt)
        .pipe(takeUntilDestroyed(this.destroyed))
        .subscribe(() => match === this.match() && void this.showTracker(match, attempt + 1));
  }
}
