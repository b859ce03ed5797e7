import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { EMPTY, type Observable, of, throwError } from 'rxjs';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { AuthorizationService } from '../../../session/authorization.service';
import { PlayerSession } from '../../../session/player-session';
import { BLIK_INTERVAL, type BlikEnd, BlikPaymentsService } from './blik-payments.service';
import { PAID } from '../form/payment-outcome';
import { PaymentService } from '../payment.service';

describe('a BLIK payment', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  const follow = (...answers: Observable<unknown>[]) => {
    const getConfirmTpayStatus = vi.fn(() => answers.shift() ?? EMPTY);
    TestBed.configureTestingModule({
      providers: [
        { provide: PaymentService, useValue: { getConfirmTpayStatus } },
        { provide: AuthorizationService, useValue: { intervalBalanceRequest: vi.fn() } },
      ],
    });
    const show = vi.spyOn(TestBed.inject(SnackbarService), 'show');
    const payments = TestBed.inject(BlikPaymentsService);
    payments.follow(11, 'BLIK/1');
    return {
      payments,
      payment: payments.ofMethod(11)!,
      messages: () => show.mock.calls.map(([one]) => one.content),
    };
  };
  const failure = (status: number, error: unknown) => throwError(() => new HttpErrorResponse({ status, error }));

  it.each([
    { name: 'ends with a refusal', status: 400, error: { error: 'Wygasł.' }, isPaid: false },
    { name: "goes on after a gateway's error page", status: 404, error: '<html>', isPaid: true },
    { name: 'goes on after a lost connection', status: 0, error: null, isPaid: true },
    { name: 'goes on after too many requests', status: 429, error: { detail: 'Za często.' }, isPaid: true },
    { name: 'goes on after the end of the session', status: 403, error: { detail: 'Zaloguj się.' }, isPaid: true },
  ])('$name', async ({ status, error, isPaid }) => {
    const { payment, messages } = follow(failure(status, error), of({ status: 'OK' }));
    const tell = vi.fn((_end: BlikEnd) => true);
    payment.onEnd = tell;
    await vi.advanceTimersByTimeAsync(3 * BLIK_INTERVAL);
    expect(tell.mock.calls).toEqual([[expect.objectContaining({ isPaid })]]);
    expect(messages(), 'its form is seen').toEqual([]);
  });

  it('shows its outcome even after its form has closed, but not to the next player', async () => {
    const { payments, messages } = follow(of({ status: false }), of({ status: true }), of({ status: true }));
    const reread = vi.fn();
    TestBed.inject(PlayerSession).reloadOpenPages$.subscribe(reread);
    expect(payments.ofMethod(11)).toBeDefined();
    await vi.advanceTimersByTimeAsync(2 * BLIK_INTERVAL);
    expect(messages()).toEqual([PAID]);
    expect(reread, 'an open history').toHaveBeenCalledOnce();
    expect(payments.ofMethod(11)).toBeUndefined();
    payments.follow(11, 'BLIK/2');
    TestBed.inject(PlayerSession).change('premia');
    await vi.advanceTimersByTimeAsync(2 * BLIK_INTERVAL);
    expect(messages()).toEqual([PAID]);
  });
});
