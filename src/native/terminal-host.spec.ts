import { awaitConstants, terminalHost } from './terminal-host';

const fail = () => {
  throw 'starting';
};

it.each([
  { host: 'returns the name', answers: [() => 'kioskdesk'], atStart: 'kioskdesk' },
  { host: 'returns a promise', answers: [async () => 'kioskdesk'], atStart: 'kioskdesk' },
  { host: 'fails at first', answers: [async () => fail(), fail, async () => 'kioskdesk'], later: 'kioskdesk' },
  { host: 'never answers', answers: [() => new Promise(() => undefined)] },
])('the app starts with a host that $host', async ({ answers, atStart, later = atStart }) => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  const calls = [...answers];
  Object.assign(terminalHost, { TerminalSerialNumber: () => (calls.length > 1 ? calls.shift() : calls[0])!() });
  const name = () => {
    try {
      return terminalHost.TerminalSerialNumber!();
    } catch {
      return undefined;
    }
  };
  let names: unknown[] = [];
  void awaitConstants().then(() => (names = [name()]));
  await vi.advanceTimersByTimeAsync(5_000);
  expect(names).toEqual([atStart]);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(name()).toBe(later);
  delete terminalHost.TerminalSerialNumber;
  vi.restoreAllMocks();
  vi.useRealTimers();
});
