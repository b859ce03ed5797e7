import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { LogoutService } from '../../account/login/logout/logout.service';
import { VouchersService } from '../../betting/receipts/vouchers.service';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { CashPayoutComponent } from './cash-payout.component';
import { CashPayoutService } from './cash-payout.service';

it.each([
  { who: 'a player can log out', isPlayer: true },
  { who: "the terminal's own account stays", isPlayer: false },
])('while a voucher waits for paper, $who', async ({ isPlayer }) => {
  const { app } = config;
  config.app = AppType.terminal;
  const logOut = vi.fn();
  const session = { isLoggedIn: of(true), isLoggedInAsTerminal: () => !isPlayer };
  const payout = { isSlow: () => false, isUnderWay: () => false };
  const vouchers = {
    isPrinting: () => false,
    waiting: () => [{ url: 'https://vouchers.test/1' }],
    unprintable: () => [],
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthorizationService, useValue: session },
      { provide: CashPayoutService, useValue: payout },
      { provide: LogoutService, useValue: { logOut } },
      { provide: VouchersService, useValue: vouchers },
    ],
  });
  const view = TestBed.createComponent(CashPayoutComponent);
  await view.whenStable();
  config.app = app;
  const buttons = [...(view.nativeElement as HTMLElement).querySelectorAll('button')];
  buttons.find(({ textContent }) => textContent === 'Wyloguj')?.click();
  expect(logOut).toHaveBeenCalledTimes(isPlayer ? 1 : 0);
});
