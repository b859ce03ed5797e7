/*
 * Shows the word that `periodWord()` gives for a sport, such as "set" for tennis, and updates when
 * the input changes.
 */
import { Component, computed, input } from '@angular/core';
import { periodWord } from '../../records/sport-periods';

@Component({ selector: 'match-period-type', template: `{{ word() }}` })
export class MatchPeriodTypeComponent {
  readonly sportType = input<string>();
  protected readonly word = computed(() => periodWord(this.sportType()));
}
