import { TestBed } from '@angular/core/testing';
import { ErrorsService } from '../../errors/errors.service';
import { PickedSelections } from '../../../../offer/odds/picked-selections';
import { BetsReason, Type, eError } from '../../../../records/betslip.enums';
import { ToggleService } from '../../toggle.service';
import { BetslipFixture } from '../betslip.fixture';
import { BetslipSettingsService } from '../money/betslip-settings.service';
import { PlaceBetService } from '../placing/place-bet.service';
import { TypeCombiService } from '../types/type-combi.service';
import { TypeSingleService } from '../types/type-single.service';
import { TypeService } from '../types/type.service';
import { BetsService } from './bets.service';

const { AddBet, RemoveBet, ClearBets, Stake, Update, LocalStorage } = BetsReason;

describe('bets', () => {
  let slip: BetslipFixture;
  beforeEach(() => {
    vi.useFakeTimers();
    localStorage.clear();
    slip = new BetslipFixture();
  });
  afterEach(() => vi.useRealTimers());

  const bets = () => TestBed.inject(BetsService);
  const ids = () => bets().getSelectionsIds();
  const picked = () => [...TestBed.inject(PickedSelections).ids.value];
  const stored = () =>
    JSON.parse(localStorage.getItem('betslip') ?? '{}') as { bets?: { selection: { id: number } }[] };
  const storedIds = () => stored().bets?.map(({ selection }) => selection.id) ?? [];
  const store = (record: object) => localStorage.setItem('betslip', JSON.stringify(record));
  const storedBet = (id: number, rest: object = {}) => ({
    selection: { id, isSuspended: true, rate: { decimal: 9 } },
    market: { id: id * 100, matchId: id * 10, isSuspended: true },
    match: { id: id * 10, isSuspended: true },
    ...rest,
  });

  it('are added and removed by taps, and every change is announced with its reason', async () => {
    await slip.start();
    slip.reasons.length = 0;
    slip.tap(1);
    slip.tap(2);
    expect([ids(), picked()]).toEqual([
      [1, 2],
      [1, 2],
    ]);
    slip.tap(1);
    bets().setStakeToBet(5, 2);
    bets().clearBets();
    expect(slip.reasons).toEqual([AddBet, AddBet, RemoveBet, Update, Stake, RemoveBet, ClearBets]);
    expect(picked()).toEqual([]);
    expect(slip.channels.unsubscribeChannel).toHaveBeenCalledTimes(slip.channels.subscribeChannel.mock.calls.length);
  });

  it('are refused for a suspended selection, and above the maximum number', async () => {
    await slip.start();
    slip.offers(99, { isSuspended: true });
    slip.tap(99);
    for (let id = 1; id <= 16; id++) slip.tap(id);
    expect(ids()).toHaveLength(15);
    expect(TestBed.inject(ErrorsService).getError(eError.MaximumSelectionsNumber).visible).toBe(true);
  });

  it('show live changes at once and keep the stake limit that validation has set', async () => {
    await slip.start();
    const { market, match, selection } = slip.offers(1);
    slip.tap(1);
    await slip.validated({ limits: { 1: 50 } });
    const rate = { decimal: 3, fractional: '2/1' };
    expect(bets().mergeMarket({ ...market, selections: [{ ...selection, rate }] })).toBe(true);
    expect(bets().bets()[0]?.selection).toMatchObject({ rate, limit: 50 });
    expect(bets().mergeMatch({ ...match, isSuspended: true })).toBe(true);
    expect(bets().bets()[0]?.isSuspended).toBe(true);
    expect(bets().mergeMatch({ ...match, id: 77 })).toBe(false);
  });

  it("unsubscribe from the league's channel that they subscribed to, whatever league later updates name", async () => {
    await slip.start();
    const { match } = slip.offers(1);
    slip.tap(1);
    bets().mergeMatch({
      ...match,
      sportsGroups: [
        { id: 5, name: '', label: '' },
        { id: 777, name: '', label: '' },
      ],
    });
    slip.tap(1);
    const channels = (calls: unknown[][]) => calls.map(([channel, id]) => `${channel} ${id}`);
    const { subscribeChannel, unsubscribeChannel } = slip.channels;
    expect(channels(unsubscribeChannel.mock.calls)).toEqual(channels(subscribeChannel.mock.calls));
  });

  it('are no longer suspended once their match is open again, even if a refusal has marked them', async () => {
    await slip.start();
    const { match } = slip.offers(1);
    slip.tap(1);
    bets().mergeMatch({ ...match, isSuspended: true });
    bets().updateBet(1, { selection: { isSuspended: true } });
    bets().mergeMatch(match);
    expect(bets().bets()[0]).toMatchObject({ isSuspended: false, selection: { isSuspended: false } });
  });

  it('are validated after the last of several live changes: it may be the end of a match', async () => {
    await slip.start();
    const { match } = slip.offers(1);
    slip.tap(1);
    slip.tap(2);
    await slip.validated();
    slip.matchUpdater.next({ match });
    slip.matchUpdater.next({ match: { ...match, isSuspended: true } });
    await slip.validated();
    await vi.advanceTimersByTimeAsync(5_000);
    await slip.validated({ missedSelections: [1] });
    expect(ids()).toEqual([2]);
  });

  it('become a combination also when both were tapped while the betslip was starting', async () => {
    void slip.start();
    slip.tap(1);
    slip.tap(2);
    await slip.validated();
    expect(TestBed.inject(TypeService).activeType()).toBe(Type.Combi);
  });

  it('exceed a limit only while somebody is logged in', async () => {
    await slip.start();
    slip.tap(1);
    await slip.validated({ limits: { 1: 50 } });
    bets().setStakeToBet(60, 1);
    const exceeds = () =>
      bets()
        .bets()
        .some((bet) => bets().isBetLimitExceed(bet));
    expect(exceeds()).toBe(false);
    slip.isLoggedIn.next(true);
    expect(exceeds()).toBe(true);
  });

  it('are saved as soon as they are picked or dropped, also while the panel is closed', async () => {
    await slip.start();
    TestBed.inject(ToggleService).toggle(false);
    slip.tap(1);
    slip.tap(2);
    await slip.settle();
    expect(storedIds()).toEqual([1, 2]);
    slip.tap(1);
    await slip.settle();
    expect(storedIds()).toEqual([2]);
    bets().setStakeToBet(5, 2);
    await vi.advanceTimersByTimeAsync(2_001);
    expect(stored().bets).toMatchObject([{ stake: 5 }]);
  });

  describe('after a restart', () => {
    it('are restored with current odds and their old stakes, bankers and bet type', async () => {
      slip.offers(1, { odds: 3 });
      slip.offers(3);
      store({
        bets: [storedBet(1, { stake: 7, isBanker: true }), storedBet(2), storedBet(3, { stake: null })],
        activeType: Type.Combi,
        'type-combi': { totalStake: 12 },
      });
      await slip.start();
      expect(bets().bets()).toMatchObject([
        { stake: 7, isBanker: true, isSuspended: false, selection: { rate: { decimal: 3 } } },
        { stake: 0, isBanker: false },
      ]);
      expect(slip.reasons.at(-1)).toBe(LocalStorage);
      expect(storedIds()).toEqual([1, 3]);
      expect(TestBed.inject(TypeService).activeType()).toBe(Type.Combi);
      expect(TestBed.inject(TypeCombiService).totalStake()).toBe(12);
    });

    it('are restored as soon as there is a connection, next to those picked meanwhile', async () => {
      slip.offers(1);
      slip.isOnline = false;
      store({ bets: [storedBet(1), storedBet(5)], activeType: Type.Combi });
      await slip.start();
      expect([ids(), picked()]).toEqual([[], [1, 5]]);
      slip.tap(2);
      await vi.advanceTimersByTimeAsync(2_001);
      expect(storedIds()).toEqual([1, 5, 2]);
      slip.isOnline = true;
      slip.opened$.next();
      slip.reopened$.next();
      await slip.settle();
      expect([ids(), picked(), storedIds()]).toEqual([
        [2, 1],
        [2, 1],
        [2, 1],
      ]);
      expect(TestBed.inject(TypeService).activeType()).toBe(Type.Combi);
      expect(TestBed.inject(BetslipSettingsService).getMinimumStake()).toBe(2);
    });

    it.each([
      { type: Type.Combi, stake: 20 },
      { type: Type.System, stake: 0 },
    ])(
      'of type $type lose their old stake if another one was typed before they were restored',
      async ({ type, stake }) => {
        slip.offers(1);
        slip.offers(3);
        slip.isOnline = false;
        store({
          bets: [storedBet(1), storedBet(3)],
          activeType: type,
          'type-combi': { totalStake: 50 },
          'type-system': { systems: [{ numberOfWinBets: 2, selected: true, stakePerBet: 50 }] },
        });
        await slip.start();
        slip.tap(2);
        TestBed.inject(TypeSingleService).enterTotalStake(20);
        slip.isOnline = true;
        slip.reopened$.next();
        await slip.validated();
        const types = TestBed.inject(TypeService);
        expect([types.activeType(), types.activeMoney().totalStake()]).toEqual([type, stake]);
      },
    );

    it('lose their stakes if a coupon was placed before they were restored', async () => {
      slip.offers(1);
      slip.offers(3);
      slip.isOnline = false;
      store({ bets: [storedBet(1, { stake: 25 }), storedBet(3, { stake: 25 })], activeType: Type.Combi });
      await slip.start();
      slip.tap(2);
      TestBed.inject(PlaceBetService).clearBetslipData();
      slip.isOnline = true;
      slip.reopened$.next();
      await slip.validated();
      expect(bets().bets()).toMatchObject([{ stake: 0 }, { stake: 0 }]);
    });

    it('become a combination with a bet that was picked before they were restored', async () => {
      slip.offers(1);
      slip.isOnline = false;
      store({ bets: [storedBet(1)] });
      await slip.start();
      slip.tap(2);
      await slip.validated();
      slip.isOnline = true;
      slip.reopened$.next();
      await slip.validated();
      expect([ids(), TestBed.inject(TypeService).activeType()]).toEqual([[2, 1], Type.Combi]);
    });

    it.each([
      { type: Type.Single, ids: [1] },
      { type: Type.Combi, ids: [1, 4] },
    ])('get the bet type $type that was chosen before $ids were restored', async ({ type, ids }) => {
      ids.forEach((id) => slip.offers(id));
      slip.isOnline = false;
      store({ bets: ids.map((id) => storedBet(id)) });
      await slip.start();
      slip.tap(2);
      slip.tap(3);
      await slip.validated();
      const types = TestBed.inject(TypeService);
      types.onChangeActiveType(type);
      slip.isOnline = true;
      slip.reopened$.next();
      await slip.validated();
      expect(types.activeType()).toBe(type);
    });

    it('stay stored if another tab picked them while this one was starting without any', async () => {
      const start = slip.start();
      store({ bets: [storedBet(1)] });
      await start;
      await vi.advanceTimersByTimeAsync(2_001);
      expect(storedIds()).toEqual([1]);
    });

    it('are looked up again after a failed request, even if the connection never dropped', async () => {
      slip.offers(1);
      slip.isOnline = false;
      store({ bets: [storedBet(1)] });
      await slip.start();
      slip.isOnline = true;
      await vi.advanceTimersByTimeAsync(5_000);
      expect(ids()).toEqual([1]);
    });

    it.each([
      { bets: 'x' },
      { bets: [null, {}, { selection: { id: 1 } }], activeType: 7 },
      { 'type-system': { systems: [null, { numberOfWinBets: 2 ** 40 }] } },
    ])('start with an empty betslip if the device has stored %j', async (record) => {
      store(record);
      await slip.start();
      expect(ids()).toEqual([]);
      expect(TestBed.inject(TypeService).activeType()).toBe(Type.Single);
    });
  });
});
