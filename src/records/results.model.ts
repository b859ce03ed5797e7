import type { Participants } from './match.model';

/** A sport with settled matches. `type` is "virtual" for virtual sports. */
export interface ResultSport {
  id: number;
  name: string;
  label: string;
  type: string;
  position: number;
}

/** A settled match. A virtual match has a `name` instead of `participants`. */
export interface ResultMatch {
  id: number;
  date: string;
  participants?: Participants;
  name?: string;
  region?: string;
}

export interface ResultSelection {
  marketName: string;
  name: string;
  updated: string;
  result: string;
}
