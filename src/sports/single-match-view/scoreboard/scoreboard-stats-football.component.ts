import { Component } from '@angular/core';
import type { StatsRecord } from '../../../records/stats.model';
import { ScoreboardStatsComponent, type StatsColumn, type StatsIcon, columnOf } from './scoreboard-stats.component';

/** Value of `sportKind` in statistics that include cards and corners. */
const WITH_CARDS = 1;

@Component({
  selector: '[scoreboard-stats-football]',
  host: { class: 'table' },
  templateUrl: './scoreboard-stats.component.html',
  styleUrl: './scoreboard-stats.component.css',
})
export class ScoreboardStatsFootballComponent extends ScoreboardStatsComponent {
  protected override columnsOf(stats: StatsRecord): StatsColumn[] {
    const column = (score: string | undefined, icon: StatsIcon) =>
      columnOf('', score, stats.sportKind === WITH_CARDS ? icon : undefined);
    return [
      column(stats.yellowcardScore, 'rectangle-yellow'),
      column(stats.redcardScore, 'rectangle-red'),
      column(stats.cornerScore, 'corner'),
    ];
  }
}
