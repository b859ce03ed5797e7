import type { Market, Selection } from '../src/records/market.model.ts';
import type { Switches } from './switches.ts';
import type { Match } from './offer/match.ts';

/**
 * Playing time: the machine's clock until tests hold and step it. (Matches run faster than real time by counting their
 * own minutes, so that dates stay true.)
 */
export interface PlayClock {
  /** Milliseconds since 1970. */
  now(): number;
  hold(): void;
  release(): void;
  /** Holds the time, moves it on by `ms` and runs all work that falls due. */
  step(ms: number): void;
  /** Runs the work every `ms` of playing time. Returns a function that stops it. */
  every(ms: number, work: () => void): () => void;
}

export interface FoundSelection {
  match: Match;
  market: Market;
  selection: Selection;
}

/** The running offer as betting, accounts and content need it. */
export interface OfferView {
  match(id: number): Match | undefined;
  matches(): Iterable<Match>;
  selection(id: number): FoundSelection | undefined;
  /** Called once for every market that is settled, its selections carrying their `status`. */
  onSettled(listener: (match: Match, market: Market) => void): void;
  /** Called after each change of a match's odds or suspension. */
  onChanged(listener: (match: Match) => void): void;
}

/** Sends an item to every socket that has subscribed to the channel key, such as "user_abc". */
type Publish = (channelKey: string, item: Record<string, unknown>) => void;

export interface Context {
  clock: PlayClock;
  offer: OfferView;
  publish: Publish;
  /** Pseudo-random numbers from 0 to below 1; the same run for the same seed. */
  random: () => number;
  switches: Switches;
}
