import { TestBed } from '@angular/core/testing';
import { Subject, Subscription, defer, of } from 'rxjs';
import { MatchList } from '../../../offer/store/match-list';
import { MatchesListService } from '../../../offer/store/matches-list.service';
import { MatchesService } from '../../../offer/store/matches.service';
import { match } from '../../../offer/store/offer.fixture';
import type { MatchUpdateEvent } from '../../../records/offer-updates.model';
import { type FollowedOffer, type OfferQuery, followOffer } from './follow-offer';

const MINUTE = 60_000;
const coming = (id: number, minutes = 60) =>
  match(id, { isLive: false, isPre: true, date: new Date(Date.now() + minutes * MINUTE).toISOString() });

function setUp(query: OfferQuery, ...first: ReturnType<typeof coming>[]) {
  const list = new MatchList('matches_5');
  const sportsbook = { matches: first, reads: 0 };
  const matchUpdater = new Subject<MatchUpdateEvent>();
  const read = defer(() => {
    sportsbook.reads++;
    list.next(sportsbook.matches);
    return of(sportsbook.matches);
  });
  TestBed.overrideProvider(MatchesListService, {
    useFactory: () => ({ followLive: () => new Subscription(), getDefaultDataMatches: () => read }),
  });
  TestBed.overrideProvider(MatchesService, {
    useFactory: () => ({ matchUpdater, listOf: () => list, wsService: { opened$: new Subject() } }),
  });
  const offer: FollowedOffer = TestBed.runInInjectionContext(() => followOffer(() => query));
  TestBed.tick();
  const wait = (ms: number) => {
    vi.advanceTimersByTime(ms);
    return offer.matches().map(({ id }) => id);
  };
  return { sportsbook, matchUpdater, list, wait };
}

describe("a list of top matches on a shop's screen", () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  it("is filled up as soon as there are enough matches, and then isn't read again", () => {
    const { sportsbook, wait } = setUp({ live: false, top: true, limit: 2 }, coming(1));
    expect(wait(0)).toEqual([1]);
    sportsbook.matches = [coming(1), coming(2)];
    expect(wait(5000)).toEqual([1, 2]);
    wait(MINUTE);
    expect(sportsbook.reads).toBe(2);
  });

  it("is read at growing intervals while there aren't enough matches", () => {
    const { sportsbook, wait } = setUp({ live: false, top: true, limit: 2 }, coming(1, 600));
    wait(60 * MINUTE);
    expect(sportsbook.reads).toBeLessThan(100);
  });

  it('replaces a match that has begun, with or without a live update', () => {
    const { list, matchUpdater, sportsbook, wait } = setUp(
      { live: false, top: true, limit: 2 },
      coming(1),
      coming(2, 1),
    );
    expect(wait(0)).toEqual([1, 2]);
    const begun = Object.assign(list.find(1)!, { isLive: true, isPre: false });
    sportsbook.matches = [coming(2, 1), coming(3)];
    matchUpdater.next({ action: 'update', match: begun });
    expect(wait(0)).toEqual([2, 3]);

    sportsbook.matches = [coming(3), coming(4)];
    expect(wait(MINUTE + 5000)).toEqual([3, 4]);
  });
});
