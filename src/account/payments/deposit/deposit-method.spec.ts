import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { NEVER, of } from 'rxjs';
import { AuthorizationService } from '../../../session/authorization.service';
import { BlikPaymentsService } from './blik-payments.service';
import { PaymentService } from '../payment.service';
import { DepositMethodComponent } from './deposit-method.component';

it('stays with its fields after a "back", whatever other methods do', async () => {
  HTMLElement.prototype.scrollIntoView ??= () => undefined;
  const details = { name: 'BLIK', limits: {}, fields: [{ name: 'amount', label: 'Kwota', type: 'text' }] };
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: AuthorizationService, useValue: {} },
      {
        provide: PaymentService,
        useValue: {
          paymentBonuses: of([]),
          getDepositMethodDetails: () => of(details),
          getConfirmTpayStatus: () => NEVER,
        },
      },
    ],
  });
  const payments = TestBed.inject(BlikPaymentsService);
  const view = TestBed.createComponent(DepositMethodComponent);
  view.componentRef.setInput('id', 11);
  view.componentInstance.loadAndShow();
  payments.follow(11, 'BLIK/1');
  await view.whenStable();
  const page = view.nativeElement as HTMLElement;
  expect(page.textContent).toContain('Proszę potwierdź transakcję na telefonie.');
  page.querySelector<HTMLButtonElement>(':scope > .payment-form > button')!.click();
  payments.follow(14, 'BLIK/2');
  await view.whenStable();
  expect(page.textContent).not.toContain('Proszę potwierdź transakcję na telefonie.');
});
