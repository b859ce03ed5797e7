import { TestBed } from '@angular/core/testing';
import { type Observable, of, switchMap, throwError, timer } from 'rxjs';
import { BonusService } from '../../bonus/bonus.service';
import { UNKNOWN_CHANGE } from '../../../session/commands';
import { PlayerSession } from '../../../session/player-session';
import { hashOf } from '../../../session/shared-login.service';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { Command } from '../../../core/requests/command';
import { withoutKeys } from '../../../core/requests/command.fixture';
import { Type, oddsChangeState } from '../../../records/betslip.enums';
import { BetslipFixture } from './betslip.fixture';
import { BetslipSettingsService } from './money/betslip-settings.service';
import { TypeCombiService } from './types/type-combi.service';
import { UserService } from './user.service';

const { None, AcceptAny, AcceptHigher } = oddsChangeState;

describe("the betslip's player", () => {
  let slip: BetslipFixture;
  let user: UserService;
  beforeEach(async () => {
    withoutKeys();
    vi.useFakeTimers();
    localStorage.clear();
    slip = new BetslipFixture();
    slip.client = {
      odds_betslip_behavior: 'accept_higher',
      balance: {
        bonus_code: 'B',
        bonus_win_multiplier: 2,
        bonus_money: 20,
        real_money: 0,
        currency_code: 'PLN',
        bonus_expire: '2099-01-01T00:00:00Z',
      },
    };
    await slip.start();
    user = TestBed.inject(UserService);
    slip.isLoggedIn.next(true);
    await slip.settle();
  });
  afterEach(() => vi.useRealTimers());

  it('uses a bonus only by choice, and the choice outlives a used bonus', async () => {
    const bonus = TestBed.inject(BonusService);
    expect(user.multiplier()).toBe(1);
    bonus.toggle();
    expect([user.multiplier(), user.bonusMoney(), user.isActivMultiplier()]).toEqual([2, 20, true]);
    bonus.disableBonus();
    await slip.settle();
    expect([user.multiplier(), localStorage.getItem('bonus')]).toEqual([
      1,
      `{"isActive":"true","player":"${hashOf('gracz')}"}`,
    ]);
  });

  it.each([{ bonus_win_multiplier: 1 }, { bonus_money: 0 }])('has no win multiplier with %j', async (other) => {
    slip.client = { ...slip.client, balance: { ...slip.client.balance, ...other } };
    slip.isLoggedIn.next(true);
    await slip.settle();
    expect(TestBed.inject(BonusService).bonus()).toBeNull();
  });

  it("never sees the previous player's bonus and odds policy", async () => {
    TestBed.inject(BonusService).toggle();
    expect(user.oddsChange()).toBe(AcceptHigher);
    slip.client = {
      ...slip.client,
      odds_betslip_behavior: 'none',
      balance: { ...slip.client.balance, bonus_code: '' },
    };
    const session = TestBed.inject(PlayerSession);
    session.change();
    slip.isLoggedIn.next(false);
    expect([user.oddsChange(), user.multiplier()]).toEqual([None, 1]);
    session.change('premia');
    slip.isLoggedIn.next(true);
    await slip.settle();
    expect([user.oddsChange(), user.multiplier()]).toEqual([None, 1]);
  });

  it("doesn't stake his bonus just because the previous player on the device chose to", async () => {
    const session = TestBed.inject(PlayerSession);
    const logIn = async (player: string) => {
      session.change(player);
      slip.isLoggedIn.next(true);
      await slip.settle();
    };
    await logIn('gracz');
    TestBed.inject(BonusService).toggle();
    expect(user.multiplier()).toBe(2);
    await logIn('premia');
    expect([user.multiplier(), TestBed.inject(BonusService).bonus()?.bonusMoney]).toEqual([1, 20]);
    await logIn('gracz');
    expect(user.multiplier()).toBe(2);
  });

  it('loses the bonus when it expires, whatever is on the screen', async () => {
    const balance = { ...slip.client.balance, bonus_expire: new Date(Date.now() + 25_000).toISOString() };
    slip.client = { ...slip.client, balance };
    TestBed.inject(BonusService).toggle();
    await TestBed.inject(BonusService).reload();
    await vi.advanceTimersByTimeAsync(24_000);
    expect(user.multiplier()).toBe(2);
    await vi.advanceTimersByTimeAsync(2_000);
    expect(user.multiplier()).toBe(1);
  });

  it('is loaded again if the first requests fail, and so are the settings', async () => {
    localStorage.clear();
    TestBed.resetTestingModule();
    slip = new BetslipFixture();
    slip.isOnline = false;
    slip.client = { ...slip.client, odds_betslip_behavior: 'accept_any' };
    await slip.start();
    slip.isLoggedIn.next(true);
    await vi.advanceTimersByTimeAsync(5_000);
    slip.isOnline = true;
    await vi.advanceTimersByTimeAsync(10_000);
    expect(TestBed.inject(UserService).oddsChange()).toBe(AcceptAny);
    expect(TestBed.inject(BetslipSettingsService).getMinimumStake()).toBe(2);
  });

  it('is loaded again when he returns: an odds policy chosen elsewhere applies, a new bonus replaces no stake', async () => {
    const { client } = slip;
    TestBed.inject(BonusService).toggle();
    slip.client = { ...client, balance: { ...client.balance, bonus_code: '' } };
    slip.isLoggedIn.next(true);
    await slip.holds(Type.Combi, [2, 3]);
    const combi = TestBed.inject(TypeCombiService);
    combi.enterTotalStake(50);
    slip.client = { ...client, odds_betslip_behavior: 'accept_any' };
    for (const hidden of [true, false]) {
      vi.spyOn(document, 'hidden', 'get').mockReturnValue(hidden);
      document.dispatchEvent(new Event('visibilitychange'));
    }
    await slip.settle();
    const { bonus, isActive } = TestBed.inject(BonusService);
    expect([user.oddsChange(), bonus()?.bonusMoney, isActive()]).toEqual([AcceptAny, 20, false]);
    expect(combi.totalStake()).toBe(50);
  });

  it('sees the odds policy that the sportsbook applies when saving another one fails', async () => {
    const shown = vi.spyOn(TestBed.inject(SnackbarService), 'show');
    const late = (answer: () => Observable<unknown>) => new Command(() => timer(100).pipe(switchMap(answer)));
    slip.setOddsChange
      .mockReturnValueOnce(late(() => of({})))
      .mockReturnValueOnce(late(() => throwError(() => new Error())));
    void user.saveOddsBetslipBehavior(AcceptHigher);
    void user.saveOddsBetslipBehavior(None);
    expect(user.oddsChange()).toBe(None);
    // In the meantime, the player changes his odds policy on another device.
    slip.client = { ...slip.client, odds_betslip_behavior: 'accept_any' };
    await vi.advanceTimersByTimeAsync(200);
    expect(user.oddsChange()).toBe(AcceptAny);
    expect(shown).toHaveBeenCalledExactlyOnceWith({ content: UNKNOWN_CHANGE });
  });

  it('sees an odds policy that was saved although the answer was lost', async () => {
    slip.client = { ...slip.client, odds_betslip_behavior: 'accept_any' };
    slip.setOddsChange.mockReturnValueOnce(new Command(() => throwError(() => new Error())));
    await user.saveOddsBetslipBehavior(AcceptAny);
    expect(user.oddsChange()).toBe(AcceptAny);
  });

  it.each([
    { who: 't', then: None, name: "doesn't let one customer of a terminal choose for the next" },
    { who: 'm', then: AcceptHigher, name: "keeps a cashier's choice" },
  ])('$name', async ({ who, then }) => {
    slip.userType.set(who);
    slip.setOddsChange.mockClear();
    slip.isLoggedIn.next(true);
    await slip.settle();
    expect(user.oddsChange()).toBe(then);
    expect(slip.setOddsChange.mock.calls).toEqual(then === None ? [['none']] : []);
  });

  it('has his own currency until he logs out', async () => {
    const settings = TestBed.inject(BetslipSettingsService);
    slip.currency.next('EUR');
    expect([settings.getCurrency(), settings.getMinimumStake()]).toEqual(['EUR', undefined]);
    slip.isLoggedIn.next(false);
    expect([settings.getCurrency(), settings.getMinimumStake()]).toEqual(['PLN', 2]);
  });
});
