import { Component, input, linkedSignal } from '@angular/core';
import type { StatsRecord } from '../../../records/stats.model';
import { statsConfig } from '../../../records/sport-periods';

/** Names of the statistics' columns that have an icon as their title. */
const ICON_NAMES = {
  'rectangle-yellow': 'Żółte kartki',
  'rectangle-red': 'Czerwone kartki',
  corner: 'Rzuty rożne',
} as const;
export type StatsIcon = keyof typeof ICON_NAMES;

export interface StatsColumn {
  label: string;
  icon?: StatsIcon;
  home: string;
  away: string;
}

/** Splits a score into its home and away part. If there is no score, both are "-". */
export const sidesOf = (score: string | undefined): [home: string, away: string] => {
  const [home = '-', away = '-'] = (score || '-:-').split(':');
  return [home, away];
};

export const columnOf = (label: string, score: string | undefined, icon?: StatsIcon): StatsColumn => {
  const [home, away] = sidesOf(score);
  return { label, icon, home, away };
};

/**
 * Table of a live match's statistics, with a column for each set or period. Subclasses add other columns for their
 * sport.
 */
@Component({
  selector: '[scoreboard-stats]',
  host: { class: 'table' },
  templateUrl: './scoreboard-stats.component.html',
  styleUrl: './scoreboard-stats.component.css',
})
export class ScoreboardStatsComponent {
  readonly home = input<string>();
  readonly away = input<string>();
  readonly stats = input.required<StatsRecord>();

  protected readonly sidesTitle: string = '';
  protected readonly iconNames = ICON_NAMES;
  protected readonly columns = linkedSignal<StatsRecord, StatsColumn[]>({
    source: this.stats,
    computation: (stats, before) => this.columnsOf(stats, before?.value ?? []),
  });

  /** If an update contains no sets, the columns keep their headings and become empty. */
  protected columnsOf(stats: StatsRecord, before: StatsColumn[]): StatsColumn[] {
    const count = this.getSetsCount(stats);
    if (!count) return before.map(({ label }) => ({ label, home: '', away: '' }));
    return Array.from({ length: count }, (_, index) => columnOf(`${index + 1}`, stats[`set${index + 1}Score`]));
  }

  private getSetsCount(stats: StatsRecord): number {
    if (stats.setCount) return stats.setCount;
    if (stats.sportKind === statsConfig['volleyball']?.sportKind) return 5;
    if (stats.sportKind === statsConfig['basketball']?.sportKind) return 4;
    let count = 0;
    while (stats[`set${count + 1}Score`]) count++;
    return count;
  }
}
