import { TestBed } from '@angular/core/testing';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { Type } from '../../records/betslip.enums';
import { PlayerSession } from '../../session/player-session';
import { BetslipPlayer } from './betslip-player.service';
import { BetslipStarter } from './betslip-starter.service';
import { BetslipFixture } from './services/betslip.fixture';
import { BetsService } from './services/bets/bets.service';
import { PlaceBetService } from './services/placing/place-bet.service';
import { SeenResults } from './services/placing/seen-results.service';
import { BetPlacements } from './services/placing/bet-placements.service';
import { TypeCombiService } from './services/types/type-combi.service';
import { TypeService } from './services/types/type.service';
import { TypeSystemService } from './services/types/type-system.service';

describe('a betslip', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    localStorage.clear();
  });
  afterEach(() => vi.useRealTimers());

  /** Restarts the app without clearing the local storage. The offer contains selections 1 and 2. */
  const restart = async () => {
    TestBed.resetTestingModule();
    const slip = new BetslipFixture();
    [1, 2].forEach((id) => slip.offers(id));
    TestBed.inject(BetslipStarter);
    await slip.start();
    await slip.validated();
    return slip;
  };
  const found = () => [TestBed.inject(BetsService).getNumberOfBets(), TestBed.inject(TypeCombiService).totalStake()];
  const [NOTHING, ALL] = [
    [0, 0],
    [2, 20],
  ];

  it.each<{ name: string; then: (string | undefined | 'logout')[]; isFound: boolean }>([
    { name: 'is cleared when its player logs out', then: ['gracz', 'logout'], isFound: false },
    { name: 'is cleared when somebody else logs in', then: ['gracz', 'premia'], isFound: false },
    {
      name: 'is hidden from the next player after a session has ended',
      then: ['gracz', undefined, 'premia'],
      isFound: false,
    },
    {
      name: 'comes back when a player whose session ended logs in again',
      then: ['gracz', undefined, 'gracz'],
      isFound: true,
    },
    { name: "is hidden once its player's session has ended", then: ['gracz', undefined], isFound: false },
    { name: 'is kept when the guest who made it logs in', then: [undefined, 'premia'], isFound: true },
    { name: 'is kept if the player spells his login differently', then: ['Gracz ', 'gracz'], isFound: true },
  ])('$name, even across restarts', async ({ then: [first, ...rest], isFound }) => {
    for (const restarts of [false, true]) {
      localStorage.clear();
      let slip = await restart();
      TestBed.inject(PlayerSession).identified$.next(first);
      await slip.holds(Type.Combi, [2, 3]);
      TestBed.inject(TypeCombiService).enterTotalStake(20);
      for (const next of rest) {
        await vi.advanceTimersByTimeAsync(2_001);
        if (restarts) slip = await restart();
        const session = TestBed.inject(PlayerSession);
        if (next === 'logout') session.left$.next();
        else session.identified$.next(next);
        await slip.validated();
      }
      expect(found()).toEqual(isFound ? ALL : NOTHING);
    }
  });

  const currentBetslip = () => [
    TestBed.inject(BetsService).getSelectionsIds().sort(),
    TestBed.inject(TypeService).activeType(),
    TestBed.inject(TypeCombiService).totalStake(),
  ];

  it.each<{ name: string; waiting: number[]; hours?: number; since: number[]; then: [number[], Type, number] }>([
    { name: 'is merged with bets picked since', waiting: [1, 2], since: [2, 3], then: [[1, 2, 3], Type.Combi, 0] },
    {
      name: 'is merged with them even if it has only one bet',
      waiting: [1],
      since: [2, 3],
      then: [[1, 2, 3], Type.Combi, 0],
    },
    {
      name: 'becomes a combination with the only bet picked since',
      waiting: [1],
      since: [2],
      then: [[1, 2], Type.Combi, 0],
    },
    { name: 'adds no bet that was picked again', waiting: [2], since: [2, 3], then: [[2, 3], Type.Combi, 50] },
    { name: 'adds no match that is long over', waiting: [1], hours: 12, since: [2, 3], then: [[2, 3], Type.Combi, 50] },
  ])('restored at the next login $name', async ({ waiting, hours = 0, since, then }) => {
    const slip = await restart();
    const { identified$ } = TestBed.inject(PlayerSession);
    identified$.next('gracz');
    for (const id of waiting) slip.tap(id);
    await slip.validated();
    TestBed.inject(TypeService).onChangeActiveType(Type.Single);
    identified$.next(undefined);
    await vi.advanceTimersByTimeAsync(hours * 3_600_000 + 2_001);
    for (const id of since) slip.tap(id);
    await slip.validated();
    TestBed.inject(TypeCombiService).enterTotalStake(50);
    identified$.next('gracz');
    await slip.validated();
    await vi.advanceTimersByTimeAsync(2_001);
    expect(currentBetslip()).toEqual(then);
  });

  it.each([
    { name: 'was read', isRead: true },
    { name: 'is shown only now', isRead: false },
    { name: 'is still to come', isRead: false, isLate: true },
    { name: 'was read before a logout', isRead: true, isLogout: true },
  ])(
    'begun before the login keeps its bets and stake when the result of an earlier bet $name',
    async ({ isRead, isLate, isLogout }) => {
      const slip = await restart();
      const session = TestBed.inject(PlayerSession);
      const placements = TestBed.inject(BetPlacements);
      session.identified$.next('gracz');
      await slip.holds(Type.Combi, [2, 3]);
      TestBed.inject(TypeCombiService).enterTotalStake(20);
      TestBed.inject(PlaceBetService).placeBet();
      const request = slip.request('/betslip/');
      const answer = () => request.flush({ id: 1, bets: [{ betItems: [] }], totalStake: {}, possibleWinnings: {} });
      if (!isLate) answer();
      if (isRead) placements.markRead(placements.current()!);
      session.change();
      if (isLogout) session.left$.next();
      session.identified$.next(undefined);
      await vi.advanceTimersByTimeAsync(2_001);
      for (const id of [2, 3]) slip.tap(id);
      await slip.validated();
      TestBed.inject(TypeCombiService).enterTotalStake(50);
      session.change('gracz');
      session.identified$.next('gracz');
      await slip.validated();
      if (isLate) answer();
      expect(placements.result()?.state).toBe(isRead ? undefined : 'placed');
      TestBed.inject(SeenResults).closeResult();
      await vi.advanceTimersByTimeAsync(2_001);
      expect(currentBetslip()).toEqual([[2, 3], Type.Combi, 50]);
    },
  );

  it.each([
    { terminalSerialNumber: 'x-kioskdesk1', then: ALL },
    { terminalSerialNumber: 'terminal-1', then: NOTHING },
  ])(
    'of a cashier whose session ended at $terminalSerialNumber comes back with [bets, stake] $then',
    async ({ then, ...settings }) => {
      const { app } = config;
      config.app = AppType.terminal;
      const slip = await restart();
      Object.assign(TestBed.inject(SettingsService), settings);
      const { identified$ } = TestBed.inject(PlayerSession);
      identified$.next('kasjer');
      await slip.holds(Type.Combi, [2, 3]);
      TestBed.inject(TypeCombiService).enterTotalStake(20);
      await vi.advanceTimersByTimeAsync(2_001);
      identified$.next(undefined);
      identified$.next('kasjer');
      await slip.validated();
      config.app = app;
      expect(found()).toEqual(then);
    },
  );

  it.each<{ what: string; soldBy?: 'terminal'; result?: Parameters<BetPlacements['finish']>[1]; isGone: boolean }>([
    { what: 'was told', soldBy: 'terminal', result: { state: 'rejected', error: {} }, isGone: true },
    { what: 'is under way', soldBy: 'terminal', isGone: false },
    { what: 'may still be booked', soldBy: 'terminal', result: { state: 'unknown' }, isGone: false },
    { what: 'is a player’s', result: { state: 'rejected', error: {} }, isGone: false },
  ])('cleared for the next customer also removes a result that $what: $isGone', async ({ soldBy, result, isGone }) => {
    await restart();
    const placements = TestBed.inject(BetPlacements);
    const placement = placements.add({ source: 'betslip', selections: [], trace: { content: '', at: 0 }, soldBy });
    if (result) placements.finish(placement, result);
    TestBed.inject(BetslipPlayer).forget();
    expect(placements.current() === undefined).toBe(isGone);
  });

  it('leaves no stake or system option behind when it is cleared', async () => {
    const slip = await restart();
    await slip.holds(Type.System, [2, 3]);
    const system = TestBed.inject(TypeSystemService);
    system.selectSystem(0, true);
    system.enterStakePerBet(7);
    TestBed.inject(BetslipPlayer).forget();
    await vi.advanceTimersByTimeAsync(2_001);
    await slip.holds(Type.System, [2, 3]);
    expect([system.totalStake(), system.playedSystems(), system.stakePerBet()]).toEqual([0, [], 0]);
    expect(TestBed.inject(TypeService).activeType()).toBe(Type.System);
  });
});
