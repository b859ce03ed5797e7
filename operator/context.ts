import type { Market, Selection } from '../src/records/market.model.ts';
import type { Switches } from './switches.ts';
import type { Match } from './offer/match.ts';

/**
 * The stand-in server's clock. It shows the real time unless a test holds it. Simulated matches run faster than this
 * clock, so each match counts its own minutes.
 */
export interface PlayClock {
  /** Milliseconds since 1970. */
  now(): number;
  hold(): void;
  release(): void;
  /** Stops the clock, moves it forward by `ms` and runs all jobs that are due by then. */
  step(ms: number): void;
  /** Runs the work every `ms`, measured by this clock. Returns a function that stops it. */
  every(ms: number, work: () => void): () => void;
}

export interface FoundSelection {
  match: Match;
  market: Market;
  selection: Selection;
}

/** The part of the offer that betting, accounts and content use. */
export interface OfferView {
  match(id: number): Match | undefined;
  matches(): Iterable<Match>;
  selection(id: number): FoundSelection | undefined;
  /** Calls the listener for every market that is settled. Its selections then have their final `status`. */
  onSettled(listener: (match: Match, market: Market) => void): void;
  /** Calls the listener after each change to a match. */
  onChanged(listener: (match: Match) => void): void;
}

/** Sends an item to all subscribers of a live channel, such as "user_abc". */
type Publish = (channelKey: string, item: Record<string, unknown>) => void;

export interface Context {
  clock: PlayClock;
  offer: OfferView;
  publish: Publish;
  /** Pseudo-random numbers from 0 to below 1. The same seed always produces the same sequence. */
  random: () => number;
  switches: Switches;
}
