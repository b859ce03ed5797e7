import { NEVER, type Observable, catchError, from, merge, race, switchMap, take, timer } from 'rxjs';

/** The page asks for its first odds before this script runs; see `public/first-question.js`. */
interface FirstQuestion {
  address: string;
  answer: Promise<unknown>;
  /** On the page's clock. */
  asked: number;
}

declare global {
  var quorvaFirstQuestion: FirstQuestion | undefined;
}

/** Older odds aren't worth having, and an answer that takes longer may be lost: then the question is asked again. */
const PATIENCE = 3000;

/** The answer to the page's own question, for the first who wants the same; else `read` asks. */
export function firstAnswerOr(address: string, read: Observable<unknown>): Observable<unknown> {
  const first = globalThis.quorvaFirstQuestion;
  if (first?.address !== address) return read;
  // Its records are changed in place: they can't be shared.
  globalThis.quorvaFirstQuestion = undefined;
  const left = first.asked + PATIENCE - performance.now();
  if (left <= 0) return read;
  const failed = new Promise<void>((resolve) => void first.answer.catch(() => resolve()));
  return race(
    // On a slow line it may still come before the second one.
    from(first.answer).pipe(catchError(() => NEVER)),
    merge(timer(left), failed).pipe(
      take(1),
      switchMap(() => read),
    ),
  );
}
