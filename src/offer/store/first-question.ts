import { NEVER, type Observable, catchError, from, merge, race, switchMap, take, timer } from 'rxjs';

/** The page asks for its first odds before this script runs; see `public/first-question.js`. */
interface FirstQuestion {
  address: string;
  answer: Promise<unknown>;
  /** When the page asked, in milliseconds since it began to load. */
  asked: number;
}

declare global {
  var quorvaFirstQuestion: FirstQuestion | undefined;
}

/**
 * Milliseconds after the page's own question when the app asks for the odds itself: an early answer would be out of
 * date by then, and one that hasn't come may be lost.
 */
const PATIENCE = 3000;

/**
 * The first reader of this address gets the answer to the page's own question; for all others `read` asks the server.
 */
export function firstAnswerOr(address: string, read: Observable<unknown>): Observable<unknown> {
  const first = globalThis.quorvaFirstQuestion;
  if (first?.address !== address) return read;
  // Only one reader gets this answer: its records are changed in place, and can't be shared.
  globalThis.quorvaFirstQuestion = undefined;
  const left = first.asked + PATIENCE - performance.now();
  if (left <= 0) return read;
  const failed = new Promise<void>((resolve) => void first.answer.catch(() => resolve()));
  return race(
    // The first answer still counts when the question was asked again: on a slow line it may come before the second
    // one.
    from(first.answer).pipe(catchError(() => NEVER)),
    merge(timer(left), failed).pipe(
      take(1),
      switchMap(() => read),
    ),
  );
}
