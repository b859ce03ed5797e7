import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatchesService } from '../../../offer/store/matches.service';
import type { Match, Participants } from '../../../records/match.model';
import { Stats } from '../../../records/stats.model';
import { ScoreboardStatsFootballComponent } from './scoreboard-stats-football.component';
import { ScoreboardStatsHandballComponent } from './scoreboard-stats-handball.component';
import { ScoreboardStatsTennisComponent } from './scoreboard-stats-tennis.component';
import { ScoreboardStatsComponent } from './scoreboard-stats.component';

export type ScoreboardType = 'short' | 'medium' | 'full';

/**
 * Both sides of a match. The type "short" shows "VS" between them, "medium" shows the score, and "full" also shows the
 * statistics of a live match.
 */
@Component({
  selector: 'scoreboard',
  imports: [
    ScoreboardStatsComponent,
    ScoreboardStatsFootballComponent,
    ScoreboardStatsHandballComponent,
    ScoreboardStatsTennisComponent,
  ],
  templateUrl: './scoreboard.component.html',
  styleUrl: './scoreboard.component.css',
})
export class ScoreboardComponent {
  readonly type = input.required<ScoreboardType>();
  readonly match = input.required<Match>();

  protected readonly sides = computed((): Partial<Participants> => this.match().participants ?? {});
  protected readonly sportType = computed(() => this.match().sportsGroups?.[0]?.label ?? '');
  protected readonly isLive = computed(() => this.match().isLive);

  protected readonly stats = linkedSignal(() => new Stats(this.match().stats));
  /** The score shown. An update without a score doesn't change it. */
  protected readonly score = linkedSignal<{ id: number; score?: string }, { id: number; sides: string[] }>({
    source: () => ({ id: this.match().id, score: this.stats().score }),
    computation: ({ id, score }, before) => {
      if (score) return { id, sides: score.split(':') };
      return before?.value.id === id ? before.value : { id, sides: ['-- ', ' --'] };
    },
  });

  constructor() {
    inject(MatchesService)
      .matchUpdater.pipe(takeUntilDestroyed())
      .subscribe(({ match }) => {
        if (match.id === this.match().id) this.stats.set(new Stats(match.stats));
      });
  }
}
