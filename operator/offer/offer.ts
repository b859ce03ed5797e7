/*
 * Runs the simulated offer from a tick each second: it plays live matches, starts those that are
 * due, shifts some odds and asks the supply for new matches. Changes to a match go through
 * `#changed`, which passes settled markets to the settlement listeners, then the match to the
 * change listeners, and finally one update to the broadcast listeners. Changes in the menus are
 * broadcast separately with `counts`. One seeded random generator is shared with the groups and
 * the supply, so the order of draws is part of what makes a run repeatable. Matches that are taken
 * over are skipped by normal play and wait for calls to the methods at the end of the class.
 */
import type { Market } from '../../src/records/market.model.ts';
import type { SelectionStatus } from '../../src/records/selection-status.ts';
import type { SportsGroup } from '../../src/records/sports-group.model.ts';
import type { Context, FoundSelection, OfferView } from '../context.ts';
import { pick, seededRandom } from '../random.ts';
import { type Fixture, marketOfSelection, matchOfMarket } from './fixture.ts';
import type { Pair } from './game.ts';
import { Groups } from './groups.ts';
import { SUM } from './market-plans.ts';
import type { Match } from './match.ts';
import { Supply } from './supply.ts';
import { MINUTE, SECOND } from './times.ts';

const PAUSE_AFTER_SCORE = 5 * SECOND;
/** How many upcoming matches get new odds each second. At this rate, each match changes about once a minute. */
const DRIFTING_A_SECOND = 12;
/**
 * Upper limit for the stored results; older ones fall off the end.
 */
const RECENTLY_RESOLVED = 50;
/**
 * Time after the server's start when it adds leagues and an odds column. Apps that are already running must cope with
 * the change.
 */
const EXTENDED_AFTER = 5 * MINUTE;

/**
 * Stats whose change is worth an update even when no market has changed.
 */
const NEWSWORTHY = ['score', 'period', 'eventType', 'side', 'gameScore', 'setScore', 'currentMinute'] as const;

/**
 * A message for the broadcast listeners. The class sends either a match with its changed markets,
 * or `counts` alone.
 */
interface OfferUpdate {
  match?: Match;
  markets?: readonly Market[];
  /** Whether the numbers of matches in the menus have changed, because a match was added, has started or has ended. */
  counts?: boolean;
}

/** The simulated offer. Adds matches, plays them and settles their markets. */
export class Offer implements OfferView {
  readonly #clock: Context['clock'];
  readonly #random: () => number;
  readonly #groups: Groups;
  readonly #supply: Supply;
  readonly #settledListeners: ((match: Match, market: Market) => void)[] = [];
  readonly #changedListeners: ((match: Match) => void)[] = [];
  readonly #broadcastListeners: ((update: OfferUpdate) => void)[] = [];
  /**
   * The time at which the odds of a live match may next drift, by match id. A missing entry counts
   * as due, and the entry is removed when the match ends.
   */
  readonly #nextDrift = new Map<number, number>();
  #recentlyResolved: Market[] = [];
  /**
   * Time of the previous tick. A gap of more than a minute shows that ticks were missed.
   */
  #lastTick: number;
  #extendsAt: number;

  /**
   * The groups must exist before the supply, which takes their leagues, and both draw from the
   * same generator. Swapping or adding draws here changes the offer that a seed produces.
   */
  constructor(clock: Context['clock'], seed: number) {
    this.#clock = clock;
    this.#lastTick = clock.now();
    this.#extendsAt = clock.now() + EXTENDED_AFTER;
    this.#random = seededRandom(seed);
    this.#groups = new Groups(this.#random);
    this.#supply = new Supply(clock, seed, this.#random, this.#groups.leagues);
    // `finished` lists the latest start first, while `#remember` puts each new result at the
    // front. Reversing the twelve latest matches therefore leaves the most recent one at the head
    // of the strip.
    for (const fixture of this.finished().slice(0, 12).reverse()) {
      fixture.openWinners();
      this.#remember(fixture.takeSettled());
    }
    clock.every(SECOND, () => this.#tick());
  }

  /** Calculates the odds of all live matches in the background, so that the first lists load fast. */
  prepare(): void {
    const waiting = [...this.matches()].filter(({ isLive }) => isLive);
    const work = (): void => {
      // Works for about 6 ms and then yields for 6 ms, so that requests are served in between. The
      // time is checked between matches, so a slow one can overrun the slice.
      const end = performance.now() + 6;
      // The getter is read for its side effect, which is to work out the match's odds.
      while (waiting.length > 0 && performance.now() < end) void waiting.shift()!.marketsCount;
      if (waiting.length > 0) this.#preparing = setTimeout(work, 6);
    };
    work();
  }

  #preparing: NodeJS.Timeout | undefined;

  /**
   * Cancels the remaining background calculation. Calling it is harmless when no timer was set,
   * since `clearTimeout` accepts undefined.
   */
  close(): void {
    clearTimeout(this.#preparing);
  }

  match(id: number): Match | undefined {
    return this.#supply.fixtures.get(id)?.record;
  }

  fixture(id: number): Fixture | undefined {
    return this.#supply.fixtures.get(id);
  }

  /**
   * Yields matches lazily and leaves out ended ones, whereas `match` and `fixture` still find an
   * ended match for as long as the supply holds it.
   */
  *matches(): Iterable<Match> {
    for (const fixture of this.#supply.fixtures.values()) if (!fixture.isEnded) yield fixture.record;
  }

  market(id: number): Market | undefined {
    // The match id is computed from the market id, so no separate index of markets is needed.
    return this.#supply.fixtures.get(matchOfMarket(id))?.market(id);
  }

  /**
   * Goes from selection id to market id to match id, then looks for the selection inside that
   * market. The result is undefined if any step finds nothing.
   */
  selection(id: number): FoundSelection | undefined {
    const market = this.market(marketOfSelection(id));
    const selection = market?.selections.find((one) => one.id === id);
    return market && selection && { match: this.match(market.matchId)!, market, selection };
  }

  finished(): Fixture[] {
    return [...this.#supply.fixtures.values()]
      .filter((fixture) => fixture.isEnded)
      .sort((one, other) => other.startsAt - one.startsAt);
  }

  get recentlyResolved(): readonly Market[] {
    return this.#recentlyResolved;
  }

  get tree(): readonly SportsGroup[] {
    // Counts are brought up to date on each read, so the tree handed out reflects the matches of
    // this moment.
    this.#groups.count(this.matches());
    return this.#groups.tree;
  }

  group(id: number): SportsGroup | undefined {
    this.#groups.count(this.matches());
    return this.#groups.find(id);
  }

  onSettled(listener: (match: Match, market: Market) => void): void {
    this.#settledListeners.push(listener);
  }

  onChanged(listener: (match: Match) => void): void {
    this.#changedListeners.push(listener);
  }

  onBroadcast(listener: (update: OfferUpdate) => void): void {
    this.#broadcastListeners.push(listener);
  }

  #tick(): void {
    const now = this.#clock.now();
    const last = this.#lastTick;
    // Stored before any work, so that the next tick measures its gap from this one.
    this.#lastTick = now;
    let isMoved = false;
    if (now - last > MINUTE) {
      this.#catchUp(last, now);
      isMoved = true;
    }
    const coming: Fixture[] = [];
    for (const fixture of this.#supply.fixtures.values()) {
      if (fixture.isEnded) continue;
      // A taken-over match neither plays, starts nor drifts here; at most, its pause ends.
      if (fixture.isTakenOver) {
        this.#resume(fixture, now);
        continue;
      }
      if (fixture.record.isLive) {
        if (this.#play(fixture, now)) isMoved = true;
      } else if (fixture.startsAt <= now) {
        this.#begin(fixture, now);
        isMoved = true;
      } else coming.push(fixture);
    }
    for (let count = 0; count < DRIFTING_A_SECOND && coming.length > 0; count++) {
      // Picks with replacement, so one match can drift twice in a tick while others wait.
      const fixture = pick(this.#random, coming);
      fixture.game.drift();
      this.#reprice(fixture, false);
    }
    if (now >= this.#extendsAt) {
      // Infinity keeps this branch from running a second time.
      this.#extendsAt = Infinity;
      for (const league of this.#groups.extend()) this.#supply.open(league);
      isMoved = true;
    }
    if (this.#supply.replenish(now)) isMoved = true;
    if (isMoved) this.#tell({ counts: true });
  }

  /** Called after the machine has been asleep. Simulates all matches for the missed time. */
  #catchUp(from: number, now: number): void {
    // Iterates over a copy, because ending a match hands it to the supply, which owns the map.
    for (const fixture of [...this.#supply.fixtures.values()]) {
      const { record, startsAt } = fixture;
      if (fixture.isEnded || fixture.isTakenOver || startsAt > now) continue;
      if (fixture.sport.rules.kind === 'outright') {
        // An outright is decided when it starts, so it ends at its own start time even if the
        // machine woke hours later.
        this.#end(fixture, startsAt);
        continue;
      }
      if (!record.isLive) fixture.goLive();
      fixture.pausedUntil = 0;
      // Plays just the part that was missed. After a sleep from 12:00 to 13:00, a match due at
      // 12:20 is played from 12:20. A returned time means that it ended on the way, and the end is
      // dated accordingly.
      const end = fixture.playOn(Math.max(from, startsAt), now);
      if (end) this.#end(fixture, end);
      else this.#reprice(fixture, true);
    }
    this.#supply.refill();
  }

  /**
   * Announces the markets moved by the start together with the newly priced ones, as a single
   * change. An outright has no live phase and ends at once.
   */
  #begin(fixture: Fixture, now: number, keepsMarkets = false): void {
    if (fixture.sport.rules.kind === 'outright') return this.#end(fixture, now);
    const moved = fixture.goLive(keepsMarkets);
    this.#changed(fixture, [...moved, ...fixture.reprice(true)]);
  }

  /**
   * Plays one second and returns true only if the match ended, which tells the tick that the menu
   * counts have changed.
   */
  #play(fixture: Fixture, now: number): boolean {
    const { game, record } = fixture;
    const happening = game.play(1);
    if (happening === 'end') {
      this.#end(fixture, now);
      return true;
    }
    // Keeps the old stats for the comparison below, as the next line replaces them on the record.
    const before = record.stats!;
    const stats = (record.stats = game.stats());
    // If only the remaining time has changed, no update is sent. The next update will contain the new time.
    const isNewsworthy = NEWSWORTHY.some((name) => before[name] !== stats[name]);
    const isPaused = fixture.pausedUntil > now;
    const isDue = (this.#nextDrift.get(fixture.id) ?? 0) <= now;
    // In sports that are not fast, a score suspends the markets for five seconds. Another score
    // during the pause starts the five seconds again.
    if (happening === 'score' && !fixture.sport.isFast) {
      this.#changed(fixture, fixture.pause(now + PAUSE_AFTER_SCORE));
    } else if (!isPaused && (isDue || happening === 'period' || fixture.pausedUntil > 0)) {
      if (isDue) {
        game.drift();
        // The next drift comes 3 to 6 seconds later, as the rounded-down draw is 0, 1, 2 or 3.
        this.#nextDrift.set(fixture.id, now + (3 + Math.floor(this.#random() * 4)) * SECOND);
      }
      // Must be read before the pause is cleared on the next line. A value above 0 at this point
      // means that a pause has just run out.
      const mayDecide = happening === 'period' || fixture.pausedUntil > 0;
      fixture.pausedUntil = 0;
      this.#reprice(fixture, mayDecide);
    } else if (isNewsworthy) this.#changed(fixture, []);
    return false;
  }

  /** Reopens the markets after a score, in a match that a test controls. */
  #resume(fixture: Fixture, now: number): void {
    // Zero means that no pause is set, and a later time means that it is still running.
    if (fixture.pausedUntil === 0 || fixture.pausedUntil > now) return;
    fixture.pausedUntil = 0;
    this.#reprice(fixture, true);
  }

  #reprice(fixture: Fixture, mayDecide: boolean): void {
    this.#changed(fixture, fixture.reprice(mayDecide));
  }

  /**
   * Keeps a strict order: the result is fixed first, then listeners hear about the settled
   * markets, and the supply retires the match last.
   */
  #end(fixture: Fixture, now: number, score?: Pair, given?: Readonly<Record<string, SelectionStatus>>): void {
    fixture.openWinners();
    fixture.end(now, score, given);
    this.#nextDrift.delete(fixture.id);
    this.#changed(fixture, fixture.seenMarkets());
    this.#supply.retire(fixture);
  }

  #changed(fixture: Fixture, markets: readonly Market[]): void {
    const { record } = fixture;
    const settled = fixture.takeSettled();
    // Closed markets still reach the settlement listeners, so bets on them are settled, but they
    // stay out of the strip and the broadcast.
    const offered = settled.filter((market) => !fixture.isClosed(market));
    this.#remember(offered);
    for (const market of settled) for (const listener of this.#settledListeners) listener(record, market);
    for (const listener of this.#changedListeners) listener(record);
    // A market can be both changed and settled; the set keeps it from being sent twice.
    this.#tell({ match: record, markets: [...new Set([...markets, ...offered])] });
  }

  /**
   * Stores results for the strip with the latest winners. The strip shows only main markets with a single winning
   * selection.
   */
  #remember(settled: readonly Market[]): void {
    // Requires exactly one winner, so a market where every stake is returned, or where two
    // selections win, is left out.
    const clear = settled.filter(
      ({ selections, primaryColumn }) =>
        primaryColumn !== undefined &&
        primaryColumn !== SUM &&
        selections.filter(({ status }) => status?.label === 'won').length === 1,
    );
    this.#recentlyResolved = [...clear, ...this.#recentlyResolved].slice(0, RECENTLY_RESOLVED);
  }

  #tell(update: OfferUpdate): void {
    for (const listener of this.#broadcastListeners) listener(update);
  }

  // The methods below are for tests.

  /**
   * Reopens all markets that are suspended because of a score. Called when a test stops the clock, because they would
   * then never reopen by themselves.
   */
  endPauses(): void {
    for (const fixture of this.#supply.fixtures.values()) {
      if (fixture.isEnded || !fixture.pausedUntil) continue;
      fixture.pausedUntil = 0;
      this.#reprice(fixture, true);
    }
  }

  /**
   * Does nothing for a match that is already live or ended, so a repeated call is harmless.
   */
  start(fixture: Fixture, keepsMarkets: boolean): void {
    if (fixture.record.isLive || fixture.isEnded) return;
    this.#begin(fixture, this.#clock.now(), keepsMarkets);
    this.#tell({ counts: true });
  }

  finish(fixture: Fixture, score?: Pair, given?: Readonly<Record<string, SelectionStatus>>): void {
    if (fixture.isEnded) return;
    this.#end(fixture, this.#clock.now(), score, given);
    this.#tell({ counts: true });
  }

  score(fixture: Fixture, [home, away]: Pair): void {
    fixture.game.setScore(home, away);
    fixture.record.stats = fixture.game.stats();
    // The new score may decide the match, for instance by reaching the sets needed. It then ends
    // directly instead of pausing.
    if (fixture.game.isOver) return this.finish(fixture);
    this.#changed(fixture, fixture.pause(this.#clock.now() + PAUSE_AFTER_SCORE));
  }

  /**
   * Lets a caller that changed a fixture itself inform the listeners; `counts` adds a menu update.
   */
  announce(fixture: Fixture, markets: readonly Market[] = [], counts = false): void {
    this.#changed(fixture, markets);
    if (counts) this.#tell({ counts });
  }
}
