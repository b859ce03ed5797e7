import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { of } from 'rxjs';
import { AnonymousBetService } from '../../betting/betslip/services/e-betslip/anonymous-bet.service';
import { MyBetsService } from '../../betting/my-bets/my-bets.service';
import { CouponService } from '../../betting/receipts/receipt-queue.service';
import { AuthorizationService } from '../../session/authorization.service';
import { TerminalBlockService } from '../terminal-block/terminal-block.service';
import { QrcodeScannerViewComponent } from './qrcode-scanner-view.component';

const VOUCHER = 'A'.repeat(24);
const MISTYPED = 'NOSUCHCOUPON';

it.each([
  { what: "forgets a voucher's code that a terminal without paper refuses", code: VOUCHER, isFull: false, left: '' },
  { what: 'forgets whatever a blocked terminal refuses', code: MISTYPED, isFull: true, left: '' },
  { what: 'keeps a mistyped code for its correction', code: MISTYPED, isFull: false, left: MISTYPED },
])('the field $what', async ({ code, isFull, left }) => {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: AnonymousBetService, useValue: {} },
      { provide: AuthorizationService, useValue: { isLoggedInAsTerminal: () => true } },
      { provide: CouponService, useValue: { blocksSales: () => true } },
      { provide: MyBetsService, useValue: { getDataByUuid: () => of({}) } },
      { provide: TerminalBlockService, useValue: { isOn: isFull, releaseRefused: of() } },
    ],
  });
  const view = TestBed.createComponent(QrcodeScannerViewComponent);
  const page = view.nativeElement as HTMLElement;
  await view.whenStable();
  const field = page.querySelector('input')!;
  field.value = code;
  page.querySelector('form')!.requestSubmit();
  await view.whenStable();
  expect(field.value).toBe(left);
});
