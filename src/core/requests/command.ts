import { HttpErrorResponse, type HttpHeaders } from '@angular/common/http';
import { NEVER, type Observable, catchError, defer, finalize, map, of, retry, throwError, timeout, timer } from 'rxjs';
import { environment } from '../../environments/environment';
import type { UserApiError } from '../../records/session.model';
import { uuid } from './uuid';

/**
 * How a request ended that moves money or can't be undone. "unknown" means that the server may have acted all the same:
 * never show it as a "no", and never offer a second try without checking what the server did.
 */
export type Outcome<Answer, Refusal = object> =
  { state: 'done'; answer: Answer } | { state: 'refused'; status: number; refusal: Refusal } | { state: 'unknown' };

/**
 * The header by which a server recognises a command that is sent again. Empty where the services don't support
 * idempotency keys.
 */
export type KeyHeader = Record<string, string>;

export interface CommandRules<Answer> {
  /** Returns undefined for a 2xx body that says neither yes nor no: `{}` and `null` may mean anything. */
  read: (body: unknown) => Answer | undefined;
  /**
   * Only for a command that is stored together with its key and outlives the app. All others generate a key of their
   * own.
   */
  key?: string;
  /**
   * Milliseconds until the outcome counts as unknown, including all retries. `Infinity` for uploads: an upload fails
   * only when it stalls.
   */
  limit: number;
  /** The command is sent only once here: the code that sends it decides by itself when to try again. */
  isSentOnce?: boolean;
}

/** The server acts only once on each key, so the same request can be sent again until its outcome is known. */
interface Submission {
  key: string;
  tries: number;
}

/** In ms: the longest time that a player waits for a result after he has sent something. */
export const COMMAND_LIMIT = 45_000;
/** In ms: if an answer takes longer, the next attempt fetches it. */
const TRY_LIMIT = 10_000;

/**
 * A request for the server to do something, not sent yet. Services create commands; pages and dialogs send them through
 * `commands()`, so that no answer can be ignored:
 *
 *     cancelBonus(id: number) {
 *       return this.http.post(`${QUEUE}cancel/`, { id });
 *     }
 *     const result = await this.commands.send(this.bonuses.cancelBonus(id));
 */
export class Command<Answer = unknown, Refusal extends object = UserApiError> {
  /** Only for the compiler: the type of the server's "no". */
  declare readonly refusal?: Refusal;
  readonly rules: CommandRules<Answer>;
  /**
   * Only `outcome` uses this. It stays the same when the command is sent again after an unknown outcome; after a "no"
   * the command gets a new one.
   */
  readonly submission: Submission;

  /**
   * `request` must send the header that it receives. It must not start before it is subscribed to, as with Angular's
   * requests, and must not give up before `limit` has passed.
   */
  constructor(
    readonly request: (key: KeyHeader) => Observable<unknown>,
    { read = (body) => body as Answer, limit = COMMAND_LIMIT, ...others }: Partial<CommandRules<Answer>> = {},
  ) {
    this.rules = { read, limit, ...others };
    this.submission = newSubmission(this.rules);
  }

  /** The same command with another function to read its answer. */
  reading<Other>(read: (body: unknown) => Other | undefined): Command<Other, Refusal> {
    return Object.assign(new Command<Other, Refusal>(this.request, { ...this.rules, read }), {
      submission: this.submission,
    });
  }
}

const newSubmission = ({ key = uuid() }: { key?: string }): Submission => ({ key, tries: 0 });

/** For `CommandRules.read`: only a body that passes the check counts as an answer. */
export const ifValid =
  <Answer>(isAnswer: (body: unknown) => body is Answer) =>
  (body: unknown): Answer | undefined =>
    isAnswer(body) ? body : undefined;

let underWay = 0;
/** Whether any command is still waiting for its outcome. */
export const isCommandUnderWay = (): boolean => underWay > 0;

/**
 * Sends a command and emits its outcome; never fails. Pages use `commands()`. `mayGo` is called before each attempt, so
 * that none is sent in the name of the next player.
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
      // The sender is no longer logged in, so nothing is sent. An upload has no time limit that would end it, so it has
      // to fail; any other command ends with its time limit.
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
    const aTry = asked.pipe(timeout(TRY_LIMIT));
    // A phone that slept past the limit sends the command once more when it wakes.
    return aTry.pipe(retry({ delay: pauseBefore }), timeout({ first: limit - TRY_LIMIT, with: () => aTry }));
  }
  // An upload is never cut off. After this moment no new attempt begins, but even a slow upload gets a second one.
  const lastStart = Date.now() + COMMAND_LIMIT - TRY_LIMIT;
  const delay = (failure: unknown, attempt: number) =>
    attempt > 1 && Date.now() > lastStart ? throwError(() => failure) : pauseBefore(failure, attempt);
  return asked.pipe(retry({ delay }));
}

/** Whether a refusal only concerns the latest attempt. Earlier ones may have succeeded, or still be on their way. */
function speaksOfThisTry(failure: unknown, tries: number): boolean {
  if (!(failure instanceof HttpErrorResponse)) return false;
  return failure.status === 409 || (tries > 1 && (failure.status === 401 || failure.status === 403));
}

/**
 * The pause before the next try. A server that is still at work says how long it needs (409 with `Retry-After`);
 * otherwise 1 s, 2 s, 4 s, 8 s …
 */
function pauseBefore(failure: unknown, attempt: number): Observable<unknown> {
  const wanted = failure instanceof HttpErrorResponse ? Number(failure.headers.get('Retry-After')) : 0;
  return timer(wanted > 0 ? wanted * 1_000 : Math.min(1_000 * 2 ** (attempt - 1), 8_000));
}

/** A gateway's "too slow" or "too often" doesn't say whether the service has carried out the request. */
const NO_ANSWER = [408, 425, 429];

/** The only rule for what counts as a "no": a 4xx with the service's own record in its body. */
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
