/*
 * Tests how the active bet type, the stakes and the error banners react together to taps, typed
 * amounts and answers of the validation. A fixture plays the player and the backend: a test taps
 * bets, then answers the waiting request or makes it fail, and reads the result from the services'
 * signals. The clock is fake, so delays and the ten seconds of a banner pass only when a test
 * advances the time. An expectation that comes before the answer therefore checks the state in
 * between, and moving it below the answer changes its meaning.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { ErrorsService } from '../../errors/errors.service';
import { SnackbarService } from '../../../../core/messages/snackbar.service';
import { Type, eError } from '../../../../records/betslip.enums';
import { ToggleService } from '../../toggle.service';
import { BetslipFixture } from '../betslip.fixture';
import { BetsService } from '../bets/bets.service';
import { BetslipSettingsService } from '../money/betslip-settings.service';
import { TypeCombiService } from './type-combi.service';
import { TypeSingleService } from './type-single.service';
import { TypeSystemService } from './type-system.service';
import { TypeService } from './type.service';

describe('bet types', () => {
  let slip: BetslipFixture;
  let types: TypeService;
  beforeEach(async () => {
    // The clock must be fake before the fixture starts, or timers created during the start would
    // run in real time. The storage is cleared because the type services keep stakes and typed
    // amounts there.
    vi.useFakeTimers();
    localStorage.clear();
    slip = await new BetslipFixture().start();
    types = TestBed.inject(TypeService);
  });
  afterEach(() => vi.useRealTimers());

  const visible = () =>
    TestBed.inject(ErrorsService)
      .errors()
      .flatMap(({ id, visible }) => (visible ? [id] : []));
  const conflicts = [{ conflictedSelection: 1 }, { conflictedSelection: 2 }];

  it('change to a combination with the second bet, and keep the typed total', async () => {
    slip.tap(1);
    await slip.validated();
    TestBed.inject(TypeSingleService).enterTotalStake(10);
    slip.tap(2);
    // The tap alone doesn't change the type. The combination becomes active once the validation of
    // both bets has been answered.
    expect(types.activeType()).toBe(Type.Single);
    expect(await slip.validated()).toEqual(['single/?selections=1,2', 'combi/?selections=1,2']);
    expect(types.activeType()).toBe(Type.Combi);
    expect(TestBed.inject(TypeCombiService).totalStake()).toBe(10);

    // A choice of singles by the player outlasts the third bet. Tapping 3 and 2 again removes
    // them, and with one bet left, combination and system are disabled because both need at least
    // two.
    types.onChangeActiveType(Type.Single);
    slip.tap(3);
    await slip.validated();
    expect(types.activeType()).toBe(Type.Single);
    slip.tap(3);
    slip.tap(2);
    expect(types.typeStates().map(({ disabled }) => disabled)).toEqual([false, true, true]);
  });

  // The table is built before `beforeEach` runs, so the actions are functions that read `types`
  // and `slip` later. Of the three actions, only the choice of singles stops the pending change to
  // a combination.
  it.each([
    { meanwhile: 'opens the betslip', act: () => TestBed.inject(ToggleService).toggle(true), type: Type.Combi },
    { meanwhile: 'chooses singles', act: () => types.onChangeActiveType(Type.Single), type: Type.Single },
    { meanwhile: 'picks a third bet', act: () => slip.tap(3), type: Type.Combi },
  ])('end as type $type when the player $meanwhile before two bets are validated', async ({ act, type }) => {
    slip.tap(1);
    await slip.validated();
    slip.tap(2);
    // The request for two bets stays unanswered here, so that `act` happens while the validation
    // is under way.
    await slip.settle();
    act();
    await slip.validated();
    expect(types.activeType()).toBe(type);
  });

  it.each([
    { meanwhile: 'nothing', act: () => undefined, type: Type.Combi },
    { meanwhile: 'singles', act: () => types.onChangeActiveType(Type.Single), type: Type.Single },
  ])(
    'change to type $type with the third bet if the validation of two failed and $meanwhile was chosen',
    async (one) => {
      slip.tap(1);
      await slip.validated();
      TestBed.inject(TypeSingleService).enterTotalStake(50);
      slip.tap(2);
      await slip.settle();
      // Earlier requests may have been cancelled by later ones, and a cancelled request can't be
      // answered.
      const asked = slip.backend.match(({ url }) => url.includes('/validate/')).find(({ cancelled }) => !cancelled);
      asked?.flush(null, { status: 502, statusText: '' });
      await slip.validated();
      expect(types.activeType()).toBe(Type.Single);
      // The failed validation left the type at single. The third bet gives the change another
      // chance, unless the player has chosen singles in the meantime.
      one.act();
      slip.tap(3);
      await slip.validated();
      expect(types.activeType()).toBe(one.type);
      if (one.type === Type.Combi) expect(TestBed.inject(TypeCombiService).totalStake()).toBe(50);
    },
  );

  it('pass on a total only if it was typed last', async () => {
    await slip.holds(Type.Combi, [2, 3]);
    const [single, combi] = [TestBed.inject(TypeSingleService), TestBed.inject(TypeCombiService)];
    combi.enterTotalStake(100);
    types.onChangeActiveType(Type.Single);
    single.enterStakePerBet(5);
    // Bet 1 is removed before bet 3 is added, so the betslip holds one bet in between. The
    // combination then comes back, but without the earlier 100, because a stake per bet was typed
    // last.
    slip.tap(1);
    slip.tap(3);
    await slip.validated();
    expect([types.activeType(), combi.totalStake()]).toEqual([Type.Combi, 0]);

    combi.enterTotalStake(50);
    // One bet remains, so the type falls back to single without an answer from the backend, and
    // the whole 50 goes to that bet.
    slip.tap(3);
    await vi.advanceTimersByTimeAsync(500);
    expect([types.activeType(), single.totalStake()]).toEqual([Type.Single, 50]);
  });

  it('pass on a total as it was typed, not as it was split', async () => {
    await slip.holds(Type.Single, [2, 2, 2]);
    const system = TestBed.inject(TypeSystemService);
    // Three equal stakes in whole cents can't make 10: 3 × 3.33 is 9.99.
    TestBed.inject(TypeSingleService).enterTotalStake(10);
    types.onChangeActiveType(Type.System);
    // Index 1 is "2 of 3" with three combinations, index 2 is "3 of 3" with one. The typed 10
    // gives 10 / 4 = 2.50 per combination, so 7.50 + 2.50 = 10.
    system.selectSystem(1, true);
    system.selectSystem(2, true);
    expect(system.totalStake()).toBe(10);
  });

  it('stay single for bets in conflict, which are marked for ten seconds when another type is refused', async () => {
    slip.tap(1);
    slip.tap(2);
    await slip.validated({ conflicts });
    expect(types.activeType()).toBe(Type.Single);
    // A conflict alone shows no banner, since singles remain possible.
    expect(visible()).toEqual([]);
    types.onChangeActiveType(Type.Combi);
    expect(types.activeType()).toBe(Type.Single);
    expect([visible(), TestBed.inject(BetsService).hasBetsError()]).toEqual([[eError.Conflict], true]);
    await vi.advanceTimersByTimeAsync(10_000);
    expect([visible(), TestBed.inject(BetsService).hasBetsError()]).toEqual([[], false]);
  });

  it('show the banner about a suspended bet while it is suspended, and for ten seconds after a refusal', async () => {
    await slip.holds(Type.Combi, [2, 3]);
    const suspend = async (isSuspended: boolean) => {
      TestBed.inject(BetsService).change(({ selection }) =>
        selection.id === 1 ? { selection: { isSuspended } } : undefined,
      );
      await slip.settle();
      return visible();
    };
    expect([await suspend(true), await suspend(false)]).toEqual([[eError.Suspended], []]);

    // The refusal's ten seconds end while the bet is still suspended, so the banner stays. In the
    // second round the bet opens again first, and the banner stays until the ten seconds are over.
    TestBed.inject(ErrorsService).showError(eError.Suspended, true);
    await suspend(true);
    await vi.advanceTimersByTimeAsync(10_000);
    await slip.settle();
    expect(visible()).toEqual([eError.Suspended]);
    TestBed.inject(ErrorsService).showError(eError.Suspended, true);
    expect(await suspend(false)).toEqual([eError.Suspended]);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(visible()).toEqual([]);
  });

  it('refuse a system with a live bet', async () => {
    slip.offers(2, { isLive: true });
    await slip.holds(Type.Combi, [2]);
    slip.tap(2);
    await slip.validated();
    // A live bet disables only the system, so the combination stays active.
    types.onChangeActiveType(Type.System);
    expect([types.activeType(), visible()]).toEqual([Type.Combi, [eError.LiveBetsSystem]]);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(visible()).toEqual([]);
  });

  it('send the options and bankers of a system to be validated', async () => {
    await slip.holds(Type.System, [2, 2, 2, 2]);
    const bets = TestBed.inject(BetsService);
    bets.toggleBanker(2);
    bets.toggleBanker(4);
    bets.updateBet(4, { selection: { isSuspended: true } });
    // Variants belong to an option by their number of selections. Two of them have size 2: the
    // lower limit, 50, counts, and one conflict is enough to mark the option. Sizes 1 and 4 get no
    // variant and keep -1, which means no limit.
    const variants = [
      { selections: [1, 2], conflicts: [], limit: 80 },
      { selections: [2, 3], conflicts, limit: 50 },
      { selections: [1, 2, 3], conflicts: [], limit: -1 },
    ];
    expect(await slip.validated(variants)).toEqual(['system/?selections=1,2,3,4&variants=1,2,3,4&bankers=2']);
    const systems = TestBed.inject(TypeSystemService).systems();
    expect(systems.map(({ limit, conflict }) => [limit, conflict])).toEqual([
      [-1, false],
      [50, true],
      [-1, false],
      [-1, false],
    ]);
  });

  it("end a system option's stake limit once no combination has one, unless the answer leaves the option out", async () => {
    await slip.holds(Type.System, [2, 2, 2]);
    // The promise isn't awaited, because the answer that settles it comes from the next step.
    void types.validateSelections();
    await slip.validated([
      { selections: [1, 2], limit: 50 },
      { selections: [1, 2, 3], limit: 40 },
    ]);
    const limits = () =>
      TestBed.inject(TypeSystemService)
        .systems()
        .map(({ limit }) => limit);
    expect(limits()).toEqual([-1, 50, 40]);
    void types.validateSelections();
    // Size 2 is answered with 0, which ends its limit of 50. Size 3 is absent from the answer and
    // keeps 40.
    await slip.validated([{ selections: [2, 3], limit: 0 }]);
    expect(limits()).toEqual([-1, -1, 40]);
  });

  it('drop bets that the sportsbook no longer offers, and use its tax until the settings are read again', async () => {
    slip.tap(1);
    slip.tap(2);
    slip.tap(3);
    const tell = vi.spyOn(TestBed.inject(SnackbarService), 'show');
    // Bet 2 is dropped, so its limit of 5 has no effect. Bet 1 has no entry and ends up with
    // `null`.
    await slip.validated({ missedSelections: [2], customTax: 0.05, limits: { 2: 5, 3: 40 } });
    expect(tell).toHaveBeenCalledOnce();
    const settings = TestBed.inject(BetslipSettingsService);
    const bets = TestBed.inject(BetsService).bets();
    expect(bets.map(({ selection }) => [selection.id, selection.limit])).toEqual([
      [1, null],
      [3, 40],
    ]);
    expect(settings.getTax()).toBe(0.05);
    // A tax that isn't a number is ignored, and the previous 0.05 stays.
    await slip.validated({ customTax: 'x' });
    expect(settings.getTax()).toBe(0.05);
    slip.isLoggedIn.next(false);
    await slip.settle();
    expect(settings.getTax()).toBe(0.12);
  });

  it('clear the marks of a conflict once one of its bets was removed, even if the validation fails', async () => {
    await slip.holds(Type.Combi, [2, 2, 2]);
    void types.validateSelections();
    await slip.validated({ conflicts });
    const bets = TestBed.inject(BetsService);
    expect(bets.hasBetsError()).toBe(true);
    bets.deleteBetId(1);
    await slip.settle();
    const [request] = slip.backend.match(({ url }) => url.includes('validate'));
    // The failed answer brings no new verdict, so the marks must disappear because of the removal
    // itself.
    request?.flush(null, { status: 500, statusText: '' });
    expect([bets.hasBetsError(), visible()]).toEqual([false, []]);
  });

  it('apply only the last of several validations, and report a failed one', async () => {
    const snacks = new Subject<unknown>();
    const shown = vi.fn();
    snacks.subscribe(shown);
    TestBed.inject(SnackbarService).getMessage().subscribe(snacks);
    slip.tap(1);
    await slip.settle();
    const first = types.validateSelections();
    // Settling between the calls lets a validation start before the next one replaces it.
    await slip.settle();
    const second = types.validateSelections();
    await slip.settle();
    const open = slip.backend.match(({ url }) => url.includes('validate')).filter(({ cancelled }) => !cancelled);
    expect(open).toHaveLength(1);
    open[0]?.flush(null, { status: 500, statusText: '' });
    // The replaced validation also ends with `false` instead of staying pending, but only the
    // failed one shows a message.
    expect(await Promise.all([first, second])).toEqual([false, false]);
    expect(shown).toHaveBeenCalledExactlyOnceWith({ content: 'connection-problem' });
  });
});
