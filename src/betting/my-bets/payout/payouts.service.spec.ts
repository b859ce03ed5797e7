import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { EMPTY } from 'rxjs';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { WebsocketService } from '../../../core/live/websocket.service';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { COMMAND_TIMEOUT } from '../../../core/requests/command';
import { config } from '../../../environments/config';
import { environment } from '../../../environments/environment';
import { CashoutType } from '../../../records/account.enums';
import { AppType } from '../../../records/app.enums';
import type { MyBet } from '../../../records/my-bet.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { PlayerSession } from '../../../session/player-session';
import { hashOf } from '../../../session/shared-login.service';
import { CouponService } from '../../receipts/receipt-queue.service';
import { VouchersService } from '../../receipts/vouchers.service';
import { coupon } from '../my-bets.fixture';
import { MyBetsService } from '../my-bets.service';
import { IN_CREDIT, PayoutsService } from './payouts.service';

const won = coupon(7, { isCashoutAvailable: true, payout: { gross: 22, net: 22, tax: 0 } });
const paid: MyBet = { ...won, isCashoutAvailable: false };
const inShop = { merchantData: { payoutInfo: { date: '2027-03-15T12:00:00Z', location: 'Rynek 7' } } };

const showSnackbar = vi.fn();
const vouchers = { add: vi.fn(), print: vi.fn(), of: vi.fn() };
const navigateToLogin = vi.fn();
const openDialog = vi.fn();
const receipts = { addCouponDataToQueue: vi.fn() };
let backend: HttpTestingController;

/** Restarts the app for this player. Only stored data survives the restart. */
function start(player: string): PayoutsService {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      {
        provide: AuthorizationService,
        useValue: { intervalBalanceRequest: vi.fn(), isLoggedInAsTerminal: () => player === 'kiosk' },
      },
      { provide: CouponService, useValue: receipts },
      { provide: DialogOutletService, useValue: { open: openDialog } },
      { provide: NavigationService, useValue: { checkIfShowLoginModal: () => player !== 'kiosk', navigateToLogin } },
      { provide: SnackbarService, useValue: { show: showSnackbar } },
      { provide: VouchersService, useValue: vouchers },
      { provide: WebsocketService, useValue: { myBet$: EMPTY } },
    ],
  });
  backend = TestBed.inject(HttpTestingController);
  TestBed.inject(PlayerSession).identify(player);
  return TestBed.inject(PayoutsService);
}
const settle = () => vi.advanceTimersByTimeAsync(0);
const request = async () => {
  await settle();
  return backend.expectOne(({ method }) => method === 'PUT');
};

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  localStorage.clear();
});
afterEach(() => {
  vi.useRealTimers();
  environment.idempotencyKeys = true;
});

it('a payout interrupted by a restart waits for another tap in the same account, and keeps its idempotency key', async () => {
  start('kiosk').begin(won, CashoutType.CASHVIO, () => true);
  const key = (await request()).request.headers.get('Idempotency-Key');
  await settle();

  expect(start('gracz').current()).toBeUndefined();
  const payouts = start('kiosk');
  expect(payouts.current()).toMatchObject({ state: 'unknown' });
  void payouts.send(payouts.current()!);
  // The terminal hasn't logged in again yet, so this 401 says nothing about the payout.
  (await request()).flush({ detail: 'Zaloguj się' }, { status: 401, statusText: '' });
  await settle();
  void payouts.send(payouts.current()!);
  const again = await request();
  expect(again.request.headers.get('Idempotency-Key')).toBe(key);
  again.flush({ ...paid, cashvioVoucher: { url: 'https://voucher.test' } });
  await settle();
  expect(vouchers.add).toHaveBeenCalledExactlyOnceWith({
    url: 'https://voucher.test',
    coupon: 7,
    owner: hashOf('kiosk'),
  });
  expect([payouts.current(), showSnackbar.mock.calls]).toEqual([undefined, []]);
});

it.each([
  { name: 'never arrived', player: 'kiosk', record: won, sent: 0, state: undefined },
  { name: 'was made', player: 'kiosk', record: paid, sent: 1, state: 'under-way' },
  { name: "can't be read", player: 'kiosk', record: {}, sent: 0, state: 'unknown' },
  { name: 'never arrived from a till', player: 'kasjer', record: won, sent: 0, state: 'to-confirm' },
])('long after a restart a shop sends a payout again only if it is on record: $name', async (one) => {
  const before = start(one.player);
  before.begin(won, one.player === 'kiosk' ? CashoutType.CASHVIO : CashoutType.MERCHANT, () => true);
  void before.send(before.current()!);
  await settle();
  vi.setSystemTime(Date.now() + COMMAND_TIMEOUT + 1);

  const payouts = start(one.player);
  void payouts.send(payouts.current()!);
  backend.expectOne(({ url }) => url.endsWith('details/CODE7')).flush(one.record);
  await settle();
  expect([backend.match(({ method }) => method === 'PUT').length, payouts.current()?.state]).toEqual([
    one.sent,
    one.state,
  ]);
});

it.each([
  { who: 'a guest', player: '', logins: 1 },
  { who: "a terminal's customer", player: 'kiosk', logins: 0 },
])('a payout that needs a login opens the login dialog or shows the refusal: $who', async ({ player, logins }) => {
  start(player).begin(won, CashoutType.CURRENT_SESSION, () => true);
  (await request()).flush({ detail: 'Zaloguj się' }, { status: 401, statusText: '' });
  await settle();
  backend.expectOne(({ url }) => url.endsWith('details/CODE7')).flush(won);
  await settle();
  expect([navigateToLogin.mock.calls.length, showSnackbar.mock.calls.length]).toEqual([logins, 1 - logins]);
});

it('an unanswered payout is still there after a restart, whatever another tab has paid out meanwhile', () => {
  const saved = () => dispatchEvent(new Event('pagehide'));
  const other = start('gracz');
  start('gracz').begin(won, CashoutType.CASHVIO, () => true);
  saved();
  other.begin(coupon(8), CashoutType.CASHVIO, () => true);
  saved();
  const left = start('gracz')['pending'].own();
  expect(left.map(({ coupon: { id } }) => id)).toEqual([7, 8]);
});

it('the request to hand out the money stays until the cashier has confirmed it, even over a restart', async () => {
  let payouts = start('kasjer');
  payouts.begin(won, CashoutType.MERCHANT, () => true);
  backend.expectNone(() => true);
  void payouts.send(payouts.current()!);
  (await request()).flush({ ...paid, ...inShop });
  await settle();
  payouts = start('kasjer');
  expect(payouts.current()).toMatchObject({ state: 'paid', coupon: { payout: { net: 22 } } });
  payouts.close(payouts.current()!);
  await settle();
  expect(start('kasjer').current()).toBeUndefined();
  expect(receipts.addCouponDataToQueue).toHaveBeenCalledOnce();
});

it.each([
  { name: 'accepted', hasKeys: true, words: 'Kupon numer 7: wypłacone 22.00 PLN' },
  { name: 'refused to a repeated request', hasKeys: false, words: 'Kupon numer 7 jest już wypłacony' },
])('a win that is paid just as the app closes is reported to its player at the next start: $name', async (one) => {
  environment.idempotencyKeys = one.hasKeys;
  start('gracz').begin(won, CashoutType.CURRENT_SESSION, () => true);
  (await request()).flush(one.hasKeys ? paid : {}, { status: one.hasKeys ? 200 : 400, statusText: '' });
  await settle();
  backend.match(() => true).forEach((read) => read.flush(paid));
  await settle();
  dispatchEvent(new Event('pagehide'));
  showSnackbar.mockClear();
  for (const player of ['premia', 'gracz']) {
    expect(showSnackbar).not.toHaveBeenCalled();
    start(player);
    TestBed.tick();
  }
  expect(showSnackbar).toHaveBeenCalledExactlyOnceWith({ content: expect.stringContaining(one.words) });
});

it("a terminal's customer who has left the ticket's page still learns that his win is in the terminal's credit", async () => {
  start('kiosk').begin(won, CashoutType.CURRENT_SESSION, () => false);
  (await request()).flush(paid);
  await settle();
  TestBed.tick();
  expect(showSnackbar).toHaveBeenCalledExactlyOnceWith({ content: `Kupon numer 7: 22.00 PLN ${IN_CREDIT}` });
});

it("a player who logs out at a terminal during his payout doesn't read that the win is in the terminal's credit", async () => {
  const payouts = start('kiosk');
  const session = TestBed.inject(PlayerSession);
  session.change('gracz');
  payouts.begin(won, CashoutType.CURRENT_SESSION, () => false);
  const sent = await request();
  session.change('kiosk');
  sent.flush(paid);
  await settle();
  session.change('gracz');
  TestBed.tick();
  expect(showSnackbar).toHaveBeenCalledExactlyOnceWith({ content: 'Kupon numer 7: wypłacone 22.00 PLN' });
});

describe('a terminal', () => {
  const { app } = config;
  beforeAll(() => (config.app = AppType.terminal));
  afterAll(() => (config.app = app));
  const scan = () => {
    const tickets = TestBed.inject(MyBetsService);
    tickets.scannedTicket.set(won.uuid);
    tickets.scannedAt = Date.now();
  };

  it.each([
    { bearer: 'has never shown the ticket', type: CashoutType.CURRENT_SESSION, isPaid: false },
    { bearer: 'has shown it 10 s ago', type: CashoutType.CURRENT_SESSION, scannedAgo: 10, isPaid: true },
    { bearer: 'has shown it 61 s ago', type: CashoutType.CURRENT_SESSION, scannedAgo: 61, isPaid: false },
    { bearer: 'has shown it to a cashier', type: CashoutType.MERCHANT, scannedAgo: 61, isPaid: true },
  ])('pays whoever $bearer: $isPaid', ({ type, scannedAgo, isPaid }) => {
    const payouts = start('kiosk');
    if (scannedAgo) scan();
    vi.setSystemTime(Date.now() + 1000 * (scannedAgo ?? 0));
    payouts.begin(won, type, () => true);
    expect([!!payouts.current(), openDialog.mock.calls]).toEqual([isPaid, isPaid ? [] : [['qrcode-scanner']]]);
  });

  it('hands out a voucher whose answer was lost only after another scan of the ticket', async () => {
    const payouts = start('kiosk');
    scan();
    payouts.begin(won, CashoutType.CASHVIO, () => true);
    await vi.advanceTimersByTimeAsync(61_000);
    backend.match(() => true);
    void payouts.send(payouts.current()!);
    backend.expectNone(() => true);
    expect([payouts.current(), openDialog.mock.calls]).toEqual([undefined, [['qrcode-scanner']]]);
    scan();
    void payouts.send(payouts.openOf(won)!);
    backend.expectOne(({ url }) => url.endsWith('details/CODE7')).flush(paid);
    (await request()).flush({ ...paid, cashvioVoucher: { url: 'https://voucher.test' } });
    await settle();
    expect(vouchers.add).toHaveBeenCalledOnce();
  });
});

it.each([
  { name: 'paid', type: CashoutType.CURRENT_SESSION, record: paid, credited: 7, state: undefined },
  { name: 'paid in a shop', type: CashoutType.CURRENT_SESSION, record: { ...paid, ...inShop }, state: undefined },
  { name: 'not paid yet', type: CashoutType.CURRENT_SESSION, record: won, state: 'unknown' },
  { name: 'paid by some till', type: CashoutType.MERCHANT, record: { ...paid, ...inShop }, state: 'unknown' },
  { name: 'paid by a voucher that is lost', type: CashoutType.CASHVIO, record: paid, state: 'unknown' },
  {
    name: 'paid by some till, and the browser has repeated the request',
    type: CashoutType.MERCHANT,
    record: { ...paid, ...inShop },
    status: 400,
    state: 'unknown',
  },
])('without idempotency keys, a payout whose answer was lost is looked up and not sent again: $name', async (one) => {
  environment.idempotencyKeys = false;
  const payouts = start('gracz');
  payouts.begin(won, one.type, () => true);
  if (one.type === CashoutType.MERCHANT) void payouts.send(payouts.current()!);
  (await request()).flush({ detail: 'Już wypłacony' }, { status: one.status ?? 502, statusText: '' });
  await settle();
  backend.expectOne(({ url }) => url.endsWith('details/CODE7')).flush(one.record);
  await settle();
  expect([payouts.credited()?.id, payouts.current()?.state]).toEqual([one.credited, one.state]);
  backend.verify();
});

it('without idempotency keys, a payout counts as not made only after its time limit', async () => {
  environment.idempotencyKeys = false;
  const payouts = start('gracz');
  const findUnpaid = async () => {
    await settle();
    backend.expectOne(({ url }) => url.endsWith('details/CODE7')).flush(won);
    await settle();
    return payouts.current()?.state;
  };
  payouts.begin(won, CashoutType.CURRENT_SESSION, () => true);
  (await request()).flush(null, { status: 502, statusText: '' });
  await findUnpaid();
  void payouts.send(payouts.current()!);
  expect(await findUnpaid()).toBe('unknown');
  await vi.advanceTimersByTimeAsync(COMMAND_TIMEOUT + 1);
  void payouts.send(payouts.current()!);
  expect(await findUnpaid()).toBeUndefined();
  expect(showSnackbar).toHaveBeenCalledExactlyOnceWith({ content: 'Kupon numer 7 nie został wypłacony' });
});
