import { Subject, firstValueFrom, of } from 'rxjs';
import { firstAnswerOr } from './first-request';

const TIMEOUT = 3000;

function setUp() {
  const first = new Subject<unknown>();
  globalThis.quorvaFirstRequest = { address: '/top', answer: firstValueFrom(first), asked: performance.now() };
  const second = new Subject<unknown>();
  const got: unknown[] = [];
  firstAnswerOr('/top', second).subscribe((one) => got.push(one));
  return { first, second, got };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  globalThis.quorvaFirstRequest = undefined;
});

describe("the page's early request", () => {
  it('answers the first reader of the same address, and no other', async () => {
    const { first, second, got } = setUp();
    const others: unknown[] = [];
    firstAnswerOr('/top', of('read')).subscribe((one) => others.push(one));
    first.next('first');
    await vi.advanceTimersByTimeAsync(TIMEOUT);
    expect([got, others, second.observed]).toEqual([['first'], ['read'], false]);
  });

  it('is repeated at once when it has failed', async () => {
    const { first, second, got } = setUp();
    first.error(new Error('502'));
    await vi.advanceTimersByTimeAsync(0);
    second.next('second');
    expect(got).toEqual(['second']);
  });

  it.each(['first', 'second'])(
    'is repeated when its answer is late; then the first answer counts, here that to the %s request',
    async (one) => {
      const { first, second, got } = setUp();
      await vi.advanceTimersByTimeAsync(TIMEOUT);
      expect(second.observed).toBe(true);
      if (one === 'first') first.next(one);
      else second.next(one);
      await vi.advanceTimersByTimeAsync(0);
      expect([got, second.observed]).toEqual([[one], one === 'second']);
    },
  );
});
