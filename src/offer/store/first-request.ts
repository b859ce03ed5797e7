import { NEVER, type Observable, catchError, from, merge, race, switchMap, take, timer } from 'rxjs';

/** An early request for odds, which the page sends before this script runs. See `public/first-request.js`. */
interface FirstRequest {
  address: string;
  answer: Promise<unknown>;
  /** When the page sent this request, in milliseconds since the page began to load. */
  asked: number;
}

declare global {
  var quorvaFirstRequest: FirstRequest | undefined;
}

/**
 * `public/first-request.js` requests odds while the app is still loading. If the app hasn't received these odds after
 * this many milliseconds, it requests them again, because the response may be lost or outdated.
 */
const TIMEOUT = 3000;

/**
 * Returns the response to the request that `public/first-request.js` sent while the app was loading, if that request
 * was for `address`. If it wasn't, or if the response is late or an error, `read` requests the data.
 */
export function firstAnswerOr(address: string, read: Observable<unknown>): Observable<unknown> {
  const first = globalThis.quorvaFirstRequest;
  if (first?.address !== address) return read;
  // The early response is used only once. Its objects are mutated, so two readers can't share them.
  globalThis.quorvaFirstRequest = undefined;
  const left = first.asked + TIMEOUT - performance.now();
  if (left <= 0) return read;
  const failed = new Promise<void>((resolve) => void first.answer.catch(() => resolve()));
  // This request was already sent while the app was loading. If the response takes too long, the request is sent again,
  // and the first response to arrive is used.
  return race(
    from(first.answer).pipe(catchError(() => NEVER)),
    merge(timer(left), failed).pipe(
      take(1),
      switchMap(() => read),
    ),
  );
}
