import { TestBed } from '@angular/core/testing';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { terminalHost } from '../../../native/terminal-host';
import { AuthorizationService } from '../../../session/authorization.service';
import { LoginService } from '../../../session/login.service';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { PaymentService } from '../payment.service';
import { CashvioDepositComponent } from './cashvio-deposit.component';

it.each([
  { deposit: "a customer's voucher that a cashier has scanned", isCashier: true, isPaid: true, times: 1 },
  { deposit: 'a voucher that was not paid', isCashier: true, isPaid: false, times: 0 },
  { deposit: "a voucher into a terminal's credit", isCashier: false, isPaid: true, times: 0 },
  {
    deposit: "a deposit form's next step",
    isCashier: true,
    isPaid: true,
    iframeSrc: 'https://provider.test',
    times: 0,
  },
])('the cash drawer opens $times times for $deposit', ({ isCashier, isPaid, iframeSrc, times }) => {
  const open = (terminalHost.TerminalFiscalDrawerOpen = vi.fn());
  const session = { isLoggedInAsMerchant: () => isCashier, intervalBalanceRequest: vi.fn(), userType: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthorizationService, useValue: session },
      { provide: LoginService, useValue: {} },
      { provide: NavigationService, useValue: { getNavigationData: vi.fn() } },
      { provide: PaymentService, useValue: { postCashvioDepositMethod: vi.fn() } },
      { provide: SnackbarService, useValue: { show: vi.fn() } },
    ],
  });
  const view = TestBed.createComponent(CashvioDepositComponent);
  view.componentRef.setInput('iframeSrc', iframeSrc);
  view.detectChanges();
  view.componentInstance.runAction(isPaid ? 'SessionSucceeded' : 'UserLeftSession', {});
  delete terminalHost.TerminalFiscalDrawerOpen;
  expect(open).toHaveBeenCalledTimes(times);
});
