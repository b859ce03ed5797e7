import { NEVER, type Observable, catchError, from, merge, race, switchMap, take, timer } from 'rxjs';

/** The page requests its first odds before this script runs; see `public/first-request.js`. */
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
 * When the page's early request for the odds is this many milliseconds old, the app sends its own: an early answer
 * would be out of date by then, and a missing one may be lost.
 */
const TIMEOUT = 3000;

/**
 * The first reader of this address gets the answer to the request that the page sent before the app's script ran. For
 * all others `read` asks the server.
 */
export function firstAnswerOr(address: string, read: Observable<unknown>): Observable<unknown> {
  const first = globalThis.quorvaFirstRequest;
  if (first?.address !== address) return read;
  // Only one reader gets this answer: its records are changed in place, and can't be shared.
  globalThis.quorvaFirstRequest = undefined;
  const left = first.asked + TIMEOUT - performance.now();
  if (left <= 0) return read;
  const failed = new Promise<void>((resolve) => void first.answer.catch(() => resolve()));
  return race(
    // The page's own request still counts after the app has sent a second one: on a slow line its answer may come
    // first.
    from(first.answer).pipe(catchError(() => NEVER)),
    merge(timer(left), failed).pipe(
      take(1),
      switchMap(() => read),
    ),
  );
}
