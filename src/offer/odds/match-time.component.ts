import { Component, computed, input } from '@angular/core';
import type { StatsRecord } from '../../records/stats.model';

type Clock = Pick<StatsRecord, 'currentMinute' | 'remainingTime'>;

/** A match's current minute. If the minute is unknown, the remaining time as minutes and seconds. */
export const clockText = ({ currentMinute, remainingTime }: Clock = {}): string =>
  currentMinute ? `${currentMinute}\`` : (remainingTime?.slice(3, 8) ?? '');

@Component({
  selector: 'match-time',
  template: `@if (time(); as time) {
    <span>{{ time }}</span>
  }`,
})
export class MatchTimeComponent {
  readonly stats = input<Clock>();
  protected readonly time = computed(() => clockText(this.stats()));
}
