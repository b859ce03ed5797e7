import { type Observable, catchError, from, timeout } from 'rxjs';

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

/** Older odds aren't worth having, and one that takes longer may be lost. */
const PATIENCE = 3000;

/** The answer to the page's own question, for the first who wants the same; else `read` asks. */
export function firstAnswerOr(address: string, read: Observable<unknown>): Observable<unknown> {
  const first = globalThis.quorvaFirstQuestion;
  if (first?.address !== address) return read;
  // Its records are changed in place: they can't be shared.
  globalThis.quorvaFirstQuestion = undefined;
  const left = first.asked + PATIENCE - performance.now();
  return left > 0
    ? from(first.answer).pipe(
        timeout(left),
        catchError(() => read),
      )
    : read;
}
