import { TestBed } from '@angular/core/testing';
import { ErrorsService } from '../../errors/errors.service';
import { BonusService } from '../../../bonus/bonus.service';
import { SnackbarService } from '../../../../core/messages/snackbar.service';
import { MerchantService } from '../../../../native/merchant.service';
import { terminalHost } from '../../../../native/terminal-host';
import { PlayerSession } from '../../../../session/player-session';
import { DisplayLink } from '../../../../session/ports';
import { BetsReason, Type, eError } from '../../../../records/betslip.enums';
import type { Match } from '../../../../records/match.model';
import { BetslipFixture, coupon } from '../betslip.fixture';
import type { BetUpdate, BetslipBet } from '../bets/betslip-bet';
import { BetsService } from '../bets/bets.service';
import { EBetslipService } from '../e-betslip/e-betslip.service';
import { TypeCombiService } from '../types/type-combi.service';
import { TypeSingleService } from '../types/type-single.service';
import { TypeSystemService } from '../types/type-system.service';
import { TypeService } from '../types/type.service';
import { UserService } from '../user.service';
import { PlaceBetService } from './place-bet.service';
import type { PlaceBetRequest } from './place-bet-request';
import { SeenResults } from './seen-results.service';
import { BetPlacements } from './bet-placements.service';

const bonusClient = {
  odds_betslip_behavior: 'accept_higher' as const,
  balance: {
    bonus_code: 'B',
    bonus_win_multiplier: 2,
    bonus_money: 20,
    real_money: 5,
    currency_code: 'PLN',
    bonus_expire: '2099-01-01T00:00:00Z',
  },
};

describe('placing', () => {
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
  const bodyOf = () => posted()[0]?.request.body as PlaceBetRequest;
  const entries = ({ bets }: PlaceBetRequest) =>
    bets.map(({ type, total_stake, bet_items }) => [type, total_stake, bet_items.map(({ id, stake }) => [id, stake])]);

  it('sends one entry for each single bet', async () => {
    await slip.holds(Type.Single, [2, 3]);
    TestBed.inject(TypeSingleService).enterStakePerBet(5);
    placing.placeBet();
    const body = bodyOf();
    expect(body).toMatchObject({ bet_mode: 'real', currency: 'PLN', rate_type: 'decimal', type: 'single', tax: 0.12 });
    expect(entries(body)).toEqual([
      ['single', 5, [[1, 5]]],
      ['single', 5, [[2, 5]]],
    ]);
  });

  it('sends one entry for each combination of a system, with its stake to the cent', async () => {
    await slip.holds(Type.System, [2, 2, 2]);
    const system = TestBed.inject(TypeSystemService);
    system.enterSystemStake('3.10', 1);
    system.enterSystemStake(5, 2);
    placing.placeBet();
    const nothing = [1, 2, 3].map((id) => [id, 0]);
    expect(entries(bodyOf())).toEqual([
      ['combi', 3.1, [nothing[0], nothing[1]]],
      ['combi', 3.1, [nothing[0], nothing[2]]],
      ['combi', 3.1, [nothing[1], nothing[2]]],
      ['combi', 5, nothing],
    ]);
    expect(placing.getCouponData(Type.System).systemData).toEqual({
      types: [
        { label: '2/3', numberOfBets: 3, stakePerBet: 3.1 },
        { label: '3/3', numberOfBets: 1, stakePerBet: 5 },
      ],
      numberOfBets: 4,
    });
  });

  it("isn't possible for a system with a suspended bet", async () => {
    await slip.holds(Type.System, [2, 2, 2]);
    TestBed.inject(TypeSystemService).enterSystemStake(5, 2);
    expect(placing.canBePlaced()).toBe(true);
    TestBed.inject(BetsService).updateBet(3, { selection: { isSuspended: true } });
    expect(placing.canBePlaced()).toBe(false);
  });

  const startWithBonus = async () => {
    localStorage.setItem('bonus', '{"isActive":"true"}');
    TestBed.resetTestingModule();
    slip = new BetslipFixture();
    slip.client = bonusClient;
    await slip.start();
    placing = TestBed.inject(PlaceBetService);
    slip.isLoggedIn.next(true);
  };

  it("doesn't offer a bonus again if a bet whose answer was lost may have used it", async () => {
    await startWithBonus();
    await slip.holds(Type.Combi, [2, 3]);
    placing.placeBet();
    slip.client = { ...bonusClient, balance: { ...bonusClient.balance, bonus_code: '' } };
    await vi.advanceTimersByTimeAsync(45_000);
    expect(placingResult()).toEqual({ state: 'unknown' });
    expect(TestBed.inject(BonusService).bonus()).toBeNull();
  });

  it('keeps a stake that was typed after the connection was lost, even if the bonus turns out to be unused', async () => {
    await startWithBonus();
    await slip.holds(Type.Combi, [2, 3]);
    placing.placeBet();
    slip.isOnline = false;
    await vi.advanceTimersByTimeAsync(45_000);
    const combi = TestBed.inject(TypeCombiService);
    combi.enterTotalStake(50);
    slip.isOnline = true;
    await TestBed.inject(UserService).refresh();
    await slip.settle();
    expect([TestBed.inject(BonusService).bonus()?.bonusMoney, combi.totalStake()]).toEqual([20, 50]);
  });

  it('stakes no real money once a bonus has ended, whatever was typed before it', async () => {
    slip.client = bonusClient;
    slip.isLoggedIn.next(true);
    await slip.holds(Type.Combi, [2, 3]);
    const combi = TestBed.inject(TypeCombiService);
    combi.enterTotalStake(50);
    combi.enterPossWinning(1000);
    const bonus = TestBed.inject(BonusService);
    bonus.toggle();
    await slip.settle();
    expect(combi.totalStake()).toBe(20);
    bonus.disableBonus();
    TestBed.inject(BetsService).announce(BetsReason.Update);
    await vi.advanceTimersByTimeAsync(500);
    for (const type of [Type.Single, Type.Combi]) TestBed.inject(TypeService).onChangeActiveType(type);
    expect(combi.totalStake()).toBe(0);
  });

  it('stakes no real money once a bonus has ended, even if wanted winnings were typed for singles meanwhile', async () => {
    await startWithBonus();
    await slip.holds(Type.Single, [2, 3]);
    TestBed.inject(TypeSingleService).enterPossWinning(1000);
    TestBed.inject(TypeService).onChangeActiveType(Type.Combi);
    await vi.advanceTimersByTimeAsync(500);
    TestBed.inject(BonusService).disableBonus();
    TestBed.inject(BetsService).announce(BetsReason.Update);
    await vi.advanceTimersByTimeAsync(500);
    expect(TestBed.inject(TypeCombiService).totalStake()).toBe(0);
  });

  it('plays the bonus money once, in a combination only', async () => {
    await startWithBonus();
    await slip.holds(Type.Single, [2, 3]);
    TestBed.inject(TypeSingleService).enterStakePerBet(5);
    expect(placing.canBePlaced()).toBe(false);
    expect(TestBed.inject(ErrorsService).getError(eError.BonusRestrict).visible).toBe(true);

    TestBed.inject(TypeService).onChangeActiveType(Type.Combi);
    await slip.validated();
    const combi = TestBed.inject(TypeCombiService);
    combi.enterTotalStake(50);
    expect([combi.totalStake(), combi.possWinning()]).toEqual([20, 211.2]);
    // The e-coupon contains no bonus money, because the customer pays for it in cash.
    expect(TestBed.inject(EBetslipService).prepare()?.payload).toBe('?betslip=combi+1,2+2,3');
    TestBed.inject(TypeService).onChangeActiveType(Type.System);
    expect(TestBed.inject(TypeSystemService).totalStake()).toBe(0);
    TestBed.inject(TypeService).onChangeActiveType(Type.Combi);
    placing.placeBet();
    const [request] = posted();
    expect(request?.request.body).toMatchObject({ bet_mode: 'bonus', bets: [{ total_stake: 20 }] });
    request?.flush({ ...coupon, type: 'combi' });
    TestBed.inject(SeenResults).closeResultAndKeepBets();
    expect([TestBed.inject(BonusService).bonus(), combi.totalStake()]).toEqual([null, 0]);
  });

  it.each([
    { who: 'a player', place: (read: typeof placing.shown) => placing.placeBet(read) },
    { who: "a cashier's customer, who has paid", place: () => placing.setBetPlaceConfirm(true) },
  ])('asks $who before it accepts odds that have changed since the press', async ({ place }) => {
    await single();
    const read = placing.shown;
    placing.placeBetWhenPaid();
    const rate = { decimal: 1.2, fractional: '1/5' };
    TestBed.inject(BetsService).updateBet(1, { selection: { rate } });
    place(read);
    const [request] = posted();
    expect((request?.request.body as PlaceBetRequest).bets[0]?.bet_items[0]?.rate.decimal).toBe(2);
    const selections = [{ id: 1, isSuspended: false, rate }];
    request?.flush({ code: 5001, title: '', selections }, { status: 400, statusText: '' });
    expect(placing.changedRates()).toMatchObject([{ before: { decimal: 2 }, now: { decimal: 1.2 } }]);
  });

  it.each([
    { who: 'a player', press: () => placing.placeBet() },
    { who: 'a cashier', press: () => placing.placeBetWhenPaid() },
  ])('keeps the stake that was shown when $who pressed, whatever the odds do', async ({ press }) => {
    await slip.holds(Type.Combi, [2, 3]);
    const combi = TestBed.inject(TypeCombiService);
    combi.enterPossWinning(300);
    press();
    TestBed.inject(BetsService).updateBet(1, { selection: { rate: { decimal: 1.5, fractional: '1/2' } } });
    await vi.advanceTimersByTimeAsync(500);
    expect(combi.totalStake()).toBe(56.81);
  });

  describe("doesn't send a bet", () => {
    it('twice on a double tap, before or after the answer', async () => {
      await single();
      placing.placeBet();
      placing.placeBet();
      const [request, ...more] = posted();
      expect(more).toEqual([]);
      request?.flush(coupon);
      placing.placeBet();
      expect(posted()).toEqual([]);
    });

    it('again on a second tap after the odds have changed, unless the player accepts them', async () => {
      await single();
      placing.placeBet();
      const selections = [{ id: 1, isSuspended: false, rate: { decimal: 1.9, fractional: '9/10' } }];
      posted()[0]?.flush({ code: 5001, title: '', selections }, { status: 400, statusText: '' });
      placing.placeBet();
      expect(posted()).toEqual([]);
      expect(placing.showConfirmOrCancelButtons()).toBe(true);
      expect(TestBed.inject(BetsService).bets()[0]?.selection.rate).toMatchObject({ decimal: 1.9, isDecreased: true });
      placing.confirmNewRates();
      expect(bodyOf().bets[0]?.bet_items[0]?.rate).toEqual({ decimal: 1.9, fractional: '9/10' });
    });

    it('with changed odds once the player who was asked to accept them has gone', async () => {
      await single();
      placing.placeBet();
      posted()[0]?.flush({ code: 5001 }, { status: 400, statusText: '' });
      expect(placing.showConfirmOrCancelButtons()).toBe(true);
      TestBed.inject(PlayerSession).change();
      expect(placing.showConfirmOrCancelButtons()).toBe(false);
    });

    it('with changed odds once the bet with these odds was removed', async () => {
      await slip.holds(Type.Single, [2, 3, 4]);
      TestBed.inject(TypeSingleService).enterStakePerBet(10);
      placing.placeBet();
      const selections = [{ id: 1, isSuspended: false, rate: { decimal: 1.9, fractional: '9/10' } }];
      posted()[0]?.flush({ code: 5001, selections }, { status: 400, statusText: '' });
      const isAskedAfter = [2, 1].map((id) => {
        slip.tap(id);
        return placing.showConfirmOrCancelButtons();
      });
      expect(isAskedAfter).toEqual([true, false]);
    });

    it.each<{ what: string; change: (bet: BetslipBet) => BetUpdate }>([
      { what: 'is suspended', change: () => ({ selection: { isSuspended: true } }) },
      { what: 'has no market any more', change: ({ market }) => ({ market: { ...market, isVisible: false } }) },
      { what: 'has begun', change: ({ match }) => ({ match: { ...match, isLive: true } as Match }) },
    ])('for a system while one of its bets $what', async ({ change }) => {
      await slip.holds(Type.System, [2, 2, 2]);
      TestBed.inject(TypeSystemService).enterSystemStake(5, 1);
      expect(placing.canBePlaced()).toBe(true);
      TestBed.inject(BetsService).change((bet) => (bet.selection.id === 3 ? change(bet) : undefined));
      expect([placing.canBePlaced(), placing.placeBet()]).toEqual([false, false]);
    });

    it.each([
      { what: 'has lost a bet', change: () => TestBed.inject(BetsService).deleteBetId(3) },
      {
        what: 'lacks a suspended bet',
        change: () => TestBed.inject(BetsService).updateBet(3, { selection: { isSuspended: true } }),
        isFree: false,
      },
      { what: 'has another stake', change: () => TestBed.inject(TypeSystemService).enterSystemStake(6, 1) },
      {
        what: 'was emptied in another tab',
        change: () => {
          vi.advanceTimersByTime(1);
          localStorage.setItem('betslip', '{}');
        },
        isFree: false,
      },
      {
        what: 'would win less than its stake',
        change: () =>
          TestBed.inject(BetsService).change(() => ({ selection: { rate: { decimal: 1.01, fractional: '1/100' } } })),
        isFree: false,
      },
    ])("for a system that $what since a cashier's customer was asked to pay", async ({ change, isFree = true }) => {
      await slip.holds(Type.System, [2, 2, 2]);
      TestBed.inject(TypeSystemService).enterSystemStake(5, 1);
      const openDrawer = vi.spyOn(TestBed.inject(MerchantService), 'pullOutCashbox');
      const tell = vi.spyOn(TestBed.inject(SnackbarService), 'show');
      placing.placeBetWhenPaid();
      change();
      placing.setBetPlaceConfirm(true);
      expect(placing.canBePlaced()).toBe(isFree);
      expect(posted()).toHaveLength(0);
      expect(openDrawer).not.toHaveBeenCalled();
      expect(tell).toHaveBeenCalledOnce();
    });

    it('twice when a cashier presses twice before he has the stake', async () => {
      await single();
      const openDrawer = vi.spyOn(TestBed.inject(MerchantService), 'pullOutCashbox');
      placing.placeBetWhenPaid();
      placing.placeBetWhenPaid();
      placing.setBetPlaceConfirm(true);
      placing.setBetPlaceConfirm(false);
      expect(posted()).toHaveLength(1);
      expect(openDrawer).toHaveBeenCalledOnce();
    });
  });

  it.each([
    { name: 'a suspended bet', body: { code: 5006 }, result: undefined, banner: true },
    {
      name: 'a suspended bet without odds',
      body: { code: 5006, selections: [{ id: 1, isSuspended: true }] },
      result: undefined,
      banner: true,
    },
    { name: 'another refusal', body: { code: 1, title: 'T', detail: 'D' }, result: { title: 'T' }, banner: false },
  ])('reports $name and validates again', async ({ body, result, banner }) => {
    await single();
    placing.placeBet();
    posted()[0]?.flush(body, { status: 400, statusText: '' });
    expect(placing.showProcessingModal()).toBe(false);
    if (result) expect(placingResult()).toMatchObject({ state: 'rejected', error: result });
    else expect(placingResult()).toBeUndefined();
    expect(TestBed.inject(ErrorsService).getError(eError.Suspended).visible).toBe(banner);
    expect(await slip.validated()).toEqual(['single/?selections=1']);
    expect(TestBed.inject(BetsService).getNumberOfBets()).toBe(1);
    expect(slip.intervalBalanceRequest).not.toHaveBeenCalled();
  });

  it.each([
    { who: 'm', isLost: false, times: 1 },
    { who: 'm', isLost: true, times: 1 },
    { who: 'p', isLost: false, times: 0 },
  ])(
    'opens the cash drawer $times times for user type $who after a refused sale, or a lost answer: $isLost',
    async (sale) => {
      const { who, isLost, times } = sale;
      vi.spyOn(console, 'error').mockReturnValueOnce();
      // Simulates a broken cash drawer. The sale must be completed all the same.
      const open = (terminalHost.TerminalFiscalDrawerOpen = vi.fn(() => {
        throw new Error('The driver has failed');
      }));
      slip.userType.set(who);
      slip.isLoggedIn.next(true);
      await single();
      placing.placeBet();
      if (isLost) await vi.advanceTimersByTimeAsync(45_000);
      else posted()[0]?.flush({ code: 1 }, { status: 400, statusText: '' });
      TestBed.inject(SeenResults).closeResult();
      delete terminalHost.TerminalFiscalDrawerOpen;
      expect([open.mock.calls.length, placing.isAnswerAwaited()]).toEqual([times, false]);
    },
  );

  it('asks the player to accept new terms first', async () => {
    await single();
    slip.areTermsAccepted = false;
    placing.placeBet();
    expect(posted()).toEqual([]);
    expect(slip.navigateToAcceptNewTerms).toHaveBeenCalled();
  });

  it('waits until it is known whether a cashier has to be paid first', async () => {
    slip.isLoggedIn.next(true);
    await single();
    slip.userType.set(null);
    expect([placing.canBePlaced(), placing.placeBet()]).toEqual([false, false]);
    slip.userType.set('m');
    expect(placing.canBePlaced()).toBe(true);
  });

  it("shows a cashier's betslip to the customer", async () => {
    const sent: string[] = [];
    TestBed.inject(DisplayLink).send = (text) => sent.push(text);
    slip.userType.set('m');
    slip.isLoggedIn.next(true);
    await single();
    TestBed.inject(BetsService).announce(5);
    expect(JSON.parse(sent.at(-1) ?? '')).toMatchObject({
      action: 'couponSummary',
      data: {
        couponData: {
          type: 'single',
          totalStake: { gross: 10, tax: 1.2 },
          bets: [{ market: { name: 'm1' }, stake: 10 }],
        },
      },
    });
    slip.tap(1);
    expect(sent.at(-1)).toBe('{"action":"video"}');

    await slip.holds(Type.Combi, [2, 3]);
    TestBed.inject(TypeCombiService).enterTotalStake(25);
    TestBed.tick();
    expect(JSON.parse(sent.at(-1) ?? '')).toMatchObject({
      data: { couponData: { type: 'combi', totalStake: { gross: 25 } } },
    });
  });

  it('shows the customer a placed coupon until its result is closed, and the current odds otherwise', async () => {
    let shown = { possibleWinnings: { max: 0 }, bets: [{ selection: { rate: { decimal: 0 } } }] };
    TestBed.inject(DisplayLink).send = (text) => (shown = JSON.parse(text).data?.couponData);
    slip.userType.set('m');
    slip.isLoggedIn.next(true);
    await slip.holds(Type.Single, [2]);
    const move = (decimal: number) => {
      TestBed.inject(BetsService).change(() => ({ selection: { rate: { decimal, fractional: '' } } }));
      TestBed.tick();
      return shown.bets[0]?.selection.rate.decimal;
    };
    expect(move(2.5)).toBe(2.5);

    TestBed.inject(TypeSingleService).enterTotalStake(10);
    placing.placeBet();
    const item = { match: { name: 'A vs B' }, selection: { id: 2, name: 's2', market: {} }, rate: { decimal: 2.5 } };
    const bets = [{ betItems: [item], stake: { gross: 10 } }];
    posted()[0]?.flush({ ...coupon, bets, possibleWinnings: { max: 22 } });
    expect(move(3)).toBe(2.5);
    expect(shown.possibleWinnings.max).toBe(22);
    TestBed.inject(SeenResults).closeResultAndKeepBets();
    TestBed.tick();
    expect(move(3.5)).toBe(3.5);
  });
});
