import { Component, computed, input } from '@angular/core';
import { extraTimeWord } from '../../records/sport-periods';

@Component({ selector: 'match-extra-time-label', template: `{{ word() }}` })
export class MatchExtraTimeLabelComponent {
  readonly sportType = input<string>('');
  protected readonly word = computed(() => extraTimeWord(this.sportType()));
}
