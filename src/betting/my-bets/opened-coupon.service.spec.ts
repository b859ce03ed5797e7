import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, EMPTY } from 'rxjs';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { WebsocketService } from '../../core/live/websocket.service';
import { UserType } from '../../records/account.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { PlayerSession } from '../../session/player-session';
import { coupon } from './my-bets.fixture';
import { OpenedCoupon } from './opened-coupon.service';

function setUp(userType: UserType | null) {
  const changePage = vi.fn();
  const session = { isLoggedIn: new BehaviorSubject(!!userType), lastLoginAt$: EMPTY, userType };
  TestBed.configureTestingModule({
    providers: [
      OpenedCoupon,
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: AuthorizationService, useValue: session },
      { provide: DialogOutletService, useValue: { changePage } },
      { provide: NavigationService, useValue: {} },
      { provide: WebsocketService, useValue: { myBet$: EMPTY } },
    ],
  });
  const players = TestBed.inject(PlayerSession);
  if (userType) players.identify('who is there');
  const opened = TestBed.inject(OpenedCoupon);
  const open = (id: number) => {
    const { uuid } = coupon(id);
    opened.open(uuid);
    TestBed.inject(HttpTestingController)
      .expectOne(({ url }) => url.endsWith(uuid))
      .flush(coupon(id));
  };
  return { changePage, open, opened, players };
}

it.each([
  { who: 'a player', userType: UserType.player, isKept: false },
  { who: 'a cashier', userType: UserType.merchant, isKept: false },
  { who: "a terminal's own login", userType: UserType.terminal, isKept: true },
  { who: 'a guest', userType: null, isKept: true },
])('when $who goes, the coupon stays: $isKept', ({ userType, isKept }) => {
  const { changePage, open, opened, players } = setUp(userType);
  open(1);
  players.change();
  expect([!!opened.coupon(), changePage.mock.calls.length]).toEqual([isKept, isKept ? 0 : 1]);
});

it("a refused cash-out isn't told over another coupon", () => {
  const { open, opened } = setUp(UserType.player);
  open(1);
  const left = opened.coupon()!;
  open(2);
  opened.refuseEarly(left, { detail: 'Oferta wygasła' });
  expect(opened.cashoutError()).toBeUndefined();
  opened.refuseEarly(opened.coupon()!, { detail: 'Oferta wygasła' });
  expect(opened.cashoutError()).toBeDefined();
});
