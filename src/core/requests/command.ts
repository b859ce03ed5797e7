import { HttpErrorResponse } from '@angular/common/http';
import {
  type Observable,
  type OperatorFunction,
  catchError,
  defer,
  finalize,
  map,
  of,
  retry,
  throwError,
  timeout,
  timer,
} from 'rxjs';

/**
 * How a request ended that moves money or can't be taken back. "unknown" means that the server may have acted all the
 * same: never tell it as a "no", and never invite to a second try without a look at what the server did.
 */
export type Outcome<Answer, Refusal = object> =
  { state: 'done'; answer: Answer } | { state: 'refused'; status: number; refusal: Refusal } | { state: 'unknown' };

export interface CommandRules<Answer> {
  /** Whether a 2xx body really is the thing that was asked for: `{}` and `null` may be anything. */
  isDone: (body: unknown) => body is Answer;
  /** Milliseconds until the outcome counts as unknown, all tries together. */
  limit?: number;
  /**
   * Only for calls whose server books a key once: the same request is sent again until the limit, and the answer to
   * the first one comes back. Any other command is sent once. The caller sees to it that no try goes out in the name
   * of the next player.
   */
  isRepeatable?: boolean;
}

/** The longest that a player is left without a word. */
export const COMMAND_LIMIT = 45_000;
/** An answer that takes longer is fetched by the next try. */
const TRY_LIMIT = 10_000;

let underWay = 0;
/** Whether the outcome of any command is still to come. */
export const isCommandUnderWay = (): boolean => underWay > 0;

/**
 * Turns a request that acts into its outcome; never fails. The request must be cold, as Angular's are, and must not give
 * up by itself before the limit.
 *
 *     this.http.put(address, body, { timeout: COMMAND_LIMIT }).pipe(outcome({ isDone: isPaidCoupon })).subscribe((result) => …)
 */
export function outcome<Answer, Refusal = object>({
  isDone,
  limit = COMMAND_LIMIT,
  isRepeatable = false,
}: CommandRules<Answer>): OperatorFunction<unknown, Outcome<Answer, Refusal>> {
  return (request) =>
    defer(() => {
      underWay++;
      let tries = 0;
      const asked = defer(() => {
        tries++;
        return request;
      }).pipe(
        map((body): Outcome<Answer, Refusal> => {
          if (!isDone(body)) throw new Error('The answer says neither yes nor no');
          return { state: 'done', answer: body };
        }),
        catchError((failure: unknown) => {
          const refusal = isRepeatable && speaksOfThisTry(failure, tries) ? undefined : refusalOf<Refusal>(failure);
          return refusal ? of(refusal) : throwError(() => failure);
        }),
      );
      const aTry = asked.pipe(timeout(TRY_LIMIT));
      const told = isRepeatable
        ? // A phone that slept past the limit still asks once more when it wakes.
          aTry.pipe(retry({ delay: pauseBefore }), timeout({ first: limit - TRY_LIMIT, with: () => aTry }))
        : asked.pipe(timeout(limit));
      return told.pipe(
        catchError(() => of<Outcome<Answer, Refusal>>({ state: 'unknown' })),
        finalize(() => underWay--),
      );
    });
}

/** Such a "no" says nothing of the tries before: they may have been booked, or still be on their way. */
function speaksOfThisTry(failure: unknown, tries: number): boolean {
  if (!(failure instanceof HttpErrorResponse)) return false;
  return failure.status === 409 || (tries > 1 && (failure.status === 401 || failure.status === 403));
}

/** A server that is still at it says how long it needs (409 with `Retry-After`); otherwise 1 s, 2 s, 4 s, 8 s … */
function pauseBefore(failure: unknown, attempt: number): Observable<unknown> {
  const wanted = failure instanceof HttpErrorResponse ? Number(failure.headers.get('Retry-After')) : 0;
  return timer(wanted > 0 ? wanted * 1_000 : Math.min(1_000 * 2 ** (attempt - 1), 8_000));
}

/** Only a 4xx with a record in its body is the server's own "no". */
function refusalOf<Refusal>(failure: unknown): Outcome<never, Refusal> | undefined {
  if (!(failure instanceof HttpErrorResponse) || failure.status < 400 || failure.status >= 500) return undefined;
  const isUnderWay = failure.status === 409 && failure.headers.has('Retry-After');
  const body: unknown = failure.error;
  if (isUnderWay || typeof body !== 'object' || body === null || Array.isArray(body) || body instanceof Event)
    return undefined;
  return { state: 'refused', status: failure.status, refusal: body as Refusal };
}
