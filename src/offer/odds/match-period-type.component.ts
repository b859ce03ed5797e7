import { Component, computed, input } from '@angular/core';

const SPORTS_BY_WORD: Record<string, readonly string[]> = {
  połowa: ['football', 'handball', 'rugby-union', 'rugby-league', 'e-football'],
  set: ['tennis', 'volleyball', 'badminton', 'beach-volleyball', 'table-tennis'],
  tercja: ['ice-hockey'],
  kwarta: ['basketball', 'american-football', 'water-polo', 'e-basketball'],
  inning: ['baseball', 'cricket'],
  leg: ['darts'],
  frejm: ['snooker'],
  runda: ['boxing'],
  mapa: ['counter-strike-go', 'league-of-legends', 'dota-2', 'starcraft-2', 'heroes-of-the-storm', 'overwatch'],
};
const words = new Map(Object.entries(SPORTS_BY_WORD).flatMap(([word, sports]) => sports.map((sport) => [sport, word])));

/** What a sport calls its playing period; nothing for other sports. */
export const periodWord = (sportLabel: string | undefined): string => words.get(sportLabel ?? '') ?? '';

@Component({ selector: 'match-period-type', template: `{{ word() }}` })
export class MatchPeriodTypeComponent {
  readonly sportType = input<string>();
  protected readonly word = computed(() => periodWord(this.sportType()));
}
