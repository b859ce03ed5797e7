import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { AuthorizationService } from '../../session/authorization.service';
import { CouponService } from '../receipts/receipt-queue.service';
import { MyBetsDetailsPrintPayoutConfirmationBtnComponent } from './details/my-bets-details-print-payout-confirmation-btn.component';
import { MyBetsDetailsReprintCouponBtnComponent } from './details/my-bets-details-reprint-coupon-btn.component';
import { bet, coupon } from './my-bets.fixture';

function setUp() {
  const addCouponDataToQueue = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      { provide: CouponService, useValue: { addCouponDataToQueue } },
      { provide: AuthorizationService, useValue: { isLoggedInAsMerchant: () => true } },
    ],
  });
  return { addCouponDataToQueue, backend: TestBed.inject(HttpTestingController) };
}

it("a payout slip with the payee's name is printed only after the sportsbook has accepted the name", async () => {
  const { addCouponDataToQueue, backend } = setUp();
  const button = TestBed.createComponent(MyBetsDetailsPrintPayoutConfirmationBtnComponent);
  button.componentRef.setInput('myBet', coupon(7));
  button.componentInstance['formGroup'].setValue({ name: 'Jan', surname: 'Nowak', id: '12345678901' });
  const print = () => {
    button.componentInstance['onSubmitPrint']();
    return backend.expectOne(({ url }) => url.endsWith('/betslip/confirmation_document/7'));
  };
  button.detectChanges();
  print().flush({}, { status: 400, statusText: 'Refused' });
  await button.whenStable();
  expect(addCouponDataToQueue).not.toHaveBeenCalled();
  const accepted = print();
  expect(accepted.request.body).toEqual({ first_name: 'Jan', last_name: 'Nowak', pesel: '12345678901' });
  accepted.flush({});
  await button.whenStable();
  const names = { userName: 'Jan', userSurname: 'Nowak', userId: '12345678901' };
  expect(addCouponDataToQueue.mock.calls).toEqual([[{ type: 'extraPayoutConfirmation', myBet: coupon(7), ...names }]]);
});

it('a system coupon is reprinted from plain data, with a row for each size of combination', () => {
  const { addCouponDataToQueue } = setUp();
  const button = TestBed.createComponent(MyBetsDetailsReprintCouponBtnComponent);
  button.componentRef.setInput('myBet', coupon(7, { type: 'system', bets: [bet(1, 2), bet(1, 3), bet(2, 3)] }));
  button.detectChanges();
  (button.nativeElement as HTMLElement).querySelector('button')!.click();
  const [[job]] = addCouponDataToQueue.mock.calls as [[ReturnType<typeof coupon>]];
  expect(job.systemData!.types).toEqual([{ label: '2/3', numberOfBets: 3, stakePerBet: 3.35 }]);
  expect(JSON.stringify(job)).not.toContain('parentBet');
});
