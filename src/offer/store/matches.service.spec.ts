/*
 * Runs the match store against a mocked HTTP backend, a fake live connection and a fake cache, and
 * checks what its lists, single matches and markets hold and what it announces. Each test gets a
 * new store, and two subscriptions turn the store's notices into short strings that the tests
 * compare. A typical test opens a list, pushes live messages through the subjects of the fake
 * socket, answers the pending reads and compares the records. Time is faked, so retries, delays
 * and even settled promises only move on when a test advances the clock. Every request has to be
 * taken from the backend before a test ends, otherwise the closing check fails.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, Subject } from 'rxjs';
import { environment } from '../../environments/environment';
import type { Market } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import { CacheStorageService } from '../../core/live/cache-storage.service';
import { VisibilityService } from '../../core/live/visibility.service';
import { WebsocketService } from '../../core/live/websocket.service';
import { marketFreshness, matchFreshness } from './freshness';
import { MatchesListService } from './matches-list.service';
import { MatchesService } from './matches.service';
import { market, match, selection } from './offer.fixture';
import { StaleMatches } from './stale-matches.service';

const OFFER = `${environment.gatewaysUrl.sportsBookApi}_api/v1/offer/`;
/**
 * Serves both as the request URL and as the cache key, so it has to equal the URL and parameters
 * that the list request builds. `is_live` is set first there, which is why further parameters such
 * as `&sports_groups_ids=5` can simply be appended.
 */
const LIST = `${OFFER}matches/?is_live=true`;

/**
 * Replaces the websocket service. Tests emit on its subjects to play messages from the server, and
 * read or change `followed` to control which channels count as open.
 */
class FakeSocket {
  readonly addMatch = new Subject<{ list: string; incoming: Match }>();
  readonly updateMatch = new Subject<{ list: string; incoming: Match }>();
  readonly copyMatch = new Subject<{ list: string; match: Match; incoming: Match }>();
  readonly addMarket = new Subject<{ incoming: Market }>();
  readonly updateMarket = new Subject<{ incoming: Market }>();
  readonly opened$ = new Subject<void>();
  readonly reopened$ = new Subject<void>();
  /**
   * Starts with false, so whoever subscribes sees a working connection at once.
   */
  readonly isLost$ = new BehaviorSubject(false);
  /**
   * Holds keys such as `matches_1`, the same form as the names of the lists. A set doesn't count:
   * after two subscriptions to one channel, a single `unsubscribe` here removes it.
   */
  readonly followed = new Set<string>();
  getMatch?: (list: string, id: number) => Match | undefined;
  subscribe = (channel: string, id: number) => this.followed.add(`${channel}_${id}`);
  unsubscribe = (channel: string, id: number) => this.followed.delete(`${channel}_${id}`);
  isSubscribed = (key: string) => this.followed.has(key);
}

describe('MatchesService', () => {
  let store: MatchesService;
  let backend: HttpTestingController;
  let live: FakeSocket;
  let notices: string[];
  // Content of the fake cache by URL. The map outlives a test, so `beforeEach` has to clear it.
  const stored = new Map<string, Match[]>();

  beforeEach(() => {
    // Has to come before the store is created, so that timers started during its creation also run
    // on the fake clock.
    vi.useFakeTimers();
    live = new FakeSocket();
    stored.clear();
    const cache = {
      // A miss rejects instead of resolving to undefined, so the code that searches the cache
      // meets it as an error.
      search: (key: string) => (stored.has(key) ? Promise.resolve(stored.get(key)) : Promise.reject(new Error())),
      // Writes nothing and ignores which URL it is called with: the result only says whether
      // `LIST` has an entry. Tests set `stored` themselves to decide what a later search finds.
      cache: () => Promise.resolve(stored.has(LIST)),
    };
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: WebsocketService, useValue: live },
        { provide: CacheStorageService, useValue: cache },
      ],
    });
    store = TestBed.inject(MatchesService);
    backend = TestBed.inject(HttpTestingController);
    notices = [];
    // Gives entries such as `update 1`, or `update 1 markets` when the primary markets changed
    // too. Both subscriptions write to one array, so tests also check the order between notices of
    // matches and of markets.
    store.matchUpdater.subscribe(({ action, match, primaryMarketsChanged }) =>
      notices.push(`${action} ${match.id}${primaryMarketsChanged ? ' markets' : ''}`),
    );
    store.marketUpdater.subscribe(({ action, market, visibilityChanged }) =>
      notices.push(`${action} market ${market.id}${visibilityChanged ? ' visibility' : ''}`),
    );
  });
  afterEach(() => {
    // Fails the test if a request was not taken from the backend, even if it was cancelled. This
    // also proves the absence of reads: a test that expects none needs no assertion of its own.
    backend.verify();
    TestBed.resetTestingModule();
    vi.useRealTimers();
  });

  // Compares the complete URL including parameters, and takes the matching requests out of the
  // backend. A bare call at the end of a test therefore clears requests that are left unanswered
  // on purpose.
  const readsOf = (path: string) => backend.match(`${OFFER}${path}`);
  /** Responds to all pending requests for this path, each with its own copy of the body. */
  const answer = async (path: string, body: unknown) => {
    const reads = readsOf(path);
    // Without this check, a path that nobody requested would pass silently, because the loop would
    // have nothing to do.
    expect(reads, path).not.toHaveLength(0);
    // The store changes records in place, so responses that shared one body would influence each
    // other and the test's own data.
    for (const read of reads) read.flush(structuredClone(body) as object);
    // Advances by no time at all, but lets promises and timers that are already due complete
    // before the test goes on.
    await vi.advanceTimersByTimeAsync(0);
  };
  // Follows the channel before the read, so the list counts as followed from the start. Tests that
  // need a list nobody follows call `matchesSubscription` directly.
  const open = async (...matches: Match[]) => {
    store.subscribeChannel('matches', 1);
    store.matchesSubscription(undefined, true, undefined, undefined, 'matches_1').subscribe();
    await answer('matches/?is_live=true', matches);
  };
  const listed = () => store.listOf('matches_1').value;
  const update = (incoming: Match) => live.updateMatch.next({ list: 'matches_1', incoming });

  describe('cache, then network', () => {
    const shown: number[][] = [];
    const failed = vi.fn();
    const subscribe = () => {
      // Emptied in place because the array is shared by the tests of this block and by repeated
      // calls within a test. `shown` therefore covers only the latest subscription onwards.
      shown.length = 0;
      store
        .matchesSubscription(undefined, true, undefined, undefined, 'matches_1')
        .subscribe({ next: (matches) => shown.push(matches.map(({ id }) => id)), error: failed });
      // Gives the cached list, which arrives through a promise, time to appear. The network
      // request stays pending until the test answers it.
      return vi.advanceTimersByTimeAsync(0);
    };

    it('shows the cached list, then the answer, and keeps the list when a later read fails', async () => {
      stored.set(LIST, [match(1)]);
      await subscribe();
      expect([shown, store.listOf('matches_1').isStored]).toEqual([[[1]], true]);
      // Changes the cached copy before the response is flushed, so that a search of the cache
      // after the answer finds the new list and not match 1.
      stored.set(LIST, [match(2)]);
      // The second record has no id and must not reach the list: only match 2 is shown.
      await answer('matches/?is_live=true', [match(2), { rank: 1 }]);
      expect([shown, store.listOf('matches_1').isStored]).toEqual([[[1], [2]], false]);

      await subscribe();
      // A response with status 200 whose body is an object is not a list, so it has to end as an
      // error. The subscriber still gets match 2 from the store, and the list keeps it.
      backend.expectOne(LIST).flush({ error: 'maintenance' });
      await vi.advanceTimersByTimeAsync(0);
      expect(shown).toEqual([[2]]);
      expect(failed).toHaveBeenCalledOnce();
      expect(listed().map(({ id }) => id)).toEqual([2]);
    });

    it('keeps cached matches unconfirmed until the server has answered, and reports a problem after 5 s', async () => {
      const stale = TestBed.inject(StaleMatches);
      store.subscribeChannel('matches', 1);
      stored.set(LIST, [match(1), match(2)]);
      await subscribe();
      backend.expectOne(LIST).error(new ProgressEvent('error'));
      expect([...stale.ids.value]).toEqual([1, 2]);
      // Checks both sides of the limit: no problem at 4999 ms, a problem at 5000 ms.
      vi.advanceTimersByTime(4999);
      expect(stale.isProblem()).toBe(false);
      vi.advanceTimersByTime(1);
      expect(stale.isProblem()).toBe(true);
      await subscribe();
      // Match 2 is missing from this answer. Its mark has to go as well, otherwise the set would
      // never become empty.
      await answer('matches/?is_live=true', [match(1)]);
      expect(stale.ids.value.size).toBe(0);
      expect(stale.isProblem()).toBe(false);
    });

    it('marks the matches of a list as unconfirmed on the way back to it, but not while somebody follows it', async () => {
      const stale = TestBed.inject(StaleMatches);
      await open(match(1));
      // The channel is still followed, so the records are kept current by live updates and a
      // second read is no reason to doubt them.
      await subscribe();
      expect(stale.ids.value.size).toBe(0);
      await answer('matches/?is_live=true', [match(1)]);
      // Leaves the channel directly on the fake socket. From here on, changes could have been
      // missed, so the next subscription shows match 1 from the store but marks it as unconfirmed.
      store.wsService.unsubscribe('matches', 1);
      await subscribe();
      expect([shown, [...stale.ids.value]]).toEqual([[[1]], [1]]);
      await answer('matches/?is_live=true', [match(1)]);
      expect(stale.ids.value.size).toBe(0);
    });

    it.each([
      { end: 'an answer without it', happen: () => answer('matches/?is_live=true', [match(2)]) },
      { end: 'its list was left', happen: () => undefined },
      {
        end: 'its list was left after a failed read',
        happen: () => backend.expectOne(LIST).error(new ProgressEvent('error')),
      },
    ])('keeps a match with a bet on the betslip unconfirmed only until $end', async ({ happen }) => {
      const stale = TestBed.inject(StaleMatches);
      // Follows a single market of match 1, as a bet on the betslip does. This interest outlasts
      // the list, which is what could keep the mark alive too long.
      store.subscribeChannel('markets', 1, { marketId: 11 });
      stored.set(LIST, [match(1), match(2)]);
      const options = { wsChannel: 'matches', parentId: 1, isLive: true };
      const list = TestBed.inject(MatchesListService).getSource(options).subscribe();
      await vi.advanceTimersByTimeAsync(0);
      expect([...stale.ids.value]).toEqual([1, 2]);
      // The cached copy has to lose match 1 too, or a later search of the cache would bring it
      // back.
      stored.set(LIST, [match(2)]);
      await happen();
      await vi.advanceTimersByTimeAsync(0);
      list.unsubscribe();
      // In the app, the betslip keeps this channel open after the list has closed.
      store.subscribeChannel('matches', 1);
      // One second is enough for the mark to go in all three cases, although the channel is
      // followed again by then.
      vi.advanceTimersByTime(1000);
      expect(stale.ids.value.size).toBe(0);
      // Takes the reads that were left unanswered, as in the case where the list was merely
      // closed.
      readsOf('matches/?is_live=true');
    });

    it('keeps cached matches unconfirmed while somebody waits for the answer, even without a live channel', async () => {
      const stale = TestBed.inject(StaleMatches);
      stored.set(LIST, [match(1)]);
      // No channel is followed here, so the open subscription alone has to keep the mark. It is
      // still there after 3 s and gone within 1 s after unsubscribing.
      const card = store.matchesSubscription(undefined, true, undefined, undefined, 'matches_1').subscribe();
      await vi.advanceTimersByTimeAsync(3000);
      expect([...stale.ids.value]).toEqual([1]);
      card.unsubscribe();
      vi.advanceTimersByTime(1000);
      expect(stale.ids.value.size).toBe(0);
      readsOf('matches/?is_live=true');
    });

    it('uses the answer to the later request, whichever comes first', async () => {
      await open(match(1, { rank: 1 }));
      await subscribe();
      // Takes the first request out of the backend, so that the next `answer` reaches only the
      // later one. The early response is then flushed last and must not replace 2:0 with 1:0,
      // because an answer counts as of the time of its request.
      const [early] = readsOf('matches/?is_live=true');
      await subscribe();
      await answer('matches/?is_live=true', [match(1, { stats: { score: '2:0' } })]);
      early?.flush([match(1, { stats: { score: '1:0' } })]);
      expect(listed()[0]?.stats?.score).toBe('2:0');
      // Makes sure that the order check doesn't block newer data: a request made after both others
      // does bring 3:0.
      await subscribe();
      await answer('matches/?is_live=true', [match(1, { stats: { score: '3:0' } })]);
      expect(listed()[0]?.stats?.score).toBe('3:0');
    });

    it('never shows live matches in place of upcoming ones, though their lists share a key', async () => {
      await open(match(1));
      const coming = vi.fn();
      store.matchesSubscription(undefined, false, undefined, undefined, 'matches_1').subscribe(coming);
      await vi.advanceTimersByTimeAsync(0);
      // Both reads use the key `matches_1`, so the live match already held there must not be
      // emitted while the read of upcoming matches is pending. The empty answer is then a valid
      // list and is emitted once.
      expect(coming).not.toHaveBeenCalled();
      await answer('matches/?is_live=false', []);
      expect(coming).toHaveBeenCalledExactlyOnceWith([]);
    });

    it('keeps the current records of a list that another screen follows', async () => {
      await open(match(1, { rank: 2 }));
      // The cached list has an older record of match 1 with rank 1, and match 2, which the store
      // doesn't hold yet. The result takes match 1 with rank 2 from the followed list and match 2
      // from the cache.
      stored.set(`${LIST}&sports_groups_ids=5`, [match(1, { rank: 1 }), match(2)]);
      const shown = vi.fn();
      store.matchesSubscription([5], true, undefined, undefined, 'matches_1').subscribe(shown);
      await vi.advanceTimersByTimeAsync(0);
      expect(shown).toHaveBeenCalledExactlyOnceWith([expect.objectContaining({ rank: 2 }), match(2)]);
      await answer('matches/?is_live=true&sports_groups_ids=5', []);
    });

    // Each entry gives the state after `leave`: either the channel is no longer followed, or it is
    // followed although no list has been read.
    it.each([
      ['the channel was there', () => store.wsService.unsubscribe('matches', 1)],
      ['the list, whose channel a pick follows', () => undefined],
    ])('finds in the second answer, read for the cache, what changed before %s', async (_, leave) => {
      const priced = (decimal: number) => match(1, { primaryMarkets: [market(11, [selection(111, decimal)])] });
      store.subscribeChannel('matches', 1);
      leave();
      stored.clear();
      await subscribe();
      // The response says 2 while the cache already holds 3. The store has to compare the two
      // after the answer, which gives one `update 1` and odds of 3. Without that step, a change
      // from before the subscription would stay unnoticed, since the channel doesn't report it.
      stored.set(LIST, [priced(3)]);
      await answer('matches/?is_live=true', [priced(2)]);
      expect(notices).toEqual(['update 1']);
      expect(listed()[0]?.primaryMarkets[0]?.selections[0]?.rate.decimal).toBe(3);
    });

    it('finds what changed before a followed list subscribed to the new leagues of an answer', async () => {
      const priced = (decimal: number) => match(1, { primaryMarkets: [market(11, [selection(111, decimal)])] });
      await open(match(2));
      const list = store.listOf('matches_1');
      // Extends the channels of the list as soon as match 1 comes first, as a screen does that
      // follows the leagues it shows. The list was followed before, but not `matches_500`, so the
      // cached second answer has to be compared again.
      list.subscribe(([first]) => (list.channels = first?.id === 1 ? ['matches_1', 'matches_500'] : ['matches_1']));
      await subscribe();
      stored.set(LIST, [priced(3)]);
      await answer('matches/?is_live=true', [priced(2)]);
      expect(listed()[0]?.primaryMarkets[0]?.selections[0]?.rate.decimal).toBe(3);
    });

    it('keeps odds that changed while the answer was under way', async () => {
      await open(match(1, { primaryMarkets: [market(11, [selection(111, 2)])] }));
      await subscribe();
      // Arrives after the request but before its response. The response with odds of 2 describes
      // the earlier state, so 3 has to stay.
      update(match(1, { primaryMarkets: [market(11, [selection(111, 3)])] }));
      await answer('matches/?is_live=true', [match(1, { primaryMarkets: [market(11, [selection(111, 2)])] })]);
      expect(listed()[0]?.primaryMarkets[0]?.selections[0]?.rate.decimal).toBe(3);
    });
  });

  it('keeps a match that came in while the answer was under way', async () => {
    await open(match(1));
    store.matchesSubscription(undefined, true, undefined, undefined, 'matches_1').subscribe();
    live.addMatch.next({ list: 'matches_1', incoming: match(2) });
    // This answer was requested before match 2 was announced, so its absence here doesn't mean
    // that the match is gone. The match enters the list once its own read at `matches/2` has been
    // answered.
    await answer('matches/?is_live=true', [match(1)]);
    await answer('matches/2', match(2));
    expect(listed().map(({ id }) => id)).toEqual([1, 2]);
    expect(notices).toEqual(['add 2']);
  });

  it('adds no live matches to lists of upcoming ones', async () => {
    store.subscribeChannel('matches', 5);
    store.topMatchesSubscription(10, false, 'matches_5,matches_10').subscribe();
    await answer('matches/top/pre/?limit=10', [match(1, { isLive: false })]);
    // The key names two channels joined by a comma. Both ways in which a match can enter a list,
    // by adding and by copying, have to leave this list of upcoming matches at one entry.
    const list = 'matches_5,matches_10';
    live.addMatch.next({ list, incoming: match(2) });
    live.copyMatch.next({ list, match: match(3), incoming: match(3) });
    expect(store.listOf(list).value).toHaveLength(1);
  });

  describe('live updates of a match', () => {
    // Looks the rate up anew at each call, because an update may replace the objects below the
    // match.
    const rate = () => listed()[0]?.primaryMarkets[0]?.selections[0]?.rate;
    const withOdds = (decimal: number, more: Partial<Match> = {}) =>
      match(1, { primaryMarkets: [market(11, [selection(111, decimal)])], ...more });

    it('marks which way odds and the number of markets went, until they change again', async () => {
      await open(withOdds(1.5));
      update(withOdds(1.6, { marketsCount: 9 }));
      // Repeats the same values on purpose. The marks have to survive an update without a change:
      // 1.5 to 1.6 stays an increase, and the fall to 9 markets stays a decrease, until 1.4 and 11
      // turn both around.
      update(withOdds(1.6, { marketsCount: 9 }));
      expect(rate()).toEqual({ decimal: 1.6, fractional: '1/1', isIncreased: true });
      expect(listed()[0]).toMatchObject({ marketsCount: 9, countDecreased: true });
      update(withOdds(1.4, { marketsCount: 11 }));
      expect(rate()).toEqual({ decimal: 1.4, fractional: '1/1', isDecreased: true });
      expect(listed()[0]).toMatchObject({ countIncreased: true, countDecreased: undefined });
    });

    it('removes primary markets that are gone and reads new ones, with a retry after a failure', async () => {
      await open(withOdds(1.5));
      const states: Match[] = [];
      store.getMatchSubject('1').subscribe((state) => states.push(state));
      // Market 11 is missing from the update and is removed at once. Market 12 is new and has to
      // be read first, so the match has no primary markets for a while.
      update(match(1, { primaryMarkets: [market(12, [selection(121, 5)], { isSuspended: true })] }));
      expect(listed()[0]?.primaryMarkets).toEqual([]);

      vi.advanceTimersByTime(3000);
      backend.expectOne(`${OFFER}markets/?markets_list_ids=12`).error(new ProgressEvent('error'));
      vi.advanceTimersByTime(3000);
      // The answer has odds of 4, but the live message had 5 and a suspension. The live values
      // win, and the step from 4 to 5 counts as an increase.
      await answer('markets/?markets_list_ids=12', [market(12, [selection(121, 4)])]);
      expect(listed()[0]?.primaryMarkets).toMatchObject([
        { id: 12, isSuspended: true, selections: [{ rate: { decimal: 5, isIncreased: true } }] },
      ]);
      expect(notices).toEqual(['update 1', 'update 1 markets']);
      expect(states).toEqual([listed()[0], listed()[0]]);
      // Lets one more interval pass, so that an unneeded further read would be found by the check
      // after the test.
      vi.advanceTimersByTime(3000);
    });

    it('adds a new primary market to the current record, even if that was replaced during the read', async () => {
      await open(withOdds(1.5));
      const [earlier] = listed();
      const both = (decimal: number) =>
        match(1, { primaryMarkets: [market(11, [selection(111, decimal)]), market(12, [selection(121)])] });
      // Queues the read of market 12. Before it goes out, another answer for the list and another
      // update arrive, so the read market has to be added to the record that is current then, not
      // to the one that asked for it.
      update(both(1.6));
      store.matchesSubscription(undefined, true, undefined, undefined, 'matches_1').subscribe();
      await answer('matches/?is_live=true', [withOdds(1.5)]);
      update(both(1.7));
      const announced = vi.fn();
      store.getMatchSubject(1).subscribe(announced);
      vi.advanceTimersByTime(3000);
      await answer('markets/?markets_list_ids=12', [market(12, [selection(121)])]);
      expect(listed()[0]?.primaryMarkets).toMatchObject([{ id: 11 }, { id: 12 }]);
      expect(rate()?.decimal).toBe(1.7);
      expect(announced).toHaveBeenCalledExactlyOnceWith(listed()[0]);
      expect(announced).not.toHaveBeenCalledWith(earlier);
    });

    it('adds a live match once it is read, and one read serves all lists', async () => {
      await open(match(1));
      store.subscribeChannel('matches', 5);
      store.matchesSubscription([5], true, undefined, undefined, 'matches_5').subscribe();
      await answer('matches/?is_live=true&sports_groups_ids=5', []);
      // Announces match 2 for two lists, and twice for the first. The result is one `add 2` per
      // list, so the repetition adds nothing.
      for (const list of ['matches_1', 'matches_5', 'matches_1'])
        live.addMatch.next({ list, incoming: match(2, { marketsCount: 1 }) });
      live.addMatch.next({ list: 'matches_1', incoming: match(3, { isLive: false }) });
      live.addMatch.next({ list: 'matches_1', incoming: match(4, { isVisible: false }) });
      expect(notices).toEqual([]);
      await answer('matches/2', match(2));
      expect(notices).toEqual(['add 2', 'add 2']);
      // The count of 10 comes from the details that were read, not from the live message, which
      // had 1.
      expect(listed()).toMatchObject([{ id: 1 }, { id: 2, marketsCount: 10, group: { id: 5 } }]);
    });

    it('announces a match outside all lists only while its markets are followed, and reads nothing for it', async () => {
      store.subscribeChannel('matches', 5);
      const incoming = match(2, { isVisible: false, primaryMarkets: [market(21, [selection(211, 3)])] });
      const tell = () => live.addMatch.next({ list: 'matches_5', incoming });
      // Nobody follows match 2 yet, so this message causes no notice. The same message counts once
      // market 21 is followed.
      tell();
      store.subscribeChannel('markets', 2, { marketId: 21 });
      tell();
      expect(notices).toEqual(['update 2']);
      const page = match(2, { primaryMarkets: [market(21, [selection(211, 2)])] });
      const shown: Match[] = [];
      store.matchSubscription(2).subscribe((answered) => shown.push(answered));
      await answer('matches/full/2', page);
      tell();
      expect(notices).toEqual(['update 2', 'update 2']);
      // The page received one record with odds of 2. The last message changed that same record to
      // 3, so whoever holds it sees the change without a second emission.
      expect(shown).toMatchObject([
        { isVisible: false, primaryMarkets: [{ selections: [{ rate: { decimal: 3, isIncreased: true } }] }] },
      ]);
    });

    it('marks odds that rose, also when the updates come for a list without the match', async () => {
      await open(withOdds(2));
      store.subscribeChannel('matches', 5);
      store.subscribeChannel('markets', 1, { marketId: 11 });
      const marks: unknown[] = [];
      store
        .getMatchSubject(1)
        .subscribe((state) => marks.push(state.primaryMarkets[0]?.selections[0]?.rate.isIncreased));
      update(withOdds(3));
      // Brings the same odds through a list that doesn't contain the match. Comparing 3 with 3
      // must not clear the mark that the first update set.
      live.addMatch.next({ list: 'matches_5', incoming: withOdds(3) });
      expect(marks).toEqual([true, true]);
    });

    it('does not announce a new match whose details fail to load, until the next connection loads them', async () => {
      await open();
      live.addMatch.next({ list: 'matches_1', incoming: match(2) });
      backend.expectOne(`${OFFER}matches/2`).error(new ProgressEvent('error'));
      await vi.advanceTimersByTimeAsync(0);
      expect(listed()).toHaveLength(1);
      expect(notices).toEqual([]);
      live.reopened$.next();
      // The reload of the followed list delivers the match whose own read failed, and only now is
      // it announced.
      await answer('matches/?is_live=true', [match(2, { rank: 7 })]);
      expect(notices).toEqual(['add 2']);
      expect(listed()).toMatchObject([{ rank: 7 }]);
    });
  });

  describe('markets of a match page', () => {
    const change = (id: number, more: Partial<Market> = {}) => market(id, [selection(id * 10)], more);

    it('updates held markets and reads new ones that somebody follows', async () => {
      store.matchSubscription(1).subscribe();
      await answer('matches/full/1', match(1, { markets: [change(11), change(13)] }));
      store.subscribeChannel('markets', 1);
      store.subscribeChannel('markets', 1);
      store.subscribeChannel('markets', 2, { marketId: 22 });
      store.unsubscribeChannel('markets', 1);
      // The match is loaded again after the subscription to the channel, because the channel doesn't report earlier
      // changes.
      await answer('matches/full/1', match(1, { markets: [change(11), change(13, { isSuspended: true })] }));
      // `splice(0)` returns the notices and empties the array, so the next comparison starts
      // afresh. Only market 13 differs between the two answers, so market 11 causes no notice.
      expect(notices.splice(0)).toEqual(['update 1', 'update market 13']);

      live.updateMarket.next({ incoming: change(11, { isVisible: false }) });
      live.addMarket.next({ incoming: change(12) });
      // Market 21 belongs to a match of which only market 22 is followed, so it is neither read
      // nor announced. Market 22 is read only after its second message, when it is visible.
      live.addMarket.next({ incoming: change(21, { matchId: 2 }) });
      live.addMarket.next({ incoming: change(22, { matchId: 2, isVisible: false }) });
      live.addMarket.next({ incoming: change(22, { matchId: 2 }) });
      expect(notices).toEqual(['update market 11 visibility']);
      vi.advanceTimersByTime(3000);
      // Markets that open within the 3 s are read together in one request, here 12 and 22.
      await answer('markets/?markets_list_ids=12,22', [change(12, { order: 4 }), change(22, { matchId: 2 })]);
      expect(notices.slice(1)).toEqual(['add market 12 visibility', 'add market 22 visibility']);
      expect(store.markets.value).toMatchObject([{ id: 11 }, { id: 13 }, { id: 12, order: 4 }, { id: 22 }]);

      // The betslip is notified when the market of its bet closes, even if another match's page is open.
      store.matchSubscription(3).subscribe();
      await answer('matches/full/3', match(3, { markets: [change(31, { matchId: 3 })] }));
      live.updateMarket.next({ incoming: change(22, { matchId: 2, isVisible: false }) });
      expect(notices.at(-1)).toBe('update market 22 visibility');
      // The page of match 3 replaces the markets of match 1, while market 22 stays because it is
      // still followed.
      expect(store.markets.value).toMatchObject([{ id: 31 }, { id: 22 }]);
    });

    it('never treats an answer as newer than the live updates that overtook it', async () => {
      const priced = (decimal: number) => market(11, [selection(111, decimal)]);
      const page = match(1, { primaryMarkets: [priced(2)], markets: [priced(2)] });
      store.matchSubscription(1).subscribe();
      await answer('matches/full/1', page);
      store.subscribeChannel('markets', 1);
      let announced: Match | undefined;
      store.getMatchSubject(1).subscribe((state) => (announced = state));
      live.updateMarket.next({ incoming: priced(3) });
      // This response belongs to the read that started with the subscription to the channel,
      // before odds of 3 arrived. The match counts as of that request and the market as of the
      // later message, hence the smaller freshness of the match.
      await answer('matches/full/1', page);
      const [held] = store.markets.value;
      expect(held?.selections[0]?.rate.decimal).toBe(3);
      expect(matchFreshness(announced!)).toBeLessThan(marketFreshness(held!));
    });

    it('sorts the markets into tabs', () => {
      const inGroup = (id: number, group: number, order: number, more: Partial<Market> = {}) =>
        market(id, [], { marketGroup: { id: group, name: `${group}` }, order, ...more });
      const tabs = (...markets: Market[]) =>
        store
          .sortMarketsByGroup(markets, match(1))
          .map(({ group, markets }) => [group.id, markets.map(({ id }) => id)]);
      // Tab 9 comes first with order 1. Tabs 7 and 2 both have 3 as their lowest order, and 2
      // precedes 7 although 7 is met first. Within tab 2, the markets keep their input order
      // despite orders of 4 and 3. Left out are the invisible market 5, market 6 of another match,
      // market 7, which is given no group here, and markets 8 and 9 with order 0.
      expect(
        tabs(
          inGroup(1, 7, 3),
          inGroup(2, 2, 4),
          inGroup(3, 2, 3),
          inGroup(4, 9, 1),
          inGroup(5, 4, 1, { isVisible: false }),
          inGroup(6, 4, 1, { matchId: 3 }),
          market(7, []),
          // Markets with order 0 are not listed.
          inGroup(8, 3, 0),
          inGroup(9, 7, 0),
        ),
      ).toEqual([[9, [4]], [2, [2, 3]], [7, [1]]]); // prettier-ignore
      const only = inGroup(1, 7, 3);
      // With a single tab, sorting marks the group of the passed market itself as expanded, so the
      // result can be read from the input.
      tabs(only);
      expect(only.marketGroup?.expanded).toBe(true);
    });
  });

  // An empty object with status 200 means that the match doesn't exist, just like a 404. A body of
  // null or a list is no statement about the match, so it counts as unreachable, like a server
  // error.
  it.each([
    ['found', { status: 200, statusText: 'OK' }, match(1)],
    ['unknown', { status: 200, statusText: 'OK' }, {}],
    ['unknown', { status: 404, statusText: 'Not found' }, {}],
    ['unreachable', { status: 503, statusText: 'Busy' }, {}],
    ['unreachable', { status: 0, statusText: 'Lost' }, {}],
    ['unreachable', { status: 200, statusText: 'OK' }, null],
    ['unreachable', { status: 200, statusText: 'OK' }, []],
  ])('findMatch says "%s" for %o with %o', async (state, status, body) => {
    const found = store.findMatch(1);
    const read = backend.expectOne(`${OFFER}matches/full/1`);
    // Status 0 means that no response arrived at all, so it is played as a network error instead
    // of a response.
    if (status.status) read.flush(body, status);
    else read.error(new ProgressEvent('error'));
    expect((await found).state).toBe(state);
  });

  describe('after a lost connection', () => {
    // Derives the ids from the match, so records don't collide: match 2 gets market 20 with
    // selection 200.
    const priced = (id: number, decimal: number) =>
      match(id, { primaryMarkets: [market(id * 10, [selection(id * 100, decimal)], { matchId: id })] });

    it('reloads followed lists, retries after a failure, and announces what differs', async () => {
      await open(priced(1, 2), priced(2, 2), priced(3, 2));
      const shown: number[][] = [];
      store.listOf('matches_1').subscribe((matches) => shown.push(matches.map(({ id }) => id)));
      const [first] = listed();
      live.reopened$.next();
      backend.expectOne(LIST).error(new ProgressEvent('error'));
      vi.advanceTimersByTime(2000);
      // Covers each outcome at once: match 1 changed, 2 is the same, 3 is gone and 4 is new. Only
      // 4 and 1 are announced, and the failed read before it emitted no list.
      await answer('matches/?is_live=true', [priced(1, 3), priced(2, 2), priced(4, 2)]);
      expect(notices).toEqual(['add 4', 'update 1']);
      expect(shown).toEqual([[1, 2, 3], [1, 2, 4]]); // prettier-ignore
      expect(listed()[0]).toBe(first);
      // `first` was taken before the connection was lost. It has the new odds because the reload
      // updates the record in place.
      expect(first?.primaryMarkets[0]?.selections[0]?.rate).toMatchObject({ decimal: 3, isIncreased: true });
    });

    it('keeps retrying while somebody follows a list, and keeps its matches unconfirmed', async () => {
      const stale = TestBed.inject(StaleMatches);
      // Answers whatever is pending with an error once per second and returns how many reads there
      // were.
      const failedReads = (seconds: number) => {
        let count = 0;
        for (let second = 0; second < seconds; second++) {
          for (const read of readsOf('matches/?is_live=true')) {
            read.flush('', { status: 502, statusText: 'Bad gateway' });
            count++;
          }
          vi.advanceTimersByTime(1000);
        }
        return count;
      };
      await open(priced(1, 1.14));
      live.reopened$.next();
      // Five reads in 60 s show that the pauses grow: a retry every 2 s would give about 30.
      expect(failedReads(60)).toBe(5);
      expect([...stale.ids.value]).toEqual([1]);
      vi.advanceTimersByTime(2000);
      await answer('matches/?is_live=true', [priced(1, 41)]);
      expect(listed()[0]?.primaryMarkets[0]?.selections[0]?.rate.decimal).toBe(41);
      expect(stale.ids.value.size).toBe(0);

      live.reopened$.next();
      store.wsService.unsubscribe('matches', 1);
      // The read sent on reconnecting fails once and is not repeated, because nobody follows the
      // list any more. The marks must go too, since no answer will come to lift them.
      expect(failedReads(120)).toBe(1);
      expect(stale.ids.value.size).toBe(0);
    });

    it('reads matches outside lists one by one', async () => {
      const page = (decimal: number) => match(1, { markets: [market(11, [selection(111, decimal)]), market(12, [])] });
      store.matchSubscription(1).subscribe();
      await answer('matches/full/1', page(2));
      store.subscribeChannel('markets', 1);
      await answer('matches/full/1', page(2));
      notices.length = 0;
      const card = vi.fn();
      // A reader of the match state is enough for match 2 to be reloaded, although no list or page
      // contains it.
      store.getMatchSubject(2).subscribe(card);
      // If only the live connection fails, the matches are still reloaded by HTTP requests.
      live.isLost$.next(true);
      // A lost connection counts as a problem at once, without the 5 s that a missing answer is
      // given.
      expect(TestBed.inject(StaleMatches).isProblem()).toBe(true);
      await answer('matches/full/1', page(3));
      await answer('matches/full/2', match(2));
      expect(notices).toEqual(['update 1', 'update market 11', 'update 2']);
      expect(card).toHaveBeenCalledOnce();
    });

    it('hides matches and markets that the sportsbook no longer has, but no market that opened meanwhile', async () => {
      const page = () => match(1, { markets: [market(11, []), market(12, [])] });
      store.matchSubscription(1).subscribe();
      await answer('matches/full/1', page());
      store.subscribeChannel('markets', 1);
      // Opens after the second read was requested, so its absence from the answer proves nothing
      // and it stays visible. Market 12 was held before that request and is hidden.
      live.addMarket.next({ incoming: market(13, []) });
      await answer('matches/full/1', { ...page(), markets: [market(11, [])] });
      expect(store.markets.value.map(({ isVisible }) => isVisible)).toEqual([true, false, true]);

      const shown: boolean[] = [];
      store.matchUpdater.subscribe(({ match: changed }) => shown.push(changed.isVisible));
      live.reopened$.next();
      // A 404 is a definite answer, so the match is announced as invisible instead of being
      // retried.
      backend.expectOne(`${OFFER}matches/full/1`).flush('', { status: 404, statusText: 'Not found' });
      expect(shown).toEqual([false]);
    });

    it('marks all odds as unconfirmed when the app returns to the foreground, and drops lists that were left', async () => {
      const stale = TestBed.inject(StaleMatches);
      const { activityChangeSubject$ } = TestBed.inject(VisibilityService);
      await open(priced(1, 2));
      // No channel is followed for this list, so it is the one to be dropped on return, while
      // `matches_1` stays and has its match marked.
      store.topMatchesSubscription(10, false, 'matches_top').subscribe();
      await answer('matches/top/pre/?limit=10', [priced(2, 2)]);
      activityChangeSubject$.next(false);
      expect(stale.ids.value.size).toBe(0);
      activityChangeSubject$.next(true);
      expect([...stale.ids.value]).toEqual([1]);
      expect(store.matches.has('matches_top')).toBe(false);
      live.reopened$.next();
      await answer('matches/?is_live=true', [priced(1, 3)]);
      expect(stale.ids.value.size).toBe(0);
    });

    it('keeps a match with a bet on the betslip unconfirmed until it has been read', async () => {
      const stale = TestBed.inject(StaleMatches);
      store.subscribeChannel('markets', 1, { marketId: 11 });
      live.reopened$.next();
      // Time alone must not lift the mark while a bet needs the match; only the answer does.
      vi.advanceTimersByTime(2000);
      expect([...stale.ids.value]).toEqual([1]);
      await answer('matches/full/1', match(1));
      expect(stale.ids.value.size).toBe(0);
    });

    it('does not wait for an answer about a match whose page was left', async () => {
      await open(priced(1, 2), priced(2, 2));
      store.matchSubscription(1).subscribe();
      await answer('matches/full/1', priced(1, 2));
      store.subscribeChannel('markets', 1);
      await answer('matches/full/1', priced(1, 2));
      // Nobody needs match 1 after this, and the reloaded list no longer contains it. No read for
      // it will come, so a mark that waited for one would stay forever.
      store.unsubscribeChannel('markets', 1);
      live.reopened$.next();
      await answer('matches/?is_live=true', [priced(2, 2)]);
      expect(TestBed.inject(StaleMatches).ids.value.size).toBe(0);
    });
  });

  it('drops ended matches, except those with an open page or a bet, and adds one that comes back', async () => {
    const dropped: number[] = [];
    store.dropped.subscribe((ids) => dropped.push(...ids));
    await open(...[1, 2, 3, 4, 5, 6].map((id) => match(id)));
    store.subscribeChannel('markets', 2, { marketId: 21 });
    store.subscribeChannel('markets', 3);
    await answer('matches/full/3', match(3));
    for (const id of [1, 2, 3, 4]) update(match(id, { isVisible: false }));
    // Match 5 is invisible but no longer live and marked as `isPre`, so it doesn't count as ended
    // and stays in the list.
    update(match(5, { isVisible: false, isLive: false, isPre: true }));
    vi.advanceTimersByTime(50_000);
    // Match 4 becomes visible again after 50 s, which cancels its removal. After 80 s, only match
    // 1 is dropped: 2 has a bet, 3 has an open page and 6 was never hidden.
    update(match(4));
    vi.advanceTimersByTime(30_000);
    expect([dropped, listed().map(({ id }) => id)]).toEqual([[1], [2, 3, 4, 5, 6]]);

    store.unsubscribeChannel('markets', 2, { marketId: 21 });
    live.addMatch.next({ list: 'matches_1', incoming: match(1) });
    await answer('matches/1', match(1));
    // Match 2 lost its bet, so it is dropped now. Match 1 was read anew and stands at the end of
    // the list.
    vi.advanceTimersByTime(80_000);
    expect(notices.at(-1)).toBe('add 1');
    expect(listed().map(({ id }) => id)).toEqual([3, 4, 5, 6, 1]);
  });

  it('drops a list when only one of its leagues is still followed, as by a bet', async () => {
    store.subscribeChannel('matches', 500);
    store.topMatchesSubscription(10, false, 'matches_500,matches_600').subscribe();
    await answer('matches/top/pre/?limit=10', [match(1)]);
    vi.advanceTimersByTime(10_000);
    // The list of two leagues needs both channels and goes, while the entry for the single
    // followed channel stays.
    expect([...store.matches.keys()]).toEqual(['matches_500']);
  });

  it('drops lists and match states some seconds after their last reader has left', async () => {
    await open(match(1));
    const reader = store.getMatchSubject(1).subscribe();
    update(match(1, { rank: 1 }));
    reader.unsubscribe();
    store.wsService.unsubscribe('matches', 1);
    vi.advanceTimersByTime(4999);
    const replayed = vi.fn();
    // Subscribes and leaves at once, just before the limit, to show that the last state is still
    // replayed. After another 10 s, a new reader gets nothing, so the count stays at one.
    store.getMatchSubject(1).subscribe(replayed).unsubscribe();
    expect(replayed).toHaveBeenCalledOnce();
    vi.advanceTimersByTime(10_000);
    store.getMatchSubject(1).subscribe(replayed);
    expect(replayed).toHaveBeenCalledOnce();
    expect(store.matches.size).toBe(0);
  });
});
