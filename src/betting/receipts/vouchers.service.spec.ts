import { TestBed } from '@angular/core/testing';
import { config } from '../../environments/config';
import { terminalHost } from '../../native/terminal-host';
import { AppType } from '../../records/app.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { PlayerSession } from '../../session/player-session';
import { BetslipPlayer } from '../betslip/betslip-player.service';
import { VouchersService } from './vouchers.service';

const voucher = (coupon: number, owner?: string) => ({ url: `https://vouchers.test/${coupon}`, coupon, owner });

/** Opens a new tab, which reads what earlier tabs have stored. */
function open(): VouchersService {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [{ provide: AuthorizationService, useValue: { isLoggedInAsMerchant: () => true } }],
  });
  return TestBed.inject(VouchersService);
}

it.each([
  { fault: 'without a picture', isMissing: true, host: 'returns nothing' },
  { fault: 'that is too long for the printer', isMissing: false, host: 'returns a promise' },
])("a voucher $fault doesn't hold up the others, and can be put aside for later", async ({ isMissing, host }) => {
  localStorage.clear();
  vi.spyOn(console, 'error').mockReturnValue();
  const refusals = new Map([['https://vouchers.test/1', isMissing ? '404' : 'error 5002: Printout is too big']]);
  const papers: string[] = [];
  let [drawn, hasPaper] = ['', true];
  const print = (picture: string) => {
    if (!hasPaper) throw 'Brak papieru';
    if (refusals.has(picture)) throw refusals.get(picture);
    papers.push(picture);
  };
  terminalHost.TerminalPrint = host === 'returns a promise' ? async (picture) => print(picture) : print;
  HTMLImageElement.prototype.decode = async function () {
    if (isMissing && refusals.has(this.src)) throw new Error('404');
  };
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockImplementation(() => drawn);
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue({
    drawImage: ({ src }: HTMLImageElement) => (drawn = src),
  } as never);
  const vouchers = open();
  const left = () => [vouchers.waiting(), vouchers.putAside()].map((list) => list.map(({ coupon }) => coupon));
  [1, 2].forEach((coupon) => vouchers.add(voucher(coupon)));
  await vouchers.print();
  expect([left(), vouchers.unprintable(), papers.length]).toEqual([[[1], []], [...refusals.keys()], 1]);
  vouchers.setAside(vouchers.waiting()[0]!);
  refusals.clear();
  vouchers.add(voucher(3));
  await vouchers.print();
  expect([left(), papers.length]).toEqual([[[], [1]], 2]);
  vouchers.setAside(vouchers.putAside()[0]!, false);
  // A voucher isn't marked as unprintable if only the paper is missing.
  hasPaper = false;
  await vouchers.print();
  expect([left(), vouchers.unprintable()]).toEqual([[[1], []], []]);
  hasPaper = true;
  await vouchers.print();
  expect([left(), papers.length]).toEqual([[[], []], 3]);
  delete terminalHost.TerminalPrint;
  vi.restoreAllMocks();
});

it.each([
  { what: 'the power was cut', seconds: undefined, mayBeOut: true },
  { what: 'the printer failed after 40 s', seconds: 40, mayBeOut: true },
  { what: 'the printer failed at once', seconds: 1, mayBeOut: false },
])('if $what, it is asked whether the voucher has come out: $mayBeOut', async ({ seconds, mayBeOut }) => {
  localStorage.clear();
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockReturnValue('picture');
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue({ drawImage: vi.fn() } as never);
  HTMLImageElement.prototype.decode = async () => undefined;
  const print = vi.fn(
    () =>
      new Promise<void>((_, reject) => seconds && setTimeout(() => reject('Drukarka nie odpowiada'), seconds * 1000)),
  );
  terminalHost.TerminalPrint = print;
  let vouchers = open();
  vouchers.add(voucher(1));
  void vouchers.print();
  await vi.advanceTimersByTimeAsync(60_000);
  dispatchEvent(new Event('pagehide'));
  vouchers = open();
  expect(vouchers.waiting().map((one) => !!one.mayBeOut)).toEqual([mayBeOut]);
  void vouchers.print();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(print).toHaveBeenCalledTimes(mayBeOut ? 1 : 2);
  vouchers.printAgain(vouchers.waiting()[0]!);
  await vi.advanceTimersByTimeAsync(0);
  expect(print).toHaveBeenCalledTimes(mayBeOut ? 2 : 3);
  delete terminalHost.TerminalPrint;
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it("a voucher isn't lost when another tab stores the next one, and a coupon shows its latest voucher", () => {
  localStorage.clear();
  const first = open();
  const save = () => dispatchEvent(new Event('pagehide'));
  const second = open();
  second.add(voucher(1));
  save();
  first.add(voucher(2));
  save();
  const later = open();
  expect([1, 2].map((coupon) => later.of(coupon)?.coupon)).toEqual([1, 2]);
  later.add({ coupon: 1, url: 'https://vouchers.test/latest' });
  expect(later.of(1)?.url).toBe('https://vouchers.test/latest');
});

it.each([
  { app: AppType.web, kept: [false, true, true], oldest: 1 },
  { app: AppType.mobileAndroidApp, kept: [true, true, true], oldest: 2 },
])('a logout deletes the address of a seen voucher, but not on a phone ($app)', ({ app, kept, oldest }) => {
  const { app: own } = config;
  config.app = app;
  localStorage.clear();
  const vouchers = open();
  TestBed.inject(BetslipPlayer);
  for (const one of [voucher(2, 'gracz'), voucher(1, 'gracz'), voucher(3)]) vouchers.add(one);
  vouchers.markSeen(vouchers.of(1)!);
  vouchers.markSeen(vouchers.of(3)!);
  TestBed.inject(PlayerSession).left$.next();
  dispatchEvent(new Event('pagehide'));
  config.app = own;
  expect([1, 2, 3].map((coupon) => !!vouchers.of(coupon)!.url)).toEqual(kept);
  expect(localStorage.getItem('payouts')!.includes('vouchers.test/1')).toBe(kept[0]);
  // Now there are 21 vouchers, one more than a device without a printer keeps.
  for (let coupon = 4; coupon <= 21; coupon++) vouchers.add(voucher(coupon));
  expect([1, 2].filter((coupon) => !vouchers.of(coupon))).toEqual([oldest]);
});
