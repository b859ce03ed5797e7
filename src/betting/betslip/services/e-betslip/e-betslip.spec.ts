/*
 * Tests how a betslip becomes an e-coupon and how an e-coupon becomes a betslip again. Storing
 * goes from the bet and system services through the local storage into a short text, which is
 * posted with a time to live. Loading goes the other way: the payload is fetched by its code, its
 * selections are looked up in the offer, the validation answers, and differences are emitted on
 * `dataReadySubject`. HTTP answers are flushed by hand, so the order of calls inside a test
 * matters.
 */
import { TestBed } from '@angular/core/testing';
import { SnackbarService } from '../../../../core/messages/snackbar.service';
import { Type } from '../../../../records/betslip.enums';
import { BetslipFixture } from '../betslip.fixture';
import { BetsService } from '../bets/bets.service';
import { TypeCombiService } from '../types/type-combi.service';
import { TypeSystemService } from '../types/type-system.service';
import { TypeService } from '../types/type.service';
import { AnonymousBetService } from './anonymous-bet.service';
import type { BetslipDifferences } from './differences';
import { EBetslipService } from './e-betslip.service';
import { readPayload, writePayload } from './payload';

describe('e-coupons', () => {
  let slip: BetslipFixture;
  beforeEach(async () => {
    // Timers are faked before the fixture starts, so that timers created during its start can be
    // advanced too. The storage is cleared because `prepare` reads the stored betslip.
    vi.useFakeTimers();
    localStorage.clear();
    slip = await new BetslipFixture().start();
  });
  afterEach(() => vi.useRealTimers());

  // The odds stay text when read, so they are written back unchanged. Systems are rebuilt in
  // ascending size up to the number of bets, so only pairs in that order survive the round trip.
  it.each([
    '?betslip=combi,10+123,1.5+456,2.1',
    '?betslip=single+123,5,1.5',
    '?betslip=system,2,1.5,3,0.5+B123,1.5+456,2+789,3',
    '?betslip=system+123,1.5+456,2',
  ])('such as %s are read, and written again without a change', (payload) =>
    expect(writePayload(readPayload(payload))).toBe(payload),
  );

  it('are stored as the betslip is now, until its last event starts', async () => {
    await slip.holds(Type.Combi, [1.5, 2.1]);
    TestBed.inject(TypeCombiService).enterTotalStake(10);
    const service = TestBed.inject(EBetslipService);
    const sent = service.postBetslipCacheWithModal();
    // The first call has already set `showProcessingModal` before it waits, so this one returns at
    // once without preparing or sending anything.
    await service.postBetslipCacheWithModal();
    const request = slip.request('/cache/');
    // The time to live is in seconds. A precision of -1 allows it to differ from 3600 by less than
    // 5.
    expect(request.request.body).toEqual({ ttl: expect.closeTo(3600, -1), payload: '?betslip=combi,10+1,1.5+2,2.1' });
    request.flush({ id: 'ABCD1234' });
    await sent;
    expect([service.showProcessingModal(), service.result()]).toEqual([false, { state: 'stored', id: 'ABCD1234' }]);
  });

  // The total of 12 is kept while the shares change. Three bets give 3 pairs at 4 each, and the
  // fourth bet makes it 6 pairs at 2 each, written as `2,2` after `system`.
  it('contain the current shares of a typed total after another bet was added', async () => {
    await slip.holds(Type.System, [2, 2, 2]);
    const system = TestBed.inject(TypeSystemService);
    system.selectSystem(1, true);
    system.enterTotalStake(12);
    slip.tap(4);
    expect(TestBed.inject(EBetslipService).prepare()?.payload).toBe('?betslip=system,2,2+1,2+2,2+3,2+4,2');
  });

  // `prepare` returns undefined, so the observable fails before a request is made. That isn't a
  // refusal by the sportsbook, hence the empty error.
  it('are not sent for an empty betslip', async () => {
    const service = TestBed.inject(EBetslipService);
    await service.postBetslipCacheWithModal();
    slip.backend.expectNone(({ method }) => method === 'POST');
    expect(service.result()).toEqual({ state: 'rejected', error: {} });
  });

  describe('when loaded', () => {
    let reports: BetslipDifferences[];
    const load = async (payload: string, validation = {}) => {
      reports = [];
      const service = TestBed.inject(AnonymousBetService);
      // Subscribed before loading starts, so that no report is missed.
      service.dataReadySubject.subscribe((report) => reports.push(report));
      void service.handleAnonymousBet('ABCD1234');
      slip.request('/cache/ABCD1234').flush({ payload });
      // `match` also accepts finding no request, unlike an expectation of exactly one.
      const places = slip.backend.match(({ url }) => url.includes('odds-selections'));
      // The answer lists the whole offer of the fixture. Ids that a test didn't offer, such as 13
      // or 77, are therefore missing from it and get dropped.
      const known = [...slip.offer.values()].map(({ market, match, selection }) => ({
        event_id: match.id,
        market_id: market.id,
        selections: [{ id: selection.id }],
      }));
      for (const place of places) place.flush(known);
      await slip.validated(validation);
    };

    it('replace the betslip and report what has changed', async () => {
      await slip.holds(Type.Single, [2]);
      slip.offer.clear();
      slip.offers(11, { odds: 1.95 });
      slip.offers(12, { odds: 3 });
      await load('?betslip=combi,10+11,1.8+12,3+13,4');
      expect(TestBed.inject(BetsService).getSelectionsIds()).toEqual([11, 12]);
      expect(TestBed.inject(TypeService).activeType()).toBe(Type.Combi);
      expect(TestBed.inject(TypeCombiService).totalStake()).toBe(10);
      // Selection 12 isn't listed, because the odds are compared as numbers and '3' equals 3.
      // Selection 13 isn't in the offer, so 3 bets become 2.
      expect(reports).toMatchObject([
        { rate: [{ name: 'm11', before: '1.8', after: 1.95, increased: true }], selectionsLength: { difference: -1 } },
      ]);
    });

    it('report what has changed even if the offer answers later', async () => {
      slip.offers(11, { odds: 1.95 });
      slip.isOnline = false;
      await load('?betslip=single+11,5,1.8');
      // Nothing may be reported yet: without the offer, the selection would look as if it had been
      // dropped.
      expect(reports).toEqual([]);
      slip.isOnline = true;
      slip.reopened$.next();
      await slip.validated();
      expect(reports).toMatchObject([{ rate: [{ before: '1.8', after: 1.95 }] }]);
    });

    // The loss is told only through the report, so no snackbar may appear as well.
    it('also report selections that only the validation finds missing', async () => {
      for (const id of [1, 2, 3]) slip.offers(id);
      const tell = vi.spyOn(TestBed.inject(SnackbarService), 'show');
      await load('?betslip=combi,10+1,2+2,2+3,2', { missedSelections: [3] });
      expect(reports).toEqual([{ selectionsLength: { before: 3, after: 2, difference: -1 } }]);
      expect(tell).not.toHaveBeenCalled();
    });

    it("don't report the player's later picks as changes if the e-coupon's validation has failed", async () => {
      slip.offers(1);
      await load(JSON.stringify({ bets: [{ selection: { id: 1 }, market: { id: 100, matchId: 10 } }] }), {
        conflicts: 'x',
      });
      // Comparing after these taps would count the player's own picks as changes to the e-coupon's
      // single bet.
      slip.tap(1);
      slip.tap(2);
      slip.tap(3);
      await slip.validated();
      expect(reports).toEqual([]);
    });

    it('restore the options of a system, and report nothing if nothing has changed', async () => {
      for (const id of [1, 2, 3]) slip.offers(id);
      await load('?betslip=system,2,1.5,3,0.5+B1,2+2,2+3,2');
      const system = TestBed.inject(TypeSystemService);
      // Selection 1 is a banker, so only 2 of the 3 pairs contain it and are played. The triple is
      // a single combination.
      expect(
        system.playedSystems().map((one) => [one.numberOfWinBets, one.combinations.length, one.stakePerBet]),
      ).toEqual([
        [2, 2, 1.5],
        [3, 1, 0.5],
      ]);
      expect(reports).toEqual([]);
    });

    it('turn a system with a live match into a combination without a stake, and report it', async () => {
      [1, 2, 3].forEach((id) => slip.offers(id, { isLive: id === 3 }));
      await load('?betslip=system,2,4+1,2+2,2+3,2');
      expect(reports).toEqual([{ activeType: { before: Type.System, after: Type.Combi } }]);
      expect(TestBed.inject(TypeService).activeType()).toBe(Type.Combi);
      // The stake of 4 applied to each pair of the system, so it isn't carried over to the
      // combination.
      expect(TestBed.inject(TypeCombiService).totalStake()).toBe(0);
    });

    it('drop bets above the maximum number, and hidden entries that would change the stake', async () => {
      const bets = Array.from({ length: 30 }, (_, index) => {
        const { selection, market } = slip.offers(index + 1);
        return { selection, market: { id: market.id, matchId: market.matchId } };
      });
      const localChange = { lastChanged: 'possWinning', lastValue: { possWinning: '100000.00' } };
      await load(JSON.stringify({ activeType: Type.Combi, bets, 'type-combi': { totalStake: 5 }, localChange }));
      // Stakes are calculated after a delay of 500 ms. Waiting that long gives a recalculation
      // from `localChange` the chance to show up.
      await vi.advanceTimersByTimeAsync(500);
      expect(TestBed.inject(BetsService).getNumberOfBets()).toBe(15);
      expect(TestBed.inject(TypeCombiService).totalStake()).toBe(5);
    });

    // The second case has a type other than single, yet no type change is reported, because types
    // are compared only if bets remain. In the third, `before` still counts the dropped selection
    // 77.
    it.each([
      { payload: '{"bets":[]}', report: { noBets: true } },
      { payload: '{"bets":[],"activeType":1}', report: { noBets: true } },
      {
        payload: '?betslip=single+77,5,2',
        report: { noBets: true, selectionsLength: { before: 1, after: 0, difference: -1 } },
      },
    ])('report that nothing is left of $payload', async ({ payload, report }) => {
      await load(payload);
      expect(reports).toEqual([report]);
    });

    it('leave the betslip alone when the code is unknown', async () => {
      await slip.holds(Type.Single, [2]);
      const result = TestBed.inject(AnonymousBetService).handleAnonymousBet('XXXXXXXX');
      slip.request('/cache/XXXXXXXX').flush({}, { status: 404, statusText: '' });
      // The promise is awaited after the 404 was flushed, and the bets are counted only after
      // that.
      expect([await result, TestBed.inject(BetsService).getNumberOfBets()]).toEqual(['unknown', 1]);
    });
  });
});
