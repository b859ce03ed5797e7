import type { SelectionStatus } from '../../src/records/selection-status.ts';
import type { Market, Selection } from '../../src/records/market.model.ts';
import type { GroupRef } from '../../src/records/sports-group.model.ts';
import type { Match } from './match.ts';
import type { Game, Pair } from './game.ts';
import { type MarketPlan, nextScorePlan, type Sides, SUM, withLine } from './market-plans.ts';
import { LOWEST, quote, rateOf } from './odds.ts';
import type { SportPlan } from './sports.ts';
import { SECOND } from './times.ts';

/** A selection's id contains the ids of its market and its match, so that no index of all selections has to be kept. */
const MARKETS_PER_MATCH = 1024;
/** A match numbers its markets: those that open when it begins start at this number. */
const FIRST_LIVE = 512;
const SELECTIONS_PER_MARKET = 32;
const FIRST_ADDED = 250;
const FIRST_LINE = 300;
const FIRST_SCORE = 400;

export const matchOfMarket = (id: number): number => Math.floor(id / MARKETS_PER_MATCH);
/**
 * An outside tracker's id is the match's id with a digit in front: 5 for a tracker before the start, 7 for a live one.
 */
const TRACKER_FIGURE = 10 ** 12;
const trackerIdOf = (figure: number, id: number): number => figure * TRACKER_FIGURE + id;
export const matchOfTracker = (id: number): number => id % TRACKER_FIGURE;
export const marketOfSelection = (id: number): number => Math.floor(id / SELECTIONS_PER_MARKET);

/** When the chances of "over" and "under" are this far from even, a market with another line opens. */
const UNEVEN = 0.25;

/** A selection more certain than SURE or less likely than HOPELESS takes no bets. */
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
/**
 * How a selection ends once only one kind of outcome is still possible. When there is none (0), the stake goes back.
 */
const CERTAIN: Partial<Record<number, SelectionStatus>> = {
  0: 'return',
  [WON]: 'won',
  [LOST]: 'lost',
  [RETURNED]: 'return',
};

interface Entry {
  market: Market;
  plan: MarketPlan;
  isSettled: boolean;
  /** The market's odds were set by a test and stay. */
  isPinned: boolean;
  isHeldBack: boolean;
  heldBackSelections: Set<number>;
  /** Somebody has the market on screen or on a coupon, so its odds are kept up to date. */
  isInUse: boolean;
  isStale: boolean;
  /** The market closed when the match began and others opened. Coupons still wait for its result. */
  isClosed: boolean;
}

interface Forecast {
  chances: number[];
  /** The results of all selections, set once nothing can change them any more. */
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
  /** The columns of odds in lists of this sport; the operator may add one. */
  columns: readonly { id: number }[];
}

/** One match: the record that clients get, the game behind it, and its markets, made when first asked for. */
export class Fixture {
  readonly id: number;
  readonly sport: SportPlan;
  readonly game: Game;
  readonly record: Match;
  readonly startsAt: number;
  /** The match was offered in advance, not brought in at short notice to keep enough matches live. */
  readonly isAnnounced: boolean;
  endedAt: number | undefined;
  /** After a score the markets pause until this moment. */
  pausedUntil = 0;
  /** Set by tests: the simulation leaves the match alone. */
  isTakenOver = false;
  readonly #makePlans: () => MarketPlan[];
  readonly #columns: FixtureData['columns'];
  #plans: Map<number, MarketPlan> | undefined;
  /** The number at which the markets on offer begin: `FIRST_LIVE` once those of the running match have opened. */
  #first = 0;
  readonly #entries = new Map<number, Entry>();
  /**
   * True = the number of markets, as lists show it, is right: no score has decided a market since they were counted.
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
    // Hundreds of matches start out unseen: their odds are worked out when somebody looks.
    Object.defineProperties(this.record, {
      primaryMarkets: { get: () => this.#choice().primaryMarkets, enumerable: true },
      marketsCount: { get: () => this.#choice().marketsCount, enumerable: true },
      // Lists of matches are sent without markets, yet this server's own code can read them from the record.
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
   * All markets on offer. Settled ones are among them only if somebody has seen them: the others were decided before
   * anybody looked. For an ended match, returns all its markets.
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

  /** Markets that a client may have seen: only their changes need to be sent. */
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
   * Begins the match: its markets close and others open, unless they are to stay. Returns the markets whose change must
   * be sent to the clients.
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

  /** The outside tracker covers this match from now on. The app has pictures of its own for other matches. */
  track(): void {
    this.record.livescoreproId = trackerIdOf(7, this.id);
  }

  /** Plays the match through a time that nobody watched. If it ended meanwhile, returns the moment of its end. */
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
      let kinds = 0;
      for (const [one, other, chance] of outcomes) {
        if (chance === 0) continue;
        const holds = wins(one, other);
        all += chance;
        if (holds === undefined) {
          returned += chance;
          kinds |= RETURNED;
        } else if (holds) {
          won += chance;
          kinds |= WON;
        } else kinds |= LOST;
      }
      chances.push(all > returned ? won / (all - returned) : 0);
      const result = CERTAIN[kinds];
      if (result) results.push(result);
    }
    return results.length === plan.picks.length ? { chances, results } : { chances };
  }

  /** Works out a market's odds, result and suspension; true when any of them changed. */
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
    // Where a market has few selections and one is as good as sure, there is nothing left to bet on.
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

  /** Markets settled since the last call. */
  takeSettled(): Market[] {
    return this.#justSettled.splice(0);
  }

  /** Suspends all markets at once. Their odds stay as they are until play goes on. */
  pause(until: number): Market[] {
    this.pausedUntil = until;
    const open = [...this.#entries.values()].filter((entry) => !entry.isSettled && !entry.market.isSuspended);
    for (const { market } of open) market.isSuspended = true;
    return open.filter(({ isClosed }) => !isClosed).map(({ market }) => market);
  }

  /**
   * Works out new odds for the markets in use. The others wait until somebody asks for them: so hours of unwatched play
   * pass in a moment. `mayDecide`: a score or the end of a period may have settled some markets. Returns the markets
   * that changed.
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

  /** Chooses the market that lists show in each column: of several lines the one that splits the bets most evenly. */
  #choosePrimary(): void {
    this.#isChosen = true;
    // Scores so far may have decided some markets: all have to be worked out before the open ones are counted.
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
      // The market may be older than its column, which the operator can add later.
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
    // Lists keep the "over or under" line that they show until another is clearly better.
    const current = indexes.find((index) => shown.has(index));
    if (current !== undefined && unevenness(current) < UNEVEN / 2) return current;
    const [least, best] = indexes
      .map((index) => [unevenness(index), index] as const)
      .reduce((one, other) => (other[0] < one[0] ? other : one));
    return this.record.isLive && !this.game.isOver && least > UNEVEN ? (this.#openLine(best) ?? best) : best;
  }

  /** Opens a market with a line near the total that is now expected, when the old lines are far from it. */
  #openLine(like: number): number | undefined {
    const plan = this.plans().get(like)!;
    const outcomes = this.game.expect(plan.scope)!.seen(plan.view);
    const line = Math.floor(outcomes.reduce((mean, [total, , chance]) => mean + total * chance, 0)) + 0.5;
    // The market's id comes from its line, so it is the same whenever the line opens.
    const index = this.#first + FIRST_LINE + (Math.floor(line) % (FIRST_SCORE - FIRST_LINE));
    const isKnown = [...this.plans().values()].some((one) => one.column === SUM && one.line === line);
    if (isKnown || this.plans().has(index)) return undefined;
    this.plans().set(index, withLine(plan, line));
    return index;
  }

  /** Opens the markets on who won even if nobody has looked at them: the strip of the latest results shows these. */
  openWinners(): void {
    for (const [index, { column }] of this.plans()) {
      if (column !== undefined && column !== SUM) this.#entry(index);
    }
  }

  /** Ends the match and settles every market that has been opened. */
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

  // Tests set odds and markets by the methods from here on.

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
