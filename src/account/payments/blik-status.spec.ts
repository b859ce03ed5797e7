import { HttpErrorResponse } from '@angular/common/http';
import { of, throwError } from 'rxjs';
import { BLIK_INTERVAL, type BlikEnd, blikEnd } from './blik-status';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it.each([
  { name: 'ends with a refusal', status: 400, isOver: true },
  { name: 'outlives a lost connection', status: 0, isOver: false },
  { name: 'outlives a broken server', status: 502, isOver: false },
  { name: 'outlives a gateway that is asked too often', status: 429, isOver: false },
  { name: 'outlives the end of the session, which says nothing of the payment', status: 401, isOver: false },
])('waiting for a BLIK payment $name', async ({ status, isOver }) => {
  const answers = [throwError(() => new HttpErrorResponse({ status })), of({ status: 'OK' })];
  let end: BlikEnd | undefined;
  blikEnd(() => answers.shift()!).subscribe((answer) => (end = answer));
  await vi.advanceTimersByTimeAsync(3 * BLIK_INTERVAL);
  expect(end).toMatchObject({ isPaid: !isOver });
});
