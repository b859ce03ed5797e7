import { Component, computed, input } from '@angular/core';
import { breakWord } from '../../records/sport-periods';
import type { StatsRecord } from '../../records/stats.model';

@Component({ selector: 'match-end-of-period-label', template: `{{ word() }}` })
export class MatchEndOfPeriodLabelComponent {
  readonly sportType = input<string>('');
  readonly stats = input<StatsRecord>();
  protected readonly word = computed(() => breakWord(this.sportType(), this.stats()?.period));
}
