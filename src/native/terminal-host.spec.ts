import { awaitConstants, terminalHost, tryHost } from './terminal-host';

const fail = () => {
  throw 'starting';
};

it.each([
  { host: 'returns promises', names: [async () => 'kioskdesk'], width: async () => 576, wait: 0 },
  { host: "doesn't know its name at first", names: [async () => fail(), fail, async () => 'kioskdesk'], wait: 10_000 },
  {
    host: 'never tells the width',
    names: [async () => 'kioskdesk'],
    width: () => new Promise(() => undefined),
    wait: 5_000,
  },
])('the app starts with the name of a host that $host', async ({ names, width, wait }) => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  Object.assign(terminalHost, { TerminalSerialNumber: () => names.shift()!(), TerminalPrinterWidth: width });
  const before = Date.now();
  const start = awaitConstants().then(() => [terminalHost.TerminalSerialNumber!(), Date.now() - before]);
  await vi.advanceTimersByTimeAsync(wait);
  expect(await Promise.race([start, 'not started'])).toEqual(['kioskdesk', wait]);
  vi.restoreAllMocks();
  vi.useRealTimers();
});

it("an optional call's failure is only logged, even if it comes late", async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  for (const call of [fail, async () => fail()]) void tryHost(call);
  await vi.waitFor(() => expect(log).toHaveBeenCalledTimes(2));
  vi.restoreAllMocks();
});
