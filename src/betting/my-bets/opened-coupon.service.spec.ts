import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, EMPTY } from 'rxjs';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { WebsocketService } from '../../core/live/websocket.service';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { UserType } from '../../records/account.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { PlayerSession } from '../../session/player-session';
import { coupon } from './my-bets.fixture';
import { OpenedCoupon } from './opened-coupon.service';
import { PayoutsService } from './payout/payouts.service';

function setUp(userType: UserType | null) {
  const changePage = vi.fn();
  const notice = vi.fn();
  const session = {
    isLoggedIn: new BehaviorSubject(!!userType),
    userType: signal(userType),
    isLoggedInAsPlayer: () => session.userType() === UserType.player,
    infoResponseSubject$: EMPTY,
    intervalBalanceRequest: vi.fn(),
  };
  TestBed.configureTestingModule({
    providers: [
      OpenedCoupon,
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: AuthorizationService, useValue: session },
      { provide: DialogOutletService, useValue: { changePage } },
      { provide: NavigationService, useValue: {} },
      { provide: PayoutsService, useValue: { ended$: EMPTY } },
      { provide: SnackbarService, useValue: { show: notice } },
      { provide: WebsocketService, useValue: { myBet$: EMPTY } },
    ],
  });
  const players = TestBed.inject(PlayerSession);
  if (userType) players.identify('who is there');
  const opened = TestBed.inject(OpenedCoupon);
  const backend = TestBed.inject(HttpTestingController);
  const refuse = async (id: number) => {
    const refusal = { detail: 'Oferta wygasła' };
    backend.expectOne(({ url }) => url.endsWith(`cashout/CODE${id}`)).flush(refusal, { status: 400, statusText: '' });
    await new Promise((resolve) => setTimeout(resolve));
  };
  const open = (id: number) => {
    const { uuid } = coupon(id);
    opened.open(uuid);
    backend.expectOne(({ url }) => url.endsWith(`details/${uuid}`)).flush(coupon(id));
  };
  return { backend, changePage, notice, open, opened, players, refuse, session };
}

it.each([
  { who: 'a player', userType: UserType.player, isKept: false },
  { who: 'a cashier', userType: UserType.merchant, isKept: false },
  { who: "a terminal's own login", userType: UserType.terminal, isKept: true },
  { who: 'a guest', userType: null, isKept: true },
])('when $who leaves, the coupon stays on the page: $isKept', ({ userType, isKept }) => {
  const { changePage, open, opened, players } = setUp(userType);
  open(1);
  TestBed.tick();
  players.change();
  expect([!!opened.coupon(), changePage.mock.calls.length]).toEqual([isKept, isKept ? 0 : 1]);
});

it('going back to a coupon that another player has opened shows it only if its ticket was scanned', () => {
  const { backend, open, opened, players, session } = setUp(UserType.player);
  open(1);
  session.userType.set(null);
  players.change();
  const { uuid } = coupon(1);
  opened.open(uuid);
  backend.expectNone(({ url }) => url.endsWith(uuid));
  expect(opened.formerPlayer()).toBeTruthy();
  opened.open(uuid, true);
  backend.expectOne(({ url }) => url.endsWith(uuid)).flush(coupon(1));
  expect([opened.coupon()?.uuid, opened.formerPlayer()]).toEqual([uuid, undefined]);

  players.identify('who is there');
  opened.open(uuid);
  backend.expectOne(({ url }) => url.endsWith(uuid));
});

it("the refusal of a cash-out isn't shown on another coupon's page", async () => {
  const { open, opened, refuse, notice } = setUp(UserType.player);
  open(1);
  void opened.cashOut(10);
  open(2);
  await refuse(1);
  expect([opened.cashoutError(), notice.mock.calls.length]).toEqual([undefined, 1]);
  void opened.cashOut(10);
  await refuse(2);
  expect(opened.cashoutError()).toEqual({ detail: 'Oferta wygasła' });
});
