import { HttpErrorResponse, type HttpHeaders } from '@angular/common/http';
import { NEVER, type Observable, catchError, defer, finalize, map, of, retry, throwError, timeout, timer } from 'rxjs';
import { environment } from '../../environments/environment';
import type { UserApiError } from '../../records/session.model';
import { uuid } from './uuid';

/**
 * Outcome of a request that moves money or can't be undone. "unknown" means that the server may have carried out the
 * request. Never show this as a failure, and check what the server did before you offer a second try.
 */
export type Outcome<Answer, Refusal = object> =
  { state: 'done'; answer: Answer } | { state: 'refused'; status: number; refusal: Refusal } | { state: 'unknown' };

/**
 * The header with the idempotency key, by which the server recognises a repeated command. Empty if the services don't
 * support such keys.
 */
export type KeyHeader = Record<string, string>;

export interface CommandRules<Answer> {
  /**
   * Reads the body of a 2xx response. Must return undefined if the body, such as `{}` or `null`, doesn't confirm
   * success. The outcome is then "unknown".
   */
  read: (body: unknown) => Answer | undefined;
  /**
   * Idempotency key of a command that is stored on the device and may be repeated after a restart of the app. Any other
   * command generates its own key.
   */
  key?: string;
  /**
   * After this many ms, including all retries, the outcome counts as unknown. `Infinity` for uploads, which fail only
   * if they stall.
   */
  limit: number;
  /** If true, a failed command isn't repeated here, because the calling code does that itself. */
  isSentOnce?: boolean;
}

/**
 * A command's idempotency key, and how many times the command was sent with it. The server carries out only one command
 * per key, so repeating it is safe.
 */
interface Submission {
  key: string;
  tries: number;
}

/** In ms: the longest time that a player waits for the outcome of a command. */
export const COMMAND_TIMEOUT = 45_000;
/** In ms: the longest wait for a response. After that, the command is sent again. */
const REQUEST_TIMEOUT = 10_000;

/**
 * A request that is ready to be sent and will change something on the server. Services create commands. Pages and
 * dialogs send them through `commands()`, so that no outcome can be ignored:
 *
 *     cancelBonus(id: number) {
 *       return this.http.post(`${QUEUE}cancel/`, { id });
 *     }
 *     const result = await this.commands.send(this.bonuses.cancelBonus(id));
 */
export class Command<Answer = unknown, Refusal extends object = UserApiError> {
  /** Never has a value. It only tells the compiler the type of a refusal. */
  declare readonly refusal?: Refusal;
  readonly rules: CommandRules<Answer>;
  /**
   * Holds the idempotency key. The key stays the same when the command is sent again after an unknown outcome, and
   * changes after a refusal.
   */
  readonly submission: Submission;

  /**
   * `request` is called with a header that holds the idempotency key, and must send this header to the server. The
   * timeout of the HTTP request must be at least `limit`.
   */
  constructor(
    readonly request: (key: KeyHeader) => Observable<unknown>,
    { read = (body) => body as Answer, limit = COMMAND_TIMEOUT, ...others }: Partial<CommandRules<Answer>> = {},
  ) {
    this.rules = { read, limit, ...others };
    this.submission = newSubmission(this.rules);
  }

  /** Returns the same command with a different `read` function. */
  withParser<Other>(read: (body: unknown) => Other | undefined): Command<Other, Refusal> {
    return Object.assign(new Command<Other, Refusal>(this.request, { ...this.rules, read }), {
      submission: this.submission,
    });
  }
}

const newSubmission = ({ key = uuid() }: { key?: string }): Submission => ({ key, tries: 0 });

/** Creates a function for `CommandRules.read` that accepts a body only if it passes the check. */
export const ifValid =
  <Answer>(isAnswer: (body: unknown) => body is Answer) =>
  (body: unknown): Answer | undefined =>
    isAnswer(body) ? body : undefined;

let underWay = 0;
export const isCommandUnderWay = (): boolean => underWay > 0;

/**
 * Sends a command and emits its outcome, never an error. Pages use `commands()` instead. `maySend` is called before
 * each attempt. It must return false once the sender is no longer logged in, or the command would be sent in the name
 * of the next player.
 */
export function outcome<Answer, Refusal extends object>(
  { request, rules, submission }: Command<Answer, Refusal>,
  maySend: () => boolean = () => true,
): Observable<Outcome<Answer, Refusal>> {
  const { read, limit, isSentOnce } = rules;
  const hasKey = environment.idempotencyKeys;
  return defer(() => {
    underWay++;
    const header: KeyHeader = hasKey ? { 'Idempotency-Key': submission.key } : {};
    const asked = defer(() => {
      submission.tries++;
      // Nothing is sent, because another player may be logged in by now. Only uploads get an error, because they have
      // no time limit and would wait forever.
      if (!maySend()) return limit === Infinity ? throwError(() => new Error('Its sender has gone')) : NEVER;
      return request(header);
    }).pipe(
      map((body): Outcome<Answer, Refusal> => {
        const answer = read(body);
        if (answer === undefined) throw new Error('The answer says neither yes nor no');
        return { state: 'done', answer };
      }),
      catchError((failure: unknown) => {
        const refusal = hasKey && speaksOfThisTry(failure, submission.tries) ? undefined : refusalOf<Refusal>(failure);
        if (!refusal) return throwError(() => failure);
        Object.assign(submission, newSubmission(rules));
        return of(refusal);
      }),
    );
    const sending =
      hasKey && !isSentOnce ? untilAnswered(asked, limit) : limit === Infinity ? asked : asked.pipe(timeout(limit));
    return sending.pipe(
      catchError(() => of<Outcome<Answer, Refusal>>({ state: 'unknown' })),
      finalize(() => underWay--),
    );
  });
}

function untilAnswered<T>(asked: Observable<T>, limit: number): Observable<T> {
  if (limit !== Infinity) {
    const aTry = asked.pipe(timeout(REQUEST_TIMEOUT));
    // If there is still no outcome shortly before the time limit, a last attempt is made, with exactly
    // `REQUEST_TIMEOUT` left for the response. If the phone is asleep at that moment, the last attempt is made after
    // the phone wakes.
    return aTry.pipe(retry({ delay: pauseBefore }), timeout({ first: limit - REQUEST_TIMEOUT, with: () => aTry }));
  }
  // A failed upload is sent again until `lastStart`. If the first attempt fails later than that, the upload is still
  // repeated once, because a slow upload may take minutes to fail.
  const lastStart = Date.now() + COMMAND_TIMEOUT - REQUEST_TIMEOUT;
  const delay = (failure: unknown, attempt: number) =>
    attempt > 1 && Date.now() > lastStart ? throwError(() => failure) : pauseBefore(failure, attempt);
  return asked.pipe(retry({ delay }));
}

/**
 * Whether a refusal concerns only the latest attempt. Earlier attempts may have succeeded, or may still be in progress.
 */
function speaksOfThisTry(failure: unknown, tries: number): boolean {
  if (!(failure instanceof HttpErrorResponse)) return false;
  return failure.status === 409 || (tries > 1 && (failure.status === 401 || failure.status === 403));
}

/**
 * Waits before the next attempt: as long as the server's `Retry-After` says, otherwise 1 s, 2 s, 4 s, then always 8 s.
 */
function pauseBefore(failure: unknown, attempt: number): Observable<unknown> {
  const wanted = failure instanceof HttpErrorResponse ? Number(failure.headers.get('Retry-After')) : 0;
  return timer(wanted > 0 ? wanted * 1_000 : Math.min(1_000 * 2 ** (attempt - 1), 8_000));
}

/**
 * Statuses that gateways return for slow or too many requests. They don't say whether the service carried out the
 * request.
 */
const NO_ANSWER = [408, 425, 429];

/**
 * Returns the refusal if the server refused the request. Only a 4xx response with a JSON object in its body counts as a
 * refusal.
 */
export function refusalOf<Refusal = UserApiError>(
  failure: unknown,
): { state: 'refused'; status: number; refusal: Refusal } | undefined {
  if (!(failure instanceof HttpErrorResponse)) return undefined;
  const { status, headers, error: body }: { status: number; headers: HttpHeaders; error: unknown } = failure;
  if (status < 400 || status >= 500 || NO_ANSWER.includes(status)) return undefined;
  const isStillAtIt = status === 409 && headers.has('Retry-After');
  if (isStillAtIt || typeof body !== 'object' || body === null || Array.isArray(body) || body instanceof Event)
    return undefined;
  return { state: 'refused', status, refusal: body as Refusal };
}
