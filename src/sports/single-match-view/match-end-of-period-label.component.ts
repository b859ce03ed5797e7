import { Component, computed, input } from '@angular/core';
import type { StatsRecord } from '../../records/stats.model';

const WITH_HALVES = ['football', 'handball', 'rugby-union', 'rugby-league', 'e-football'];
const WITH_QUARTERS = ['basketball', 'american-football'];
/** The break after the second quarter, when breaks are counted too. */
const HALF_TIME = 3;

/** What a sport calls the break that a match is in. */
@Component({ selector: 'match-end-of-period-label', template: `{{ word() }}` })
export class MatchEndOfPeriodLabelComponent {
  readonly sportType = input<string>('');
  readonly stats = input<StatsRecord>();
  protected readonly word = computed(() => {
    const sport = this.sportType();
    const isHalfTime = WITH_QUARTERS.includes(sport) && this.stats()?.period === HALF_TIME;
    return isHalfTime || WITH_HALVES.includes(sport) ? 'połowa' : 'Przerwa';
  });
}
