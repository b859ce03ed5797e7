/*
 * Tests how the state of an odds button is shared, updated and dropped. Match updates, market
 * updates and the odds format come from subjects that the tests control, while the betslip ids and
 * the stale matches use the real services. `read()` makes server data, `follow()` attaches a view
 * to its selection, and the tests then push updates and read the signal. The order of the `read()`
 * calls matters, because each result counts as newer than the ones before.
 */
import { type DestroyRef, computed } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, type Observable, ReplaySubject, Subject } from 'rxjs';
import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import type { RateType } from '../../records/betslip.enums';
import type { RateButtonData } from './rate-button-data.model';
import { markFresh, markMarketFresh } from '../store/freshness';
import { MatchesService } from '../store/matches.service';
import { market, match, selection } from '../store/offer.fixture';
import { StaleMatches } from '../store/stale-matches.service';
import { PickedSelections } from './picked-selections';
import { RateButtonService } from './rate-button.service';
import { RateService } from './rate.service';

/**
 * Stands in for a component's `DestroyRef`, so that a test decides when the view goes away. The
 * function that `onDestroy()` returns does nothing, so a callback can't be unregistered.
 */
class View implements DestroyRef {
  readonly destroyed = false;
  private readonly callbacks: (() => void)[] = [];
  onDestroy(callback: () => void): () => void {
    this.callbacks.push(callback);
    return () => undefined;
  }
  destroy(): void {
    this.callbacks.forEach((callback) => callback());
  }
}

describe('RateButtonService', () => {
  let buttons: RateButtonService;
  let matchUpdates: ReplaySubject<Match>;
  const marketUpdater = new Subject<{ market: Market }>();
  // Created once for the whole suite, unlike `matchUpdates`. A test that changes the format has to
  // set it back to "decimal".
  const type = new BehaviorSubject<RateType>('decimal');

  beforeEach(() => {
    // Fake timers let the tests step through the 5 s delay before a button is dropped. They must
    // be in place before a button is released.
    vi.useFakeTimers();
    // Replays the last update to a new subscriber, so a button created after an update still
    // receives it.
    matchUpdates = new ReplaySubject(1);
    TestBed.configureTestingModule({
      providers: [
        {
          provide: MatchesService,
          useValue: { getMatchSubject: (): Observable<Match> => matchUpdates, marketUpdater },
        },
        { provide: RateService, useValue: { type } },
      ],
    });
    buttons = TestBed.inject(RateButtonService);
  });
  afterEach(() => vi.useRealTimers());

  /** A match as the server sends it, with one primary market of one selection. */
  const read = (decimal: number, more: { match?: object; market?: object; selection?: object } = {}) => {
    const own = market(11, [selection(111, decimal, more.selection)], more.market);
    const state = match(1, { primaryMarkets: [own], ...more.match });
    markFresh(state);
    return state;
  };
  const partsOf = (state: Match) => {
    const [own] = state.primaryMarkets as [Market];
    return [state, own, own.selections[0]] as Parameters<RateButtonService['getRateButtonSubject']>;
  };
  // Without a `view` argument, each call acts as a separate view with its own copy of the market
  // and selection.
  const follow = (state: Match, view = new View()) => buttons.follow(...partsOf(state), view);

  it('gives every reader of a selection the same state', () => {
    const state = read(1.5);
    const button = follow(state);
    expect(follow(state)).toBe(button);
    const seen: RateButtonData[] = [];
    buttons.getRateButtonSubject(...partsOf(state)).subscribe((data) => seen.push(data));

    type.next('fractional');
    TestBed.inject(PickedSelections).ids.next(new Set([111]));
    // Adding 112 changes nothing for selection 111, so no fourth state is emitted.
    TestBed.inject(PickedSelections).ids.next(new Set([111, 112]));
    expect(seen.map(({ rateType, isActive }) => [rateType, isActive])).toEqual([
      ['decimal', false],
      ['fractional', false],
      ['fractional', true],
    ]);
    expect(button()).toBe(seen.at(-1));
    type.next('decimal');
  });

  it.each([
    ['the match', { match: { isSuspended: true } }],
    ['the market', { market: { isSuspended: true } }],
    ['the selection', { selection: { isSuspended: true } }],
  ])('is suspended when %s is', (_, suspended) => {
    const button = follow(read(1.5));
    matchUpdates.next(read(1.5, suspended));
    expect(button().isSuspended).toBe(true);
    matchUpdates.next(read(1.5));
    expect(button().isSuspended).toBe(false);
  });

  it('is unconfirmed and ignores taps while its match is unconfirmed', () => {
    const { ids } = TestBed.inject(StaleMatches);
    const taps = vi.fn();
    TestBed.inject(PickedSelections).addSelection.subscribe(taps);
    // Set before the button exists, so this checks the initial state. The later change to match 2
    // checks the update of an existing button.
    ids.next(new Set([1]));
    const state = read(1.5);
    const button = follow(state);
    expect(button().isStale).toBe(true);
    buttons.tap(...partsOf(state));
    expect(taps).not.toHaveBeenCalled();
    ids.next(new Set([2]));
    expect(button().isStale).toBe(false);
    buttons.tap(...partsOf(state));
    expect(taps).toHaveBeenCalledOnce();
  });

  // Market 12 isn't among the match's primary markets, so only `marketUpdater` can change its
  // button. The match update at the end contains just market 11 and must leave the odds of 3 and
  // the suspension as they are.
  it('updates odds outside the primary markets when the store announces a changed market', () => {
    const page = market(12, [selection(121, 2)]);
    const button = buttons.follow(read(1.5), page, page.selections[0] as never, new View());
    const changed = market(12, [selection(121, 3)], { isSuspended: true });
    markMarketFresh(changed);
    marketUpdater.next({ market: changed });
    expect(button()).toMatchObject({ rate: { decimal: 3 }, isSuspended: true });
    matchUpdates.next(read(1.5));
    expect(button()).toMatchObject({ rate: { decimal: 3 }, isSuspended: true });
  });

  it('takes the values of newer records, never those of older or cached ones', () => {
    const earlier = read(1.5, { market: { isSuspended: true } });
    const later = read(1.7);
    // Has no freshness mark because it doesn't go through `markFresh()`. Following it must not
    // bring back 1.2. Instead, its selection object receives the current 1.7.
    const cached = match(1, { primaryMarkets: [market(11, [selection(111, 1.2)])] });
    const button = follow(earlier);
    expect(button()).toMatchObject({ rate: { decimal: 1.5 }, isSuspended: true });
    expect(follow(later)()).toMatchObject({ rate: { decimal: 1.7 }, isSuspended: false });
    follow(cached);
    // Sends the older record again as a live update. It is less fresh than the button, so 1.5 is
    // ignored.
    matchUpdates.next(earlier);
    expect(button().rate.decimal).toBe(1.7);
    // A tap may send any of these match objects to the betslip, so all of them must have the latest odds.
    const taps = [earlier, later, cached].map((state) => partsOf(state)[2].rate.decimal);
    expect(taps).toEqual([1.7, 1.7, 1.7]);
  });

  it('can be followed from within a computed signal', () => {
    const earlier = read(1.5);
    const button = follow(earlier);
    const view = new View();
    // The button already exists with 1.5, so this call writes 1.9 to its signal while the computed
    // is running.
    const shown = computed(() => buttons.follow(...partsOf(read(1.9)), view));
    expect(shown()()).toMatchObject({ rate: { decimal: 1.9 } });
    expect(button().rate.decimal).toBe(1.9);
  });

  it('is dropped 5 s after its last reader has left', () => {
    const view = new View();
    const button = follow(read(1.5), view);
    // The same view follows the selection twice but holds it once, so a single `destroy()` is
    // enough to release it.
    follow(read(1.5), view);
    view.destroy();
    vi.advanceTimersByTime(4999);
    const next = new View();
    // One millisecond before the deadline, a new reader keeps the same button, and the 5 s start
    // again when that reader leaves.
    expect(follow(read(1.6), next)).toBe(button);
    next.destroy();
    vi.advanceTimersByTime(4999);
    expect(matchUpdates.observed).toBe(true);
    // The match is released only when its button is dropped, and then waits 5 s itself. 4999 ms
    // and 5001 ms make up these 10 s.
    vi.advanceTimersByTime(5001);
    expect(matchUpdates.observed).toBe(false);
    expect(follow(read(1.6))).not.toBe(button);
  });
});
