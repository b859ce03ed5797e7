import { Component, computed, input } from '@angular/core';

const SPORTS_BY_WORD: Record<string, readonly string[]> = {
  dogrywka: [
    ...['football', 'e-football', 'ice-hockey', 'basketball', 'american-football', 'e-basketball'],
    ...['counter-strike-go', 'league-of-legends', 'dota-2', 'starcraft-2', 'heroes-of-the-storm', 'overwatch'],
  ],
  'złoty set': ['volleyball'],
  'dodatkowy inning': ['baseball'],
};

/** What a sport calls its extra time; nothing for other sports. */
@Component({ selector: 'match-extra-time-label', template: `{{ word() }}` })
export class MatchExtraTimeLabelComponent {
  readonly sportType = input<string>('');
  protected readonly word = computed(
    () => Object.entries(SPORTS_BY_WORD).find(([, sports]) => sports.includes(this.sportType()))?.[0] ?? '',
  );
}
