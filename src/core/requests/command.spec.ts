/*
 * Checks how `outcome` sorts a server's answers into done, refused and unknown, and when it sends
 * a command again. `run` plays a list of prepared answers, one for each attempt, and collects the
 * results and the number of attempts. Timeouts and pauses between attempts pass only when a test
 * advances the fake clock.
 */
import { HttpErrorResponse, HttpHeaders } from '@angular/common/http';
import { NEVER, type Observable, defer, of, switchMap, throwError, timer } from 'rxjs';
import { Command, type KeyHeader, type Outcome, ifValid, outcome } from './command';
import { withoutKeys } from './command.fixture';

interface Booked {
  id: number;
}
const isBooked = (body: unknown): body is Booked => typeof (body as Booked | null)?.id === 'number';
const failed = (status: number, error: unknown, headers?: Record<string, string>) =>
  throwError(() => new HttpErrorResponse({ status, error, headers: new HttpHeaders(headers) }));

describe('outcome', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  const run = (answers: Observable<unknown>[], hasKeys = false, limit?: number) => {
    // Without keys, a repeated command could be carried out twice, so `outcome` makes a single
    // attempt.
    if (!hasKeys) withoutKeys();
    let sent = 0;
    const results: Outcome<Booked>[] = [];
    // `defer` counts each attempt when it is subscribed to. Once the list is used up, its last
    // answer is repeated.
    const request = () => defer(() => answers[Math.min(sent++, answers.length - 1)]!);
    const command = new Command(request, { read: ifValid(isBooked), limit });
    outcome(command).subscribe((result) => results.push(result));
    return { results, sent: () => sent };
  };

  it.each([
    { name: 'a record', answer: of({ id: 1 }), state: 'done' },
    { name: 'an empty record', answer: of({}), state: 'unknown' },
    { name: 'no body', answer: of(null), state: 'unknown' },
    { name: 'a refusal', answer: failed(400, { code: 5006 }), state: 'refused' },
    { name: 'a 4xx page', answer: failed(404, '<html>'), state: 'unknown' },
    { name: "a gateway's record", answer: failed(429, { detail: 'too often' }), state: 'unknown' },
    { name: 'a 500 with a body', answer: failed(500, { code: 1 }), state: 'unknown' },
    { name: 'a lost connection', answer: failed(0, new ProgressEvent('error')), state: 'unknown' },
    { name: 'no answer in 45 s', answer: NEVER, state: 'unknown' },
  ])('$name means $state', ({ answer, state }) => {
    const { results, sent } = run([answer]);
    // The prepared answers give a result at once. Only `NEVER` needs the full 45 s.
    vi.advanceTimersByTime(45_000);
    expect(results.map((one) => one.state)).toEqual([state]);
    expect(sent()).toBe(1);
  });

  it('sends the command again with the same key until the server says what it did', () => {
    const busy = failed(409, { detail: 'busy' }, { 'Retry-After': '3' });
    // The 502 is followed by a pause of 1 s, and the 409 by the 3 s of its `Retry-After`. The
    // third attempt thus starts after 4 s.
    const { results, sent } = run([failed(502, null), busy, of({ id: 7 })], true);
    vi.advanceTimersByTime(1_000);
    expect([results, sent()]).toEqual([[], 2]);
    vi.advanceTimersByTime(3_000);
    expect(results).toEqual([{ state: 'done', answer: { id: 7 } }]);
  });

  it('sends the command again if no answer comes, and gives up after 45 s', () => {
    const late = run([NEVER, of({ id: 7 })], true);
    // The first attempt times out after 10 s, and the second follows 1 s later.
    vi.advanceTimersByTime(11_000);
    expect(late.results).toEqual([{ state: 'done', answer: { id: 7 } }]);
    const never = run([NEVER], true);
    // Attempts start at 0, 11 and 23 s. The third fails at 33 s, and its pause of 4 s is cut short
    // at 35 s by the last attempt, which has exactly 10 s left.
    vi.advanceTimersByTime(44_999);
    expect(never.results).toEqual([]);
    vi.advanceTimersByTime(1);
    expect(never.results).toEqual([{ state: 'unknown' }]);
  });

  it('sets no time limit for an upload and retries it, but not forever', () => {
    const after = (ms: number, answer: Observable<unknown>) => timer(ms).pipe(switchMap(() => answer));
    // The first attempt fails after 60 s, later than the last regular start at 35 s, but a first
    // failure is always followed by a second attempt. That one starts at 61 s and succeeds at 121
    // s.
    const slow = run([after(60_000, failed(0, null)), after(60_000, of({ id: 7 }))], true, Infinity);
    const offline = run([failed(0, null)], true, Infinity);
    vi.advanceTimersByTime(45_000);
    // The attempts at 0, 1, 3, 7, 15, 23, 31 and 39 s all fail. The last failure comes after 35 s,
    // so no further attempt follows.
    expect(offline.results).toEqual([{ state: 'unknown' }]);
    vi.advanceTimersByTime(76_000);
    expect([slow.results, slow.sent()]).toEqual([[{ state: 'done', answer: { id: 7 } }], 2]);
  });

  it('keeps the same key when the command is sent again, until it is refused', () => {
    let answer: Observable<unknown> = NEVER;
    const keys = new Set<string | undefined>();
    const command = new Command((header: KeyHeader) => (keys.add(header['Idempotency-Key']), answer));
    const keysAfter = (next: Observable<unknown>) => {
      answer = next;
      // Each round sends a new `Command`, so the key survives only because `withParser` hands on
      // the same `submission` object.
      outcome(command.withParser((body) => body)).subscribe();
      vi.advanceTimersByTime(45_000);
      return keys.size;
    };
    // The refused command still carries the first key. The refusal then replaces the key, so only
    // the third round adds a second one.
    expect([NEVER, failed(400, {}), of({})].map(keysAfter)).toEqual([1, 1, 2]);
    expect(keys.has(undefined)).toBe(false);
  });

  it("doesn't take a lost login for a refusal if an earlier attempt may have succeeded", () => {
    const guest = failed(401, { detail: 'log in' });
    expect(run([guest], true).results).toMatchObject([{ state: 'refused' }]);
    // The lost connection leaves open whether the first attempt succeeded, so a 401 from the
    // second no longer counts as a refusal.
    const { results } = run([failed(0, null), guest], true);
    vi.advanceTimersByTime(45_000);
    expect(results).toEqual([{ state: 'unknown' }]);
  });
});
