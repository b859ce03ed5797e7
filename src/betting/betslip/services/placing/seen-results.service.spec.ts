import { TestBed } from '@angular/core/testing';
import { PlayerSession } from '../../../../session/player-session';
import { BetslipFixture, coupon } from '../betslip.fixture';
import { BetsService } from '../bets/bets.service';
import { TypeSingleService } from '../types/type-single.service';
import { PlaceBetService } from './place-bet.service';
import { SeenResults } from './seen-results.service';
import { BetPlacements } from './bet-placements.service';

describe('the betslip never places the same bet twice', () => {
  let slip: BetslipFixture;
  let placing: PlaceBetService;
  let results: SeenResults;
  beforeEach(async () => {
    vi.useFakeTimers();
    localStorage.clear();
    slip = await new BetslipFixture().start();
    placing = TestBed.inject(PlaceBetService);
    results = TestBed.inject(SeenResults);
  });
  afterEach(() => vi.useRealTimers());

  const posted = () => slip.posted();
  const single = () => slip.single();
  const placingResult = () => TestBed.inject(BetPlacements).result();
  const restart = async () => {
    await slip.settle();
    await vi.advanceTimersByTimeAsync(1);
    TestBed.resetTestingModule();
    slip = new BetslipFixture();
    slip.offers(1);
    await slip.start();
    placing = TestBed.inject(PlaceBetService);
    results = TestBed.inject(SeenResults);
  };

  it('after a placed coupon: closing its result empties the betslip', async () => {
    await single();
    placing.placeBet();
    posted()[0]?.flush(coupon);
    expect(placing.showProcessingModal()).toBe(false);
    expect(placingResult()).toEqual({ state: 'placed', coupon: { ...coupon, source: 'betslip' } });
    results.closeResult();
    expect(TestBed.inject(BetsService).bets()).toEqual([]);
    expect(TestBed.inject(TypeSingleService).totalStake()).toBe(0);
    await slip.settle();
    expect(localStorage.getItem('betslip')).toBe('{}');
  });

  it('and keeps what was picked while the bet was being placed', async () => {
    await single();
    placing.placeBet();
    slip.tap(2);
    await vi.advanceTimersByTimeAsync(500);
    posted()[0]?.flush(coupon);
    results.closeResult();
    await vi.advanceTimersByTimeAsync(500);
    expect(TestBed.inject(BetsService).bets()).toMatchObject([{ selection: { id: 2 }, stake: 0 }]);
    expect(localStorage.getItem('betslip')).toContain('"id":2');
  });

  it.each([
    { name: 'before the answer', answer: undefined, result: { state: 'unknown' } },
    {
      name: 'before the result is seen',
      answer: coupon,
      result: { state: 'placed', coupon: { id: 1, source: 'betslip' } },
    },
  ])(
    'when the app is closed $name: the next start shows what is known, and sends nothing',
    async ({ answer, result }) => {
      await single();
      placing.placeBet();
      if (answer) posted()[0]?.flush(answer);
      await restart();
      expect(placingResult()).toMatchObject(result);
      expect(posted()).toEqual([]);
      slip.tap(2);
      results.closeResult();
      expect(TestBed.inject(BetsService).getSelectionsIds()).toEqual(answer ? [2] : [1, 2]);
      await restart();
      expect(placingResult()).toBeUndefined();
    },
  );

  it('when its result was read but never closed: the next login keeps a stake that was typed since', async () => {
    await single();
    placing.placeBet();
    posted()[0]?.flush(coupon);
    const placements = TestBed.inject(BetPlacements);
    placements.markRead(placements.current()!);
    expect(placingResult()?.state).toBe('placed');
    const session = TestBed.inject(PlayerSession);
    session.change();
    await slip.settle();
    slip.tap(1);
    slip.tap(2);
    TestBed.inject(TypeSingleService).enterTotalStake(20);
    session.change('gracz');
    await slip.settle();
    expect([placingResult(), TestBed.inject(TypeSingleService).totalStake()]).toEqual([undefined, 20]);
  });
});
