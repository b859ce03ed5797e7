import { HttpErrorResponse } from '@angular/common/http';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { BehaviorSubject, NEVER, Observable, Subject, concat, defer, takeUntil } from 'rxjs';
import { PlaceBetService } from '../../betting/betslip/services/placing/place-bet.service';
import { CouponService } from '../../betting/receipts/receipt-queue.service';
import { VouchersService } from '../../betting/receipts/vouchers.service';
import { WebsocketService } from '../../core/live/websocket.service';
import { LocalStorageService } from '../../core/device/local-storage.service';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { Command } from '../../core/requests/command';
import { type CommandOptions, HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { environment } from '../../environments/environment';
import { type SignedDeposit, terminalHost } from '../../native/terminal-host';
import { DisplayKind } from '../../records/app.enums';
import type { UserInfo } from '../../records/session.model';
import { AuthorizationService } from '../../session/authorization.service';
import { Door } from '../../session/door/door.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { DisplayLink, TerminalCash } from '../../session/ports';
import { CashPayoutService } from './cash-payout.service';
import type { DepositInfo } from './deposit';
import { MoneyDepositService } from './money-deposit.service';
import { TerminalBlockService } from '../terminal-block/terminal-block.service';

/** A terminal's printer and bank-note acceptor. Their state survives a reload of the page. */
class Hardware {
  state: 'enabled' | 'paused' | 'disabled' = 'disabled';
  deposits: SignedDeposit[] = [];
  swallowed = 0;
  vouchers = new Set<string>();
  hasPaper = true;
  saved = '';

  connect(): void {
    Object.assign(terminalHost, {
      TerminalPrinterWidth: () => 600,
      TerminalSave: (_key: string, text: string) => (this.saved = text),
      TerminalLoad: () => this.saved,
      TerminalPrint: (image: string) => {
        if (!this.hasPaper) throw 'no paper';
        this.vouchers.add(image);
      },
      TerminalGetMoneyDepositHardware: () => ({ deposit_supported: true }),
      TerminalEnableMoneyDeposit: () => (this.state = 'enabled'),
      TerminalPauseMoneyDeposit: () => (this.state = 'paused'),
      TerminalDisableMoneyDeposit: () => (this.state = 'disabled'),
      TerminalGetMoneyDepositStatus: () => this.deposits,
      TerminalServerConfirmedMoneyTransaction: (id: string) => {
        this.deposits = this.deposits.map((one) =>
          one.signed_data.includes(`"${id}"`)
            ? { ...one, signed_data: one.signed_data.replace('"server_confirmed":false', '"server_confirmed":true') }
            : one,
        );
      },
    });
  }

  insert(value: number): void {
    if (this.state !== 'enabled') return;
    this.swallowed += value;
    this.add({ transaction_id: `n${this.deposits.length}`, deposit_value: String(value), server_confirmed: false });
    terminalHost.onTerminalMoneyDepositStatus?.(this.deposits);
  }

  add(data: object | string): void {
    const signed_data = typeof data === 'string' ? data : JSON.stringify(data);
    this.deposits = [...this.deposits, { signed_data, signature: '' }];
  }
}

type Fault = 'none' | 'lost' | 'answer lost' | 'error';

class Sportsbook {
  /** The terminal's credit in cents. */
  credit = 0;
  faults: () => Fault = () => 'none';
  delay = 50;
  isOff = false;
  reports: unknown[][] = [];
  rejected = new Set<string>();
  private readonly notes = new Set<string>();
  private readonly vouchers = new Map<string, string>();

  readonly put = (url: string, body: unknown, key = '') =>
    new Observable<unknown>((listener) => {
      const fault = this.isOff ? 'lost' : this.faults();
      // The sportsbook processes a request even if the page that sent it has been closed.
      setTimeout(() => {
        if (fault === 'lost') return listener.error(new HttpErrorResponse({ status: 0 }));
        if (fault === 'error') return listener.error(new HttpErrorResponse({ status: 502, error: 'gateway' }));
        const answer = url.endsWith('cashvio-cashout/') ? this.payOut(key) : this.book(body as SignedDeposit[]);
        if (fault === 'answer lost') return listener.error(new HttpErrorResponse({ status: 0 }));
        if (!answer) return listener.error(new HttpErrorResponse({ status: 400, error: { detail: 'nic do wypłaty' } }));
        listener.next(answer);
        listener.complete();
      }, this.delay);
    });

  move(amount: number): void {
    this.credit += amount;
  }

  private book(deposits: SignedDeposit[]) {
    this.reports.push(deposits);
    const transactions = deposits.map(({ signed_data }) => {
      const { transaction_id: transactionId, deposit_value } = JSON.parse(signed_data);
      if (this.rejected.has(transactionId)) return { transactionId, status: 'rejected' };
      if (!this.notes.has(transactionId)) this.move(100 * deposit_value);
      this.notes.add(transactionId);
      return { transactionId, status: 'confirmed' };
    });
    return { transactions, currency: 'PLN', realMoney: this.credit / 100 };
  }

  private payOut(key: string) {
    let url = this.vouchers.get(key);
    if (!url && this.credit <= 0) return undefined;
    url ??= `https://vouchers.test/${this.vouchers.size}?amount=${this.credit}`;
    if (!this.vouchers.has(key)) this.credit = 0;
    this.vouchers.set(key, url);
    return { cashvioVoucher: { url } };
  }
}

const amountOf = (voucher: string) => Number(voucher.split('amount=')[1]);

let hardware: Hardware;
let sportsbook: Sportsbook;
let cashAcceptor: boolean;
/** Whether the printer has refused a ticket. */
const blocksSales = signal(false);
const snack = vi.fn();
const navigation = { blockTerminal: vi.fn(async () => true), unblockTerminal: vi.fn(async () => true) };
const logOut = vi.fn(async () => true);
const unloaded = new Subject<void>();

/** Reloads the page. The hardware and the sportsbook keep their state. */
function load() {
  unloaded.next();
  TestBed.resetTestingModule();
  const isLoggedIn = new BehaviorSubject(true);
  const infoResponseSubject$ = new BehaviorSubject<Partial<UserInfo> | undefined>(undefined);
  const balance = new BehaviorSubject<number | null>(null);
  const betPlacedSubject = new Subject<{ totalStake: { gross: number } }>();
  const session = {
    isLoggedIn, infoResponseSubject$, balance,
    isLoggedInAsTerminal: () => isLoggedIn.value,
    isLoggedInAsMerchant: () => true,
    getBalance: async () => balance.next(sportsbook.credit / 100),
  }; // prettier-ignore
  let isGone = false;
  unloaded.subscribe(() => (isGone = true));
  const put = (url: string, body: unknown, { key }: CommandOptions) =>
    new Command(
      (header) =>
        defer(() => {
          const answer = sportsbook.put(url, body, header['Idempotency-Key']);
          return isGone ? NEVER : concat(answer.pipe(takeUntil(unloaded)), NEVER);
        }),
      { key },
    );
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: AuthorizationService, useValue: session },
      { provide: Door, useValue: { logOut } },
      { provide: HttpUserManagerService, useValue: { put } },
      { provide: WebsocketService, useValue: { opened$: new Subject() } },
      { provide: SettingsService, useValue: { getSettings: async () => ({ terminal: { cashAcceptor } }) } },
      { provide: CouponService, useValue: { blocksSales, releaseTerminal: () => blocksSales.set(false) } },
      { provide: PlaceBetService, useValue: { betPlacedSubject } },
      { provide: NavigationService, useValue: navigation },
      { provide: SnackbarService, useValue: { show: snack } },
    ],
  });
  TestBed.inject(DisplayLink).currentDisplay.next(DisplayKind.MAIN);
  const money = TestBed.inject(MoneyDepositService);
  let info: DepositInfo | undefined;
  money.depositInfo.subscribe((one) => (info = one));
  const cash = TestBed.inject(TerminalCash);
  return {
    money, session, isLoggedIn, infoResponseSubject$,
    payout: TestBed.inject(CashPayoutService),
    vouchers: TestBed.inject(VouchersService),
    info: () => info,
    allowsBets: () => cash.allowsBets(),
    /** Places a bet if the terminal allows it. Returns the stake, or 0 if there is no bet. Amounts are in cents. */
    bet(stake: number) {
      if (!cash.allowsBets() || stake > sportsbook.credit) return 0;
      sportsbook.move(-stake);
      betPlacedSubject.next({ totalStake: { gross: stake / 100 } });
      return stake;
    },
  }; // prettier-ignore
}
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  for (const method of ['error', 'debug'] as const) vi.spyOn(console, method).mockImplementation(() => undefined);
  localStorage.clear();
  let drawn = '';
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue({
    drawImage: (image: HTMLImageElement) => (drawn = image.src),
  } as unknown as CanvasRenderingContext2D as never);
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockImplementation(() => drawn);
  HTMLImageElement.prototype.decode = async () => undefined;
  hardware = new Hardware();
  hardware.connect();
  sportsbook = new Sportsbook();
  cashAcceptor = true;
  blocksSales.set(false);
});
afterEach(() => {
  TestBed.resetTestingModule();
  environment.terminal.balanceLimit = null;
  vi.restoreAllMocks();
  vi.useRealTimers();
});

it('no cent is lost or created in 500 random steps with faults, reloads and an empty printer', async () => {
  let seed = 20261225;
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  const faults = ['none', 'none', 'none', 'lost', 'answer lost', 'error'] as const;
  sportsbook.faults = () => faults[random(faults.length)]!;
  let page = load();
  await pass(1000);
  const sum = { stakes: 0, wins: 0, payouts: 0 };
  for (let step = 0; step < 500; step++) {
    const what = random(20);
    if (what < 7) hardware.insert([10, 20, 50, 100][random(4)]!);
    else if (what < 13) sum.stakes += page.bet(200 + random(3000));
    else if (what < 14 && page.allowsBets()) {
      const win = random(5000);
      sportsbook.move(win);
      sum.wins += win;
    } else if (what < 16) void page.money.withdraw();
    else if (what < 17) page = load();
    else if (what < 18) hardware.hasPaper = random(3) > 0;
    else if (what < 19) void page.vouchers.print();
    else sportsbook.isOff = random(3) === 0;
    await pass(random(4) === 0 ? 40_000 : random(3000));
  }
  sportsbook.faults = () => 'none';
  sportsbook.isOff = false;
  hardware.hasPaper = true;
  await pass(120_000);
  await page.vouchers.print();
  // The app learns of a win only when it next reports inserted banknotes or requests the balance. It might do neither
  // after this point, so the test requests the balance.
  await page.session.getBalance();
  await pass(10_000);
  const paid = [...hardware.vouchers].map(amountOf).reduce((total, one) => total + one, 0);
  expect(hardware.vouchers.size).toBeGreaterThan(10);
  expect(sum.stakes).toBeGreaterThan(0);
  expect(paid + sportsbook.credit).toBe(100 * hardware.swallowed + sum.wins - sum.stakes);
  expect(page.info()).toMatchObject({ sum: sportsbook.credit / 100, unconfirmedSum: 0 });
  expect([hardware.state, page.payout.isUnderWay()]).toEqual(['enabled', false]);
});

it('only new notes are reported, only booked ones are confirmed to the host, and unreadable ones are skipped', async () => {
  hardware.add('{');
  hardware.add({ transaction_id: 'x', deposit_value: 'x', server_confirmed: true });
  hardware.add({ transaction_id: 'old', deposit_value: '20' });
  sportsbook.rejected.add('n3');
  const page = load();
  await pass(1000);
  hardware.insert(50);
  await pass(1000);
  expect(sportsbook.reports.at(-1)).toHaveLength(1);
  expect(hardware.deposits[3]!.signed_data).toContain('"server_confirmed":false');
  expect(page.info()).toMatchObject({ sum: 0, unconfirmedSum: 70 });
  sportsbook.rejected.clear();
  await page.money['host'].forceEmitCurrentStatus();
  await pass(1000);
  expect(hardware.deposits[3]!.signed_data).toContain('"server_confirmed":true');
  expect(page.info()).toMatchObject({ sum: 50, source: 1 });
});

it('the acceptor takes no notes that nobody could bet or withdraw', async () => {
  const page = load();
  await pass(1000);
  expect(page.allowsBets()).toBe(false);
  sportsbook.isOff = true;
  hardware.insert(50);
  await pass(3000);
  expect(hardware.state).toBe('paused');
  expect(snack).toHaveBeenCalledExactlyOnceWith({ content: 'connection-problem' });
  await pass(8 * 3_600_000);
  sportsbook.isOff = false;
  await pass(30_100);
  expect([hardware.state, sportsbook.credit, page.allowsBets()]).toEqual(['enabled', 5000, true]);
  page.isLoggedIn.next(false);
  expect(hardware.state).toBe('paused');
});

it('a payout whose answer was lost survives a reload, and blocks notes and bets until the voucher is there', async () => {
  let page = load();
  await pass(1000);
  hardware.insert(100);
  await pass(1000);
  void page.money.withdraw();
  await pass(2060);
  sportsbook.faults = () => 'answer lost';
  await pass(5000);
  expect([sportsbook.credit, hardware.vouchers.size]).toEqual([0, 0]);
  hardware.add({ transaction_id: 'late', deposit_value: '20', server_confirmed: false });
  terminalHost.onTerminalMoneyDepositStatus?.(hardware.deposits);
  await pass(5000);
  const reports = sportsbook.reports.length;
  const slowDisk = () => new Promise<void>((resolve) => setTimeout(resolve, 2000));
  vi.spyOn(LocalStorageService.prototype, 'untilOnDisk').mockImplementationOnce(slowDisk);
  page = load();
  await pass(1000);
  terminalHost.onTerminalMoneyDepositStatus?.(hardware.deposits);
  await pass(4000);
  expect([hardware.state, page.allowsBets(), page.payout.isUnderWay()]).toEqual(['paused', false, true]);
  expect(sportsbook.reports, 'no banknote is booked before the payout').toHaveLength(reports);
  hardware.hasPaper = false;
  sportsbook.faults = () => 'none';
  await pass(40_000);
  const sums = page.vouchers.waiting().map(({ amount }) => amount);
  // The voucher's amount is unknown, because its payout was requested before the page was reloaded.
  expect([hardware.state, page.payout.isUnderWay(), sums]).toEqual(['paused', false, [undefined]]);
  hardware.hasPaper = true;
  await page.vouchers.print();
  expect([...hardware.vouchers].map(amountOf)).toEqual([10_000]);
  expect(sportsbook.credit).toBe(2000);
  expect(page.vouchers.waiting()).toEqual([]);
});

it('a voucher that waits for paper shows a cashier its amount, including the last note', async () => {
  const page = load();
  await pass(1000);
  hardware.insert(100);
  await pass(1000);
  hardware.hasPaper = false;
  hardware.insert(20);
  void page.money.withdraw();
  await pass(5000);
  expect(page.vouchers.waiting().map(({ amount }) => amount)).toEqual([120]);
});

it('notes that an acceptor took before it failed are credited and paid out', async () => {
  const page = load();
  await pass(1000);
  const fail = () => {
    throw 'device error';
  };
  terminalHost.TerminalServerConfirmedMoneyTransaction = fail;
  hardware.insert(50);
  await pass(1000);
  expect([page.money.credit(), page.allowsBets()]).toEqual([50, true]);
  terminalHost.TerminalDisableMoneyDeposit = terminalHost.TerminalGetMoneyDepositStatus = fail;
  void page.money.withdraw();
  await pass(5000);
  expect([...hardware.vouchers].map(amountOf)).toEqual([5000]);
  expect([page.money.credit(), page.payout.isUnderWay()]).toEqual([0, false]);
});

it('credit is paid out without an acceptor, too, and a payout that the last run left unanswered comes first', async () => {
  terminalHost.TerminalGetMoneyDepositHardware = () => {
    throw 'still starting';
  };
  const withdraw = async ({ money }: ReturnType<typeof load>) => {
    void money.withdraw();
    await pass(1000);
  };
  let page = load();
  sportsbook.move(3000);
  await page.session.getBalance();
  await pass(1000);
  expect([page.money.credit(), page.allowsBets()]).toEqual([30, true]);
  sportsbook.faults = () => 'answer lost';
  await withdraw(page);
  sportsbook.faults = () => 'none';
  page = load();
  await pass(1000);
  await page.vouchers.print();
  sportsbook.move(2000);
  await page.session.getBalance();
  expect(page.money.credit()).toBe(20);
  await withdraw(page);
  expect([...hardware.vouchers].map(amountOf)).toEqual([3000, 2000]);
  expect(page.money.credit()).toBe(0);

  hardware.connect();
  await pass(60_000);
  expect(hardware.state).toBe('enabled');
  delete terminalHost.TerminalPrint;
  sportsbook.move(1000);
  await page.session.getBalance();
  expect(page.money.credit()).toBe(0);
});

it("while a ticket waits for paper, the terminal takes neither notes nor bets, except a logged-in player's bets", async () => {
  const page = load();
  await pass(1000);
  hardware.insert(50);
  await pass(1000);
  const state = () => [hardware.state, page.allowsBets(), page.money.credit()];
  expect(state()).toEqual(['enabled', true, 50]);
  blocksSales.set(true);
  await pass(100);
  expect(state()).toEqual(['paused', false, 0]);
  page.isLoggedIn.next(false);
  blocksSales.set(true);
  await pass(100);
  expect(page.allowsBets()).toBe(true);
  page.isLoggedIn.next(true);
  await pass(100);
  expect(state()).toEqual(['enabled', true, 50]);
});

it("the acceptor is on or off as the operator's settings say, from the start and within a minute of a change", async () => {
  hardware.state = 'enabled';
  cashAcceptor = false;
  load();
  await pass(1000);
  const states = [hardware.state];
  for (cashAcceptor of [true, false, true]) {
    await pass(60_000);
    states.push(hardware.state);
  }
  expect(states).toEqual(['paused', 'enabled', 'paused', 'enabled']);
});

it('the notes of the last run are credited at once, even if the acceptor is switched off', async () => {
  hardware.add({ transaction_id: 'late', deposit_value: '20', server_confirmed: false });
  cashAcceptor = false;
  const page = load();
  await pass(1000);
  for (let reads = 0; reads < 2; reads++) {
    await page.session.getBalance();
    await pass(1000);
  }
  expect([hardware.state, sportsbook.credit, page.money.credit(), page.allowsBets()]).toEqual([
    'paused',
    2000,
    20,
    true,
  ]);
});

it('the customer sees why a payout is refused, and the acceptor takes notes again', async () => {
  const page = load();
  await pass(1000);
  void page.money.withdraw();
  await pass(5000);
  expect(snack).toHaveBeenCalledWith({ content: 'cannot-payout', notTranslatedContent: ': nic do wypłaty' });
  expect([hardware.state, page.payout.isUnderWay()]).toEqual(['enabled', false]);
});

it("a full terminal is blocked until a cashier comes, and isn't blocked again before it has been empty", async () => {
  environment.terminal.balanceLimit = 200;
  const page = load();
  await pass(1000);
  hardware.insert(100);
  await pass(1000);
  expect(hardware.state).toBe('enabled');
  hardware.insert(100);
  await pass(1000);
  expect([hardware.state, page.money.checkIfTerminalBlocked()]).toEqual(['paused', true]);
  expect(snack).toHaveBeenLastCalledWith({ content: 'cash-acceptor-disabled' });
  // After this navigation no dialog is open, so the dialog that blocks the terminal must open again.
  await TestBed.inject(Router).navigateByUrl('/');
  expect(navigation.blockTerminal).toHaveBeenCalledTimes(2);

  const refused = vi.fn();
  TestBed.inject(TerminalBlockService).releaseRefused.subscribe(refused);
  page.infoResponseSubject$.next({ status: 'logged', user_type: 'p' });
  expect([logOut, refused].map((one) => one.mock.calls.length)).toEqual([1, 1]);
  expect(page.money.checkIfTerminalBlocked()).toBe(true);
  page.infoResponseSubject$.next({ status: 'logged', user_type: 'm' });
  expect([page.money.checkIfTerminalBlocked(), hardware.state]).toEqual([false, 'paused']);

  page.bet(5000);
  await pass(1000);
  expect(snack).toHaveBeenLastCalledWith({ content: 'cash-acceptor-enabled' });
  hardware.insert(100);
  await pass(1000);
  expect([hardware.state, page.money.checkIfTerminalBlocked()]).toEqual(['paused', false]);
});
