import { TestBed } from '@angular/core/testing';
import { BetsReason, Type, eError } from '../../../../records/betslip.enums';
import { ErrorsService } from '../../errors/errors.service';
import { BetslipFixture } from '../betslip.fixture';
import { BetsService } from '../bets/bets.service';
import { TypeCombiService } from './type-combi.service';
import { TypeSingleService } from './type-single.service';
import { TypeSystemService } from './type-system.service';
import { TypeService } from './type.service';

const taxed = (payout: number, threshold: number) => ({
  tax: { stake: 0.12, country: 'pl', payout: { value: payout, threshold } },
});

describe('stakes', () => {
  let slip: BetslipFixture;
  beforeEach(() => {
    vi.useFakeTimers();
    localStorage.clear();
    slip = new BetslipFixture();
  });
  afterEach(() => vi.useRealTimers());

  const stakes = () =>
    TestBed.inject(BetsService)
      .bets()
      .map(({ stake }) => stake);
  const suspend = (id: number, isSuspended: boolean) =>
    TestBed.inject(BetsService).updateBet(id, { selection: { isSuspended } });

  describe('of singles', () => {
    interface Case {
      name: string;
      odds: number[];
      payout?: [number, number];
      enter: (single: TypeSingleService) => void;
      each: number;
      total: number;
      afterTax?: number;
      max?: number;
      min?: number;
      isThresholdShown?: boolean;
    }
    it.each<Case>([
      { name: 'a total for one bet', odds: [2], enter: (s) => s.enterTotalStake('1.15'), each: 1.15, total: 1.15 },
      {
        name: 'a total split over three bets',
        odds: [2, 2, 2],
        enter: (s) => s.enterTotalStake('10'),
        each: 3.33,
        total: 9.99,
      },
      {
        name: 'a stake per bet',
        odds: [1.5, 2.37],
        enter: (s) => s.enterStakePerBet('10 PLN'),
        each: 10,
        total: 20,
        max: 34.06,
        min: 13.2,
      },
      { name: 'wanted winnings', odds: [2, 3], enter: (s) => s.enterPossWinning(100), each: 22.72, total: 45.44 },
      {
        name: 'a stake with winnings below the payout threshold',
        odds: [2, 3.5],
        payout: [0.1, 228],
        enter: (s) => s.enterStakePerBet(10),
        each: 10,
        total: 20,
        afterTax: 17.6,
        max: 48.4,
        min: 17.6,
      },
      {
        name: 'wanted winnings below the payout threshold',
        odds: [2, 3.5],
        payout: [0.1, 228],
        enter: (s) => s.enterPossWinning(100),
        each: 20.66,
        total: 41.32,
        afterTax: 36.36,
        max: 99.99,
      },
      {
        name: 'wanted winnings above the payout threshold',
        odds: [3],
        payout: [0.1, 228],
        enter: (s) => s.enterPossWinning('237.60'),
        each: 100,
        total: 100,
        max: 237.6,
        isThresholdShown: true,
      },
    ])('are right for $name', async ({ odds, payout, enter, isThresholdShown = false, ...expected }) => {
      if (payout) Object.assign(slip.settings, taxed(...payout));
      await slip.start();
      await slip.holds(Type.Single, odds);
      const single = TestBed.inject(TypeSingleService);
      enter(single);
      await slip.settle();
      expect(stakes()).toEqual(odds.map(() => expected.each));
      expect(single.totalStake()).toBe(expected.total);
      if (expected.afterTax) expect(single.totalStakeWithTax()).toBe(expected.afterTax);
      if (expected.max) expect(single.possMaxWinnings()).toBeCloseTo(expected.max, 2);
      if (expected.min) expect(single.possMinWinnings()).toBeCloseTo(expected.min, 2);
      expect(TestBed.inject(ErrorsService).getError(eError.WinThresholdExceeded).visible).toBe(isThresholdShown);
    });

    it('include the share of a suspended bet', async () => {
      await slip.start();
      await slip.holds(Type.Single, [2, 2, 2]);
      const single = TestBed.inject(TypeSingleService);
      suspend(2, true);
      single.enterTotalStake(10);
      expect([stakes(), single.totalStake()]).toEqual([[3.33, 3.33, 3.33], 9.99]);
      suspend(2, false);
      expect(single.totalStake()).toBe(9.99);
    });

    it.each([
      { name: 'a typed total', enter: (s: TypeSingleService) => s.enterTotalStake(30), after: [10, 10, 10] },
      { name: 'a stake per bet', enter: (s: TypeSingleService) => s.enterStakePerBet(5), after: [5, 5, 5] },
      { name: "a bet's own stake", enter: (s: TypeSingleService) => s.enterBetStake(7, 1), after: [7, 0, 0] },
    ])('follow $name when a bet is added', async ({ enter, after }) => {
      await slip.start();
      await slip.holds(Type.Single, [2, 2]);
      enter(TestBed.inject(TypeSingleService));
      slip.tap(3);
      await slip.validated();
      await vi.advanceTimersByTimeAsync(500);
      expect(stakes()).toEqual(after);
    });
  });

  describe('when bets are removed', () => {
    const [single, combi] = [() => TestBed.inject(TypeSingleService), () => TestBed.inject(TypeCombiService)];
    /** Removes selections from the offer. The app notices this through a validation or after a restart. */
    const lose = async (way: 'validation' | 'restart', ids: number[]) => {
      void TestBed.inject(TypeService).validateSelections();
      if (way === 'validation') return slip.validated({ missedSelections: ids });
      await vi.advanceTimersByTimeAsync(2_001);
      const { offer } = slip;
      TestBed.resetTestingModule();
      slip = new BetslipFixture();
      for (const [id, offered] of offer) if (!ids.includes(id)) slip.offer.set(id, offered);
      await slip.start();
      return slip.validated();
    };

    it.each([
      { entry: 'a total', type: Type.Single, enter: () => single().enterTotalStake(30) },
      { entry: 'a stake per bet', type: Type.Single, enter: () => single().enterStakePerBet(5) },
      { entry: "a combination's total", type: Type.Combi, enter: () => combi().enterTotalStake(100) },
      { entry: 'wanted winnings', type: Type.Combi, enter: () => combi().enterPossWinning(1000) },
    ])("don't pass $entry on to the next betslip", async ({ type, enter }) => {
      await slip.start();
      const clear = () => TestBed.inject(BetsService).clearBets();
      for (const empty of [clear, () => lose('validation', [1, 2]), () => lose('restart', [1, 2])]) {
        await slip.holds(type, [2, 3]);
        enter();
        await empty();
        slip.tap(3);
        await slip.validated();
        await vi.advanceTimersByTimeAsync(500);
        expect(stakes()).toEqual([0]);
        slip.tap(4);
        await slip.validated();
        await vi.advanceTimersByTimeAsync(500);
        expect([stakes(), combi().totalStake()]).toEqual([[0, 0], 0]);
        clear();
      }
    });

    interface Case {
      name: string;
      type: Type;
      odds: number[];
      enter: () => void;
      read: () => unknown;
      after: unknown;
    }
    it.each<Case>([
      {
        name: 'wanted winnings',
        type: Type.Combi,
        odds: [2, 1.8, 1.7],
        enter: () => combi().enterPossWinning(500),
        read: () => combi().totalStake(),
        after: 92.82,
      },
      {
        name: "a combination's total on the only bet left",
        type: Type.Combi,
        odds: [2, 3],
        enter: () => combi().enterTotalStake(50),
        read: stakes,
        after: [50],
      },
      {
        name: 'several singles',
        type: Type.Single,
        odds: [2, 2, 2],
        enter: () => single().enterTotalStake(30),
        read: stakes,
        after: [10, 10],
      },
    ])('stay the same for the bets that the sportsbook still offers: $name', async ({ type, odds, enter, ...the }) => {
      await slip.start();
      for (const way of ['validation', 'restart'] as const) {
        await slip.holds(type, odds);
        enter();
        await lose(way, [1]);
        TestBed.inject(BetsService).announce(BetsReason.Update);
        await vi.advanceTimersByTimeAsync(500);
        expect(the.read()).toEqual(the.after);
        TestBed.inject(BetsService).clearBets();
      }
    });

    it('leave no option chosen in a system that has lost a bet', async () => {
      await slip.start();
      await slip.holds(Type.System, [2, 2, 2]);
      const system = TestBed.inject(TypeSystemService);
      system.selectSystem(1, true);
      system.enterTotalStake(30);
      for (const lost of [[1], []]) {
        await lose('restart', lost);
        expect(TestBed.inject(TypeSystemService).playedSystems()).toEqual([]);
      }
    });
  });

  describe('of a combination', () => {
    interface Case {
      name: string;
      odds: number[];
      payout?: [number, number];
      enter: (combi: TypeCombiService) => void;
      totalOdds: number;
      stake: number;
      win?: number;
    }
    it.each<Case>([
      {
        name: 'a total',
        odds: [1.5, 2.37],
        enter: (c) => c.enterTotalStake(10),
        totalOdds: 3.56,
        stake: 10,
        win: 31.33,
      },
      {
        name: 'a total with winnings above the payout threshold',
        odds: [1.5, 2.37],
        payout: [0.1, 300],
        enter: (c) => c.enterTotalStake(100),
        totalOdds: 3.56,
        stake: 100,
        win: 281.95,
      },
      {
        name: 'wanted winnings',
        odds: [1.5, 2.37],
        enter: (c) => c.enterPossWinning(100),
        totalOdds: 3.56,
        stake: 31.9,
      },
      {
        name: 'a total with winnings below the payout threshold',
        odds: [1.85, 2.1],
        payout: [0.1, 2280],
        enter: (c) => c.enterTotalStake('10.00 PLN'),
        totalOdds: 3.89,
        stake: 10,
        win: 34.23,
      },
      {
        name: 'wanted winnings below the payout threshold',
        odds: [1.85, 2.1],
        payout: [0.1, 2280],
        enter: (c) => c.enterPossWinning(50),
        totalOdds: 3.89,
        stake: 14.6,
        win: 49.99,
      },
      {
        name: 'wanted winnings above the payout threshold',
        odds: [2, 3.5],
        payout: [0.1, 2280],
        enter: (c) => c.enterPossWinning(2772),
        totalOdds: 7,
        stake: 500,
        win: 2772,
      },
    ])('are right for $name', async ({ odds, payout, enter, totalOdds, stake, win }) => {
      if (payout) Object.assign(slip.settings, taxed(...payout));
      await slip.start();
      await slip.holds(Type.Combi, odds);
      const combi = TestBed.inject(TypeCombiService);
      enter(combi);
      expect(combi.totalOdds().decimal).toBe(totalOdds);
      expect(combi.totalStake()).toBe(stake);
      if (win) expect(combi.possWinning()).toBeCloseTo(win, 2);
    });

    it("have total odds whose fraction isn't reduced", async () => {
      await slip.start();
      slip.offers(1, { fractional: '1/2' });
      slip.offers(2, { fractional: '6/4' });
      slip.tap(1);
      slip.tap(2);
      expect(TestBed.inject(TypeCombiService).totalOdds().fractional).toBe('30/8');
    });

    it('follow the odds to reach wanted winnings, but only in the visible tab', async () => {
      await slip.start();
      await slip.holds(Type.Combi, [2, 2]);
      const combi = TestBed.inject(TypeCombiService);
      combi.enterPossWinning(88);
      expect(combi.totalStake()).toBe(25);
      const hidden = vi.spyOn(document, 'hidden', 'get');
      for (const [isHidden, stake] of [
        [true, 25],
        [false, 12.5],
      ] as const) {
        hidden.mockReturnValue(isHidden);
        TestBed.inject(BetsService).updateBet(1, { selection: { rate: { decimal: 4, fractional: '3/1' } } });
        await vi.advanceTimersByTimeAsync(500);
        expect(combi.totalStake()).toBe(stake);
      }
    });

    it('for wanted winnings stay the same while a bet is suspended', async () => {
      await slip.start();
      await slip.holds(Type.Combi, [2, 3]);
      const combi = TestBed.inject(TypeCombiService);
      combi.enterPossWinning(1000);
      for (const isSuspended of [true, false]) {
        suspend(1, isSuspended);
        await vi.advanceTimersByTimeAsync(500);
        expect(combi.totalStake()).toBe(189.38);
      }
    });
  });

  describe('of systems', () => {
    const labels = (system: TypeSystemService) =>
      system
        .systems()
        .map(({ combinations }) =>
          combinations.map((bets) => bets.map(({ selection }) => 'ABCD'[selection.id - 1]).join('')).join(' '),
        );

    it.each([
      { name: 'three bets', odds: 3, bankers: [], expected: ['A B C', 'AB AC BC', 'ABC'] },
      { name: 'a banker', odds: 4, bankers: [2], expected: ['B', 'AB BC BD', 'ABC ABD BCD', 'ABCD'] },
      { name: 'two bankers', odds: 3, bankers: [1, 2], expected: ['', 'AB', 'ABC'] },
      { name: 'a suspended bet', odds: 3, bankers: [], suspended: 3, expected: ['A B C', 'AB AC BC', 'ABC'] },
      { name: 'a suspended banker', odds: 3, bankers: [3], suspended: 3, expected: ['C', 'AC BC', 'ABC'] },
      { name: 'a banker in conflict', odds: 3, bankers: [1], conflict: 1, expected: ['A', 'AB AC', 'ABC'] },
    ])('cover the right combinations with $name', async ({ odds, bankers, suspended, conflict, expected }) => {
      await slip.start();
      await slip.holds(Type.System, Array<number>(odds).fill(2));
      for (const id of bankers) TestBed.inject(BetsService).toggleBanker(id);
      if (suspended) suspend(suspended, true);
      const conflicts = conflict ? [{ conflictedSelection: conflict }] : [];
      await slip.validated([{ selections: [1, 2], conflicts, limit: -1 }]);
      expect(labels(TestBed.inject(TypeSystemService))).toEqual(expected);
    });

    interface Case {
      name: string;
      chosen: number[];
      enter: (system: TypeSystemService) => void;
      stakes: number[];
      total: number;
    }
    it.each<Case>([
      {
        name: 'a total split over four combinations',
        chosen: [1, 2],
        enter: (s) => s.enterTotalStake(10),
        stakes: [2.5, 2.5],
        total: 10,
      },
      {
        name: 'a total split over three combinations',
        chosen: [1],
        enter: (s) => s.enterTotalStake(10),
        stakes: [3.33],
        total: 9.99,
      },
      {
        name: 'a total typed before an option is chosen',
        chosen: [],
        enter: (s) => s.enterTotalStake(10),
        stakes: [],
        total: 10,
      },
      { name: 'a stake per combination', chosen: [1], enter: (s) => s.enterStakePerBet(2), stakes: [2], total: 6 },
      { name: "a row's total", chosen: [], enter: (s) => s.enterSystemTotal(12, 1), stakes: [4], total: 12 },
      {
        name: "a row's own stake beside a common one",
        chosen: [1],
        enter: (s) => {
          s.enterStakePerBet(5);
          s.selectSystem(0, true);
          s.enterSystemStake(1, 2);
        },
        stakes: [5, 5, 1],
        total: 31,
      },
      {
        name: 'a typed total after an option was deselected',
        chosen: [1, 2],
        enter: (s) => {
          s.enterTotalStake(10);
          s.selectSystem(1, false);
        },
        stakes: [10],
        total: 10,
      },
      {
        name: 'a row whose stake was cleared',
        chosen: [1],
        enter: (s) => {
          s.enterSystemStake(4, 1);
          s.enterSystemStake('', 1);
        },
        stakes: [],
        total: 0,
      },
    ])('are right for $name', async ({ chosen, enter, stakes, total }) => {
      await slip.start();
      await slip.holds(Type.System, [2, 2, 2]);
      const system = TestBed.inject(TypeSystemService);
      for (const index of chosen) system.selectSystem(index, true);
      enter(system);
      expect(system.playedSystems().map(({ stakePerBet }) => stakePerBet)).toEqual(stakes);
      expect(system.totalStake()).toBe(total);
    });

    it.each([
      { name: "a row's total", enter: (s: TypeSystemService) => s.enterSystemTotal(30, 1) },
      {
        name: 'a total followed by "maks" without a limit',
        enter: (s: TypeSystemService) => (s.enterTotalStake(30), s.onBetMax()),
      },
    ])('keep $name, typed while a bet is suspended, once the bet is open again', async ({ enter }) => {
      await slip.start();
      await slip.holds(Type.System, [2, 2, 2]);
      const system = TestBed.inject(TypeSystemService);
      system.selectSystem(1, true);
      suspend(3, true);
      enter(system);
      for (const isSuspended of [true, false]) {
        suspend(3, isSuspended);
        expect(system.totalStake()).toBe(30);
      }
    });

    it('have possible winnings from the smallest combination to all of them', async () => {
      await slip.start();
      await slip.holds(Type.System, [1.5, 2, 3]);
      const system = TestBed.inject(TypeSystemService);
      system.selectSystem(1, true);
      system.enterStakePerBet(2);
      expect(system.totalStakeWithTax()).toBe(5.28);
      expect(system.possMinWinnings()).toBeCloseTo(5.28, 2);
      expect(system.possMaxWinnings()).toBeCloseTo(23.76, 2);
    });

    it('are reported if a combination wins less than it costs', async () => {
      await slip.start();
      await slip.holds(Type.System, [1.05, 3]);
      const system = TestBed.inject(TypeSystemService);
      system.enterSystemStake(1, 0);
      const [first] = system.systems();
      expect(first?.minPossWin).toBe(1.05);
      expect(first && system.isPossibleWinBelowStake(first)).toBe(true);
    });

    it('are split over 255 combinations at once', async () => {
      await slip.start();
      await slip.holds(Type.System, Array<number>(8).fill(1.5));
      const system = TestBed.inject(TypeSystemService);
      system.selectAll(true);
      system.enterTotalStake(510);
      expect(system.systems().map(({ combinations }) => combinations.length)).toEqual([8, 28, 56, 70, 56, 28, 8, 1]);
      expect([system.systems()[0]?.stakePerBet, system.totalStake()]).toEqual([2, 510]);
    });
  });
});
