import { TestBed } from '@angular/core/testing';
import { environment } from '../../../../environments/environment';
import { PlayerSession } from '../../../../session/player-session';
import { BetslipFixture, coupon } from '../betslip.fixture';
import { TypeSingleService } from '../types/type-single.service';
import { PlaceBetService } from './place-bet.service';
import { SeenResults } from './seen-results.service';
import { BetPlacements } from './bet-placements.service';

describe('sending', () => {
  let slip: BetslipFixture;
  let placing: PlaceBetService;
  beforeEach(async () => {
    vi.useFakeTimers();
    localStorage.clear();
    slip = await new BetslipFixture().start();
    placing = TestBed.inject(PlaceBetService);
  });
  afterEach(() => vi.useRealTimers());

  const posted = () => slip.posted();
  const single = () => slip.single();
  const placingResult = () => TestBed.inject(BetPlacements).result();

  it.each([null, [], {}, { id: 1 }, { id: 1, bets: [] }])("doesn't accept %j as a placed coupon", async (answer) => {
    await single();
    placing.placeBet();
    posted()[0]?.flush(answer);
    await vi.advanceTimersByTimeAsync(45_000);
    expect(placingResult()).toEqual({ state: 'unknown' });
  });

  describe('never places the same bet twice', () => {
    it('when an answer is lost: the request is repeated with the same key until it is answered', async () => {
      await single();
      placing.placeBet();
      const [first] = posted();
      first?.error(new ProgressEvent('error'));
      expect(placing.showProcessingModal()).toBe(true);
      await vi.advanceTimersByTimeAsync(1_000);
      const [second] = posted();
      const keyOf = (request: typeof first) => request?.request.headers.get('Idempotency-Key');
      expect(keyOf(second)).toMatch(/^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
      expect(keyOf(second)).toBe(keyOf(first));
      second?.flush(coupon);
      expect(placingResult()?.state).toBe('placed');
      expect(slip.intervalBalanceRequest).toHaveBeenCalledOnce();
      TestBed.inject(SeenResults).closeResult();
      slip.tap(2);
      TestBed.inject(TypeSingleService).enterTotalStake(10);
      placing.placeBet();
      expect(keyOf(posted()[0])).not.toBe(keyOf(first));
    });

    it('without idempotency keys: the request is sent only once', async () => {
      environment.idempotencyKeys = false;
      await single();
      placing.placeBet();
      const [request] = posted();
      expect(request?.request.headers.has('Idempotency-Key')).toBe(false);
      request?.flush(null, { status: 502, statusText: '' });
      await vi.advanceTimersByTimeAsync(45_000);
      expect(posted()).toEqual([]);
      expect(placingResult()).toEqual({ state: 'unknown' });
      expect(slip.intervalBalanceRequest).toHaveBeenCalledOnce();
      environment.idempotencyKeys = true;
    });

    const booked = {
      ...coupon,
      status: {},
      payout: {},
      totalStake: { gross: 10 },
      bets: [{ betItems: [{ selection: { id: 1 } }] }],
    };
    it.each([
      { name: 'the first request was booked', list: [booked], state: 'unknown' },
      {
        name: 'a coupon with another stake was booked',
        list: [{ ...booked, totalStake: { gross: 11 } }],
        state: 'rejected',
      },
      { name: "the list of coupons can't be read", list: null, state: 'unknown' },
    ])(
      'without idempotency keys, when a refusal may answer a request that the browser has repeated: $name',
      async ({ list, state }) => {
        environment.idempotencyKeys = false;
        onTestFinished(() => void (environment.idempotencyKeys = true));
        await single();
        placing.placeBet();
        posted()[0]?.flush({ code: 1, title: 'Brak środków' }, { status: 400, statusText: '' });
        slip.request('/betslip/').flush(list);
        expect(placingResult()?.state).toBe(state);
      },
    );

    it("in the name of the next player, who doesn't see the result either", async () => {
      const session = TestBed.inject(PlayerSession);
      await single();
      placing.placeBet();
      const [request] = posted();
      session.change('premia');
      request?.error(new ProgressEvent('error'));
      await vi.advanceTimersByTimeAsync(45_000);
      expect(posted()).toEqual([]);
      expect(placing.isAnswerAwaited()).toBe(false);
      session.change('gracz');
      expect(placingResult()).toEqual({ state: 'unknown' });
    });
  });
});
