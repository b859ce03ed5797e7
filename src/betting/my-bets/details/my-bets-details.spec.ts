import { CUSTOM_ELEMENTS_SCHEMA, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { EMPTY } from 'rxjs';
import { SettingsService } from '../../../core/sportsbook/settings.service';
import { AuthorizationService } from '../../../session/authorization.service';
import { LoginInvitationComponent } from '../../../session/navigation/login-invitation.component';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { PlayerSession } from '../../../session/player-session';
import { hashOf } from '../../../session/shared-login.service';
import { DateTextPipe } from '../../../ui/pipes/date-text.pipe';
import { PrintersService } from '../../receipts/printers.service';
import { CouponService } from '../../receipts/receipt-queue.service';
import { VouchersService } from '../../receipts/vouchers.service';
import { coupon } from '../my-bets.fixture';
import { MyBetsService } from '../my-bets.service';
import { OpenedCoupon } from '../opened-coupon.service';
import { PayoutsService } from '../payout/payouts.service';
import { MyBetsDetailsComponent } from './my-bets-details.component';

const url = 'https://vouchers.test/7';

it.each([
  { who: 'its owner', player: 'gracz', owner: 'gracz', shows: 'Zapisz ten voucher' },
  {
    who: 'its owner, who saw it before his logout',
    player: 'gracz',
    owner: 'gracz',
    url: '',
    shows: 'był tu pokazany',
  },
  {
    who: 'nobody in particular',
    owner: 'gracz',
    shows: 'Wypłacono jako voucher. Zaloguj się, aby dowiedzieć się więcej',
  },
  { who: 'another player', player: 'premia', owner: 'gracz', shows: '' },
  { who: "a ticket's bearer", shows: 'Zapisz ten voucher' },
  { who: "a ticket's bearer who has logged in since", player: 'gracz', shows: 'Zapisz ten voucher' },
])('a win that was paid as a voucher shows to $who: "$shows"', async ({ player, owner, shows, ...voucher }) => {
  localStorage.clear();
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: AuthorizationService, useValue: { isLoggedIn: EMPTY, userType: signal(null) } },
      { provide: CouponService, useValue: { blocksSales: () => false } },
      { provide: MyBetsService, useValue: { scannedTicket: signal(undefined) } },
      { provide: NavigationService, useValue: {} },
      { provide: PayoutsService, useValue: { openOf: () => undefined, credited: () => undefined } },
      { provide: PrintersService, useValue: { canPrintThroughHost: false } },
      { provide: SettingsService, useValue: { getSettings: async () => ({}) } },
    ],
  });
  const opened = { coupon: () => coupon(7), open: vi.fn(), formerPlayer: vi.fn(), state: vi.fn(), cashedOut: vi.fn() };
  TestBed.overrideComponent(MyBetsDetailsComponent, {
    set: {
      imports: [DateTextPipe, LoginInvitationComponent],
      providers: [{ provide: OpenedCoupon, useValue: opened }],
      schemas: [CUSTOM_ELEMENTS_SCHEMA],
    },
  });
  TestBed.inject(VouchersService).add({ url, coupon: 7, owner: owner && hashOf(owner), ...voucher });
  if (player) TestBed.inject(PlayerSession).identify(player);
  const view = TestBed.createComponent(MyBetsDetailsComponent);
  await view.whenStable();
  const section = (view.nativeElement as HTMLElement).querySelector('.actions')!;
  expect(section.textContent.trim()).toEqual(shows && expect.stringContaining(shows));
  expect(!!section.querySelector('img')).toBe(shows.startsWith('Zapisz'));
});
