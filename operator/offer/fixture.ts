import type { SelectionStatus } from '../../src/records/selection-status.ts';
import type { Market, Selection } from '../../src/records/market.model.ts';
import type { GroupRef } from '../../src/records/sports-group.model.ts';
import type { Match } from './match.ts';
import type { Game, Pair } from './game.ts';
import { type MarketPlan, nextScorePlan, type Sides, SUM, withLine } from './market-plans.ts';
import { LOWEST, quote, rateOf } from './odds.ts';
import type { SportPlan } from './sports.ts';
import { SECOND } from './times.ts';

/**
 * A market's id consists of its match's id and a number below this one. So the match can be found from the id alone.
 */
const MARKETS_PER_MATCH = 1024;
/** The first live market of a match has this number. Lower numbers belong to markets that opened before the match. */
const FIRST_LIVE = 512;
const SELECTIONS_PER_MARKET = 32;
const FIRST_ADDED = 250;
const FIRST_LINE = 300;
const FIRST_SCORE = 400;

export const matchOfMarket = (id: number): number => Math.floor(id / MARKETS_PER_MATCH);
const MATCH_ID_LIMIT = 10 ** 12;
const trackerIdOf = (prefix: number, id: number): number => prefix * MATCH_ID_LIMIT + id;
export const matchOfTracker = (id: number): number => id % MATCH_ID_LIMIT;
export const marketOfSelection = (id: number): number => Math.floor(id / SELECTIONS_PER_MARKET);

/** How far the chance of "over" may be from 0.5 before a market with another line opens. */
const UNEVEN = 0.25;

/** A selection is suspended if its chance is above SURE or below HOPELESS. */
const SURE = 0.985;
const HOPELESS = 0.001;

const RESULT_NAMES: Record<SelectionStatus, string> = {
  open: 'otwarty',
  won: 'wygrany',
  lost: 'przegrany',
  return: 'zwrot',
};

const WON = 1;
const LOST = 2;
const RETURNED = 4;
const FINAL_STATUS: Partial<Record<number, SelectionStatus>> = {
  0: 'return',
  [WON]: 'won',
  [LOST]: 'lost',
  [RETURNED]: 'return',
};

interface Entry {
  market: Market;
  plan: MarketPlan;
  isSettled: boolean;
  /** Whether a test has set the market's odds. The simulation then doesn't change them. */
  isPinned: boolean;
  isHeldBack: boolean;
  heldBackSelections: Set<number>;
  /** Whether anybody has read the market. Only then are its odds kept up to date. */
  isInUse: boolean;
  isStale: boolean;
  /**
   * Whether this market was replaced with a live market at the start of the match. A replaced market is still settled,
   * because coupons need its result.
   */
  isClosed: boolean;
}

interface Forecast {
  chances: number[];
  /** The final results of all selections. Undefined while any of them can still change. */
  results?: SelectionStatus[];
}

interface FixtureData {
  id: number;
  sport: SportPlan;
  groups: [GroupRef, GroupRef, GroupRef];
  date: number;
  sides: { home: string; away?: string };
  rank: number;
  game: Game;
  plans: () => MarketPlan[];
  isAnnounced: boolean;
  /** The odds columns in lists of this sport. The operator may add one at any time. */
  columns: readonly { id: number }[];
}

/**
 * One match: the `record` that clients receive, the simulated `game`, and the markets. A market is created when it is
 * first read.
 */
export class Fixture {
  readonly id: number;
  readonly sport: SportPlan;
  readonly game: Game;
  readonly record: Match;
  readonly startsAt: number;
  /** False for matches that are added at short notice, to keep enough matches live. */
  readonly isAnnounced: boolean;
  endedAt: number | undefined;
  /** When the markets reopen after a score. 0 = they aren't paused. */
  pausedUntil = 0;
  /** Set by tests. The simulation then doesn't change the match. */
  isTakenOver = false;
  readonly #makePlans: () => MarketPlan[];
  readonly #columns: FixtureData['columns'];
  #plans: Map<number, MarketPlan> | undefined;
  /**
   * Where the numbering of the current markets starts: 0 for pre-match markets, `FIRST_LIVE` for the live markets that
   * replace them.
   */
  #first = 0;
  readonly #entries = new Map<number, Entry>();
  /**
   * Whether the number of open markets is up to date. A score or the end of a period sets this to false, because it may
   * have decided some markets.
   */
  #isCountSure = false;
  #isChosen = false;
  #chosen: Pick<Match, 'primaryMarkets' | 'marketsCount'> = { primaryMarkets: [], marketsCount: 0 };
  #added = 0;

  constructor(data: FixtureData) {
    this.id = data.id;
    this.sport = data.sport;
    this.game = data.game;
    this.startsAt = data.date;
    this.isAnnounced = data.isAnnounced;
    this.#makePlans = data.plans;
    this.#columns = data.columns;
    this.record = {
      id: data.id,
      date: new Date(data.date).toISOString(),
      isLive: false,
      isPre: true,
      isSuspended: false,
      isVisible: true,
      participants: data.sides,
      sportsGroups: data.groups,
      group: data.groups[0],
      rank: data.rank,
      ...this.#chosen,
    };
    // There are hundreds of matches, so their odds are calculated only when somebody reads them.
    Object.defineProperties(this.record, {
      primaryMarkets: { get: () => this.#choice().primaryMarkets, enumerable: true },
      marketsCount: { get: () => this.#choice().marketsCount, enumerable: true },
      // Not enumerable, so that lists of matches are sent without their markets. The server's own code can still read
      // them.
      markets: { get: () => this.markets(), enumerable: false },
    });
    if (data.id % 4 === 0) this.record.scoreframeId = trackerIdOf(5, data.id);
  }

  get isEnded(): boolean {
    return this.endedAt !== undefined;
  }

  get #sides(): Sides {
    return { home: this.record.participants.home, away: this.record.participants.away ?? '' };
  }

  plans(): Map<number, MarketPlan> {
    if (!this.#plans) {
      this.#plans = new Map(this.#makePlans().map((plan, index) => [this.#first + index, plan]));
      if (this.game.scoresMade !== undefined) this.#openNextScore();
    }
    return this.#plans;
  }

  #openNextScore(): void {
    const next = (this.game.scoresMade ?? 0) + 1;
    const index = this.#first + FIRST_SCORE + next;
    if (index < this.#first + FIRST_LIVE && !this.#plans!.has(index)) {
      this.#plans!.set(index, nextScorePlan(this.sport, this.#sides, next));
    }
  }

  /**
   * The markets on offer, and those settled markets that a client has read before. For an ended match, settled markets
   * are always included.
   */
  markets(): Market[] {
    this.#complete();
    const markets = [...this.#entries.values()]
      .filter((entry) => !entry.isClosed && (this.isEnded || !entry.isSettled || entry.isInUse))
      .map((entry) => this.#use(entry));
    return markets.sort((one, other) => one.order - other.order);
  }

  #complete(): void {
    this.#isCountSure = true;
    for (const index of this.plans().keys()) {
      const entry = this.#entry(index);
      if (entry.isStale) this.#price(entry);
    }
  }

  #use(entry: Entry): Market {
    entry.isInUse = true;
    if (entry.isStale) this.#price(entry);
    return entry.market;
  }

  /** Markets that a client may have loaded. Changes to other markets needn't be sent. */
  seenMarkets(): Market[] {
    return [...this.#entries.values()].filter(({ isClosed }) => !isClosed).map(({ market }) => market);
  }

  isClosed({ id }: Market): boolean {
    return this.#entries.get(id % MARKETS_PER_MATCH)?.isClosed === true;
  }

  market(id: number): Market | undefined {
    const index = id % MARKETS_PER_MATCH;
    return this.#entries.has(index) || this.plans().has(index) ? this.#use(this.#entry(index)) : undefined;
  }

  /**
   * Starts the match. Replaces its markets with live markets, unless `keepsMarkets` is set. Returns the markets whose
   * changes must be sent to the clients.
   */
  goLive(keepsMarkets = false): Market[] {
    this.record.isLive = true;
    this.record.isPre = false;
    delete this.record.scoreframeId;
    if (this.id % 4 === 0) this.track();
    this.record.stats = this.game.stats();
    if (!keepsMarkets) return this.#openOthers();
    for (const { market } of this.#entries.values()) market.isLive = true;
    return [];
  }

  #openOthers(): Market[] {
    const seen = [...this.#entries.values()].filter(({ isInUse }) => isInUse).map(({ market }) => market);
    for (const entry of this.#entries.values()) {
      entry.isClosed = true;
      entry.market.isVisible = false;
    }
    this.#first = FIRST_LIVE;
    this.#plans = undefined;
    this.#isChosen = false;
    return seen.length > 0 ? [...seen, ...this.markets()] : [];
  }

  /** Lets the external match tracker cover this match. Without the tracker, the app shows its own animation. */
  track(): void {
    this.record.livescoreproId = trackerIdOf(7, this.id);
  }

  /**
   * Simulates the match between `from` and `until`. Returns the time of the match's end, or undefined if the match
   * isn't over.
   */
  playOn(from: number, until: number): number | undefined {
    let time = from;
    for (; time < until && !this.game.isOver; time += SECOND) this.game.play(1);
    this.record.stats = this.game.stats();
    return this.game.isOver ? time : undefined;
  }

  #entry(index: number): Entry {
    const known = this.#entries.get(index);
    if (known) return known;
    const plan = this.plans().get(index)!;
    const id = this.id * MARKETS_PER_MATCH + index;
    const market: Market = {
      id,
      name: plan.name,
      matchId: this.id,
      isLive: this.record.isLive,
      isSuspended: false,
      isVisible: true,
      order: plan.order,
      marketGroup: plan.group,
      marketTypeId: plan.typeId,
      selections: plan.picks.map((pick, position): Selection => ({
        id: id * SELECTIONS_PER_MARKET + position,
        name: pick.name,
        isSuspended: false,
        rate: rateOf(plan.odds?.[position] ?? LOWEST),
      })),
    };
    if (this.#hasColumn(plan.column)) market.primaryColumn = plan.column;
    if (plan.line !== undefined) market.line = plan.line;
    const entry: Entry = {
      market,
      plan,
      isSettled: false,
      isPinned: plan.odds !== undefined,
      isHeldBack: false,
      heldBackSelections: new Set(),
      isInUse: false,
      isStale: false,
      isClosed: false,
    };
    this.#entries.set(index, entry);
    this.#price(entry);
    return entry;
  }

  #forecast(plan: MarketPlan): Forecast {
    const outcomes = this.game.expect(plan.scope)?.seen(plan.view) ?? [];
    const chances: number[] = [];
    const results: SelectionStatus[] = [];
    for (const { wins } of plan.picks) {
      let won = 0;
      let returned = 0;
      let all = 0;
      let possibleResults = 0;
      for (const [one, other, chance] of outcomes) {
        if (chance === 0) continue;
        const holds = wins(one, other);
        all += chance;
        if (holds === undefined) {
          returned += chance;
          possibleResults |= RETURNED;
        } else if (holds) {
          won += chance;
          possibleResults |= WON;
        } else possibleResults |= LOST;
      }
      chances.push(all > returned ? won / (all - returned) : 0);
      const result = FINAL_STATUS[possibleResults];
      if (result) results.push(result);
    }
    return results.length === plan.picks.length ? { chances, results } : { chances };
  }

  /** Updates a market's odds, result and suspension. Returns true if any of them has changed. */
  #price(entry: Entry): boolean {
    const { market, plan } = entry;
    if (entry.isSettled) return false;
    entry.isStale = false;
    const forecast = entry.isPinned && !this.game.isOver ? undefined : this.#forecast(plan);
    if (forecast?.results) {
      this.#settle(entry, forecast.results);
      return true;
    }
    let isChanged = false;
    const { selections } = market;
    if (forecast && !entry.isPinned) {
      const odds = quote(forecast.chances);
      selections.forEach((selection, index) => {
        if (selection.rate.decimal === odds[index]) return;
        selection.rate = rateOf(odds[index]!);
        isChanged = true;
      });
    }
    const isOut = selections.map(({ id }, index) => {
      const chance = forecast?.chances[index] ?? 0.5;
      return entry.heldBackSelections.has(id) || chance < HOPELESS || chance > SURE;
    });
    // If one of two or three selections is almost certain to win, there is nothing left to bet on.
    const isSure = forecast?.chances.some((chance) => chance > SURE) === true && selections.length < 4;
    const isSuspended = entry.isHeldBack || this.pausedUntil > 0 || isSure || !isOut.includes(false);
    isChanged ||= market.isSuspended !== isSuspended;
    market.isSuspended = isSuspended;
    selections.forEach((selection, index) => {
      isChanged ||= selection.isSuspended !== isOut[index];
      selection.isSuspended = isOut[index]!;
    });
    return isChanged;
  }

  readonly #justSettled: Market[] = [];

  #settle(entry: Entry, results: readonly SelectionStatus[]): void {
    entry.isSettled = true;
    entry.market.isVisible = false;
    entry.market.isSuspended = true;
    entry.market.selections.forEach((selection, index) => {
      const label = results[index] ?? 'return';
      selection.isSuspended = true;
      selection.status = { label, name: RESULT_NAMES[label] };
    });
    this.#justSettled.push(entry.market);
  }

  /** Returns the markets that were settled after the previous call. */
  takeSettled(): Market[] {
    return this.#justSettled.splice(0);
  }

  /** Suspends all markets. Their odds stay the same until the pause is over. */
  pause(until: number): Market[] {
    this.pausedUntil = until;
    const open = [...this.#entries.values()].filter((entry) => !entry.isSettled && !entry.market.isSuspended);
    for (const { market } of open) market.isSuspended = true;
    return open.filter(({ isClosed }) => !isClosed).map(({ market }) => market);
  }

  /**
   * Updates the odds of all markets that have been read at least once, and returns the markets that changed. Set
   * `mayDecide` to true if a score or the end of a period may have settled some markets. Otherwise, the match's
   * `marketsCount` could still include the settled markets.
   */
  reprice(mayDecide: boolean): Market[] {
    if (this.#plans && this.game.scoresMade !== undefined && !this.game.isOver) this.#openNextScore();
    this.#isChosen = false;
    if (mayDecide) this.#isCountSure = false;
    const changed: Market[] = [];
    for (const entry of this.#entries.values()) {
      if (!entry.isInUse) entry.isStale = true;
      else if (this.#price(entry) && !entry.isClosed) changed.push(entry.market);
    }
    return changed;
  }

  #choice(): Pick<Match, 'primaryMarkets' | 'marketsCount'> {
    if (!this.#isChosen && !this.isEnded) this.#choosePrimary();
    return this.#chosen;
  }

  /**
   * Chooses the market that each odds column shows in lists of matches. Of several lines, such as over/under 2.5 and
   * 3.5, it takes the one closest to 50:50.
   */
  #choosePrimary(): void {
    this.#isChosen = true;
    // A goal, a point or the end of a period may have settled some markets. So all markets are updated before the open
    // ones are counted.
    if (this.record.isLive && !this.#isCountSure) this.#complete();
    const columns = new Map<number, number[]>();
    for (const [index, { column }] of this.plans()) {
      if (!this.#hasColumn(column) || this.#entries.get(index)?.isSettled) continue;
      columns.set(column, [...(columns.get(column) ?? []), index]);
    }
    const shown = new Set(this.#chosen.primaryMarkets.map(({ id }) => id % MARKETS_PER_MATCH));
    const primary: Market[] = [];
    for (const [column, indexes] of columns) {
      const index = column === SUM ? this.#mostEven(indexes, shown) : indexes[0]!;
      const entry = this.#entry(index);
      // The operator may have added this odds column after the market was created.
      entry.market.primaryColumn = column;
      if (entry.isStale) this.#price(entry);
      if (!entry.isSettled) primary.push(entry.market);
    }
    const settled = [...this.#entries.values()].filter((entry) => entry.isSettled && !entry.isClosed).length;
    this.#chosen = { primaryMarkets: primary, marketsCount: this.plans().size - settled };
  }

  #hasColumn(column: number | undefined): column is number {
    return this.#columns.some(({ id }) => id === column);
  }

  #mostEven(indexes: readonly number[], shown: ReadonlySet<number>): number {
    const unevenness = (index: number): number => Math.abs(this.#forecast(this.plans().get(index)!).chances[0]! - 0.5);
    // Keeps the market that the column already shows, such as "over/under 2.5", as long as its chances are close to
    // 50:50.
    const current = indexes.find((index) => shown.has(index));
    if (current !== undefined && unevenness(current) < UNEVEN / 2) return current;
    const [least, best] = indexes
      .map((index) => [unevenness(index), index] as const)
      .reduce((one, other) => (other[0] < one[0] ? other : one));
    return this.record.isLive && !this.game.isOver && least > UNEVEN ? (this.#openLine(best) ?? best) : best;
  }

  /**
   * Adds a market with a new line, such as "over 2.5", near the total that is now expected. Everything else is copied
   * from the market with the number `like`.
   */
  #openLine(like: number): number | undefined {
    const plan = this.plans().get(like)!;
    const outcomes = this.game.expect(plan.scope)!.seen(plan.view);
    const line = Math.floor(outcomes.reduce((mean, [total, , chance]) => mean + total * chance, 0)) + 0.5;
    // The market's number is derived from its line. So the same line always gets the same id.
    const index = this.#first + FIRST_LINE + (Math.floor(line) % (FIRST_SCORE - FIRST_LINE));
    const isKnown = [...this.plans().values()].some((one) => one.column === SUM && one.line === line);
    if (isKnown || this.plans().has(index)) return undefined;
    this.plans().set(index, withLine(plan, line));
    return index;
  }

  /**
   * Creates the markets on the winner in advance, because the strip with the latest results needs them. Other markets
   * are created only when somebody reads them.
   */
  openWinners(): void {
    for (const [index, { column }] of this.plans()) {
      if (column !== undefined && column !== SUM) this.#entry(index);
    }
  }

  end(now: number, score?: Pair, given: Readonly<Record<string, SelectionStatus>> = {}): void {
    if (!this.game.isOver) this.game.finish(score);
    this.endedAt = now;
    this.pausedUntil = 0;
    for (const entry of this.#entries.values()) {
      if (entry.isSettled) continue;
      const results = this.#forecast(entry.plan).results ?? [];
      this.#settle(
        entry,
        entry.market.selections.map(({ id }, index) => given[id] ?? results[index] ?? 'return'),
      );
    }
    this.record.isVisible = false;
    this.record.isSuspended = true;
    this.#chosen = { ...this.#chosen, marketsCount: 0 };
    if (this.record.isLive) this.record.stats = this.game.stats();
  }

  // The methods below are for tests.

  setOdds(selection: Selection, marketId: number, decimal: number): void {
    this.#entries.get(marketId % MARKETS_PER_MATCH)!.isPinned = true;
    selection.rate = rateOf(decimal);
  }

  holdBack(marketId: number, isSuspended: boolean, selectionId?: number): void {
    const entry = this.#entries.get(marketId % MARKETS_PER_MATCH)!;
    if (selectionId === undefined) {
      entry.isHeldBack = isSuspended;
      entry.market.isSuspended = isSuspended || this.pausedUntil > 0;
    } else {
      if (isSuspended) entry.heldBackSelections.add(selectionId);
      else entry.heldBackSelections.delete(selectionId);
      entry.market.selections.find(({ id }) => id === selectionId)!.isSuspended = isSuspended;
    }
  }

  addMarket(name: string, selections: readonly { name: string; odds: number }[]): Market {
    const index = this.#first + FIRST_ADDED + this.#added++;
    const first = [...this.plans().values()][0];
    this.plans().set(index, {
      name,
      typeId: 9_000,
      group: first?.group ?? { id: 1, name: 'Główne' },
      scope: { of: 'match' },
      view: 'pair',
      order: 50 + this.#added,
      picks: selections.map((selection) => ({ name: selection.name, wins: () => undefined })),
      odds: selections.map((selection) => selection.odds),
    });
    const { market } = this.#entry(index);
    this.#choosePrimary();
    return market;
  }
}
