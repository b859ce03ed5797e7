/*
 * Turns a stats record into two texts: the name of its event, looked up in a table, and the name
 * of the match period, worked out with `Stats` and the sport. The event's name also stands in when
 * no period can be named.
 */
import { periodWord } from '../../../records/sport-periods';
import { Stats, type StatsRecord } from '../../../records/stats.model';

/** The names that the match animation shows for events. An event without a name isn't shown. */
const names: Partial<Record<string, string>> = {
  attack: 'Atak',
  dangerous_attack: 'Groźny atak',
  ball_safe: 'Przy piłce',
  kick_off: 'Rozpoczęcie gry',
  corner: 'Rzut rożny',
  yellow_card: 'Żółta kartka',
  red_card: 'Czerwona kartka',
  offside: 'Spalony',
  penalty: 'Rzut karny',
  throw_in: 'Wrzut z autu',
  shot_on_target: 'Strzał celny',
  shot_off_target: 'Strzał niecelny',
  goal_kick: 'Rzut od bramki',
  free_kick: 'Rzut wolny',
  goal: 'Gol!',
  substitution: 'Zmiana',
  goalkeeper_save: 'Obrona bramkarza',
  shot_blocked: 'Strzał zablokowany',
  penalty_missed: 'Zmarnowany karny',

  ball_in_play: 'Piłka w grze',
  rain_delay: 'Przerwa z powodu deszczu',
  final_set: 'Decydujący set',
  service_fault: 'Błąd serwisowy',
  injury_break: 'Przerwa medyczna',
  retired: 'Krecz',
  let_serve: 'Powtórzenie serwisu',
  challenge: 'Wideoweryfikacja',
  double_fault: 'Podwójny błąd',
  ace: 'As serwisowy',
  set_finished: 'Koniec seta',
  point: 'Punkt',
  game: 'Gem',

  free_throw: 'Celny rzut wolny',
  missed_free_throw: 'Niecelny rzut wolny',
  one_point: 'Rzut za 1 punkt',
  two_points: 'Rzut za 2 punkty',
  three_points: 'Rzut za 3 punkty',
  foul: 'Faul',

  timeout: 'Przerwa na żądanie',
  finished: 'Koniec meczu',
  period: 'Część meczu',
};

export interface EventNames {
  eventTypeName: string;
  periodTypeName: string;
}

export function namesOfEvent(record: StatsRecord, sport: string): EventNames {
  // An event type that is missing or not in the table ends in the same fallback, so callers get a
  // string and never undefined.
  const eventTypeName = names[record.eventType ?? ''] ?? '';
  return { eventTypeName, periodTypeName: periodName(record, sport) || eventTypeName };
}

function periodName(record: StatsRecord, sport: string): string {
  const stats = new Stats(record);
  // The result is ignored: the call matters for what it does to `stats`, so keep it before the
  // reads of `extraInfo` and `periodOrderNumeral`.
  stats.getPeriodDependedData(sport);
  switch (stats.extraInfo) {
    case 'finished':
      return 'Koniec meczu';
    case 'penalties':
      return 'Rzuty karne';
    case 'endOfPeriod':
      return 'Przerwa';
    case 'extraTime':
      return 'Dogrywka';
    default: {
      const word = periodWord(sport);
      // Needs both the numeral and the sport's word, so half a name such as "2." is never
      // returned. A numeral "2." and a word "set" would give "2. set".
      return stats.periodOrderNumeral && word ? `${stats.periodOrderNumeral} ${word}` : '';
    }
  }
}
