import { Component } from '@angular/core';
import type { StatsRecord } from '../../../records/stats.model';
import { ScoreboardStatsComponent, type StatsColumn, sidesOf } from './scoreboard-stats.component';

/** The score of a handball match by halves, calculated from the total score and the current half's score. */
@Component({
  selector: '[scoreboard-stats-handball]',
  host: { class: 'table' },
  templateUrl: './scoreboard-stats.component.html',
  styleUrl: './scoreboard-stats.component.css',
})
export class ScoreboardStatsHandballComponent extends ScoreboardStatsComponent {
  protected override columnsOf({ score, periodScore, period }: StatsRecord): StatsColumn[] {
    const [home, away] = sidesOf(periodScore);
    if (period === 1)
      return [
        { label: '1', home, away },
        { label: '2', home: '0', away: '0' },
      ];
    const [allOfHome, allOfAway] = sidesOf(score);
    return [
      { label: '1', home: before(allOfHome, home), away: before(allOfAway, away) },
      { label: '2', home, away },
    ];
  }
}

const before = (all: string, current: string): string => {
  const difference = parseInt(all, 10) - parseInt(current, 10);
  return Number.isNaN(difference) ? '-' : `${difference}`;
};
