import { Component } from '@angular/core';
import type { StatsRecord } from '../../../records/stats.model';
import { ScoreboardStatsComponent, type StatsColumn, columnOf } from './scoreboard-stats.component';

/**
 * The statistics of a tennis match. The first column shows the points of the current game, the others show the sets.
 */
@Component({
  selector: '[scoreboard-stats-tennis]',
  host: { class: 'table' },
  templateUrl: './scoreboard-stats.component.html',
  styleUrl: './scoreboard-stats.component.css',
})
export class ScoreboardStatsTennisComponent extends ScoreboardStatsComponent {
  protected override readonly sidesTitle = ' Gracz ';

  protected override columnsOf(stats: StatsRecord, before: StatsColumn[]): StatsColumn[] {
    return [columnOf(' pkt ', stats.gameScore), ...super.columnsOf(stats, before.slice(1))];
  }
}
