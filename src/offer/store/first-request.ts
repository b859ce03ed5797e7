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
 * Milliseconds after which the response to the page's early request may be outdated or lost, so that the app sends a
 * request of its own.
 */
const TIMEOUT = 3000;

/** Returns the response to the page's early request if that request was for this address. Otherwise, calls `read`. */
export function firstAnswerOr(address: string, read: Observable<unknown>): Observable<unknown> {
  const first = globalThis.quorvaFirstRequest;
  if (first?.address !== address) return read;
  // The early response is used only once. Its objects are mutated, so two readers can't share them.
  globalThis.quorvaFirstRequest = undefined;
  const left = first.asked + TIMEOUT - performance.now();
  if (left <= 0) return read;
  const failed = new Promise<void>((resolve) => void first.answer.catch(() => resolve()));
  return race(
    // Even after the app has sent its own request, the response to the early request is accepted if it arrives first.
    // This can happen on a slow connection.
    from(first.answer).pipe(catchError(() => NEVER)),
    merge(timer(left), failed).pipe(
      take(1),
      switchMap(() => read),
    ),
  );
}
