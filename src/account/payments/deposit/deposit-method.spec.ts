import { Location } from '@angular/common';
import { HttpErrorResponse } from '@angular/common/http';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { NEVER, type Observable, of, throwError } from 'rxjs';
import { Command } from '../../../core/requests/command';
import { AuthorizationService } from '../../../session/authorization.service';
import { PlayerSession } from '../../../session/player-session';
import { BlikPaymentsService } from './blik-payments.service';
import { PaymentService } from '../payment.service';
import { DepositMethodComponent } from './deposit-method.component';

const intervalBalanceRequest = vi.fn();
const details = { name: 'BLIK', limits: {}, fields: [{ name: 'amount', label: 'Kwota', type: 'text' }] };

function open(getDepositMethodDetails: () => Observable<object>): ComponentFixture<DepositMethodComponent> {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: AuthorizationService, useValue: { intervalBalanceRequest } },
      {
        provide: PaymentService,
        useValue: {
          paymentBonuses: of([]),
          getDepositMethodDetails,
          getConfirmTpayStatus: () => NEVER,
          postDepositMethod: () => new Command(() => of({ message: 'Wpłata przyjęta.' })),
        },
      },
    ],
  });
  const view = TestBed.createComponent(DepositMethodComponent);
  view.componentRef.setInput('id', 11);
  view.componentInstance.loadAndShow();
  return view;
}

it("a deposit form that can't be loaded shows the service's reason", async () => {
  const refusal = new HttpErrorResponse({ status: 400, error: { detail: 'Najpierw prześlij dokumenty.' } });
  const view = open(() => throwError(() => refusal));
  await view.whenStable();
  expect((view.nativeElement as HTMLElement).textContent).toContain('Najpierw prześlij dokumenty.');
});

it('the balance is read at once when a deposit is accepted without a further step', async () => {
  const view = open(() => of(details));
  await view.whenStable();
  const page = view.nativeElement as HTMLElement;
  page.querySelector<HTMLButtonElement>('button[type=submit]')!.click();
  await view.whenStable();
  expect(page.textContent).toContain('Wpłata przyjęta.');
  expect(intervalBalanceRequest).toHaveBeenCalledOnce();
});

it('a deposit form keeps showing its fields after "back", even if another method starts a payment', async () => {
  const view = open(() => of(details));
  const payments = TestBed.inject(BlikPaymentsService);
  payments.follow(11, 'BLIK/1');
  await view.whenStable();
  const page = view.nativeElement as HTMLElement;
  expect(page.textContent).toContain('Proszę potwierdź transakcję na telefonie.');
  page.querySelector<HTMLButtonElement>(':scope > .payment-form > button')!.click();
  payments.follow(14, 'BLIK/2');
  await view.whenStable();
  expect(page.textContent).not.toContain('Proszę potwierdź transakcję na telefonie.');
});

it('when the payer comes back, the deposit form tells him, and nobody else, that the bank’s page is open', async () => {
  const view = open(() => of(details));
  view.componentInstance.close();
  const session = TestBed.inject(PlayerSession);
  const location = TestBed.inject(Location);
  const page = view.nativeElement as HTMLElement;
  session.identify('gracz');
  location.replaceState('/', '', { bankPage: { method: 11, player: session.playerHash() } });
  session.change('other');
  await view.whenStable();
  expect(page.textContent).toBe('');
  session.change('gracz');
  await view.whenStable();
  expect(page.textContent).toContain('Strona płatności jest otwarta.');
  expect(location.getState()).toEqual({});

  // The browser may restore the deposit page as it was when the player left for the bank's page. The history entry then
  // still says that the bank's page is open.
  location.replaceState('/', '', { bankPage: { method: 11 } });
  view.componentInstance.cancelConfirmation();
  expect(location.getState(), 'once he has read it').toEqual({});
});
