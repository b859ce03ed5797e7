import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { FormGroup } from '@angular/forms';
import { Subject, of, throwError } from 'rxjs';
import { COMMAND_TIMEOUT, Command, type KeyHeader } from '../../../core/requests/command';
import { PlayerSession } from '../../../session/player-session';
import { paymentSubmission } from './payment-submission';

it('a payment of unknown outcome keeps its idempotency key when its player sends it again', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const session = TestBed.inject(PlayerSession);
  session.change('gracz');
  let isOnline = false;
  let presses = 0;
  let sentKey: string | undefined;
  const request = (header: KeyHeader) => {
    sentKey = header['Idempotency-Key'];
    return isOnline ? of({ message: 'Przyjęta' }) : throwError(() => new HttpErrorResponse({ status: 0 }));
  };
  const press = async (amount: string) => {
    const name = () => 'withdrawal 31';
    const form = TestBed.runInInjectionContext(() => paymentSubmission(new FormGroup({}), () => true, name));
    const pay = () => new Command<object>(request, { key: `key ${++presses}` });
    void form.send({ amount }, pay, () => undefined);
    await vi.advanceTimersByTimeAsync(COMMAND_TIMEOUT);
    return sentKey;
  };
  expect(await press('50')).toBe('key 1');
  expect(await press('60'), 'another payment').toBe('key 2');
  isOnline = true;
  expect(await press('50'), 'the same payment').toBe('key 1');
  expect(await press('50'), 'a new payment, after the previous one succeeded').toBe('key 3');
  session.change('premia');
  expect(await press('60'), "the next player's").toBe('key 4');
});

it('a payment sent before the user info has arrived unlocks its form once it is answered', async () => {
  const answer = new Subject<object>();
  const form = TestBed.runInInjectionContext(() =>
    paymentSubmission(
      new FormGroup({}),
      () => true,
      () => 'withdrawal 31',
    ),
  );
  const sent = form.send(
    {},
    () => new Command<object>(() => answer),
    () => undefined,
  );
  TestBed.inject(PlayerSession).identify('gracz');
  answer.next({ message: 'Przyjęta' });
  await sent;
  expect(form.isSending()).toBe(false);
});
