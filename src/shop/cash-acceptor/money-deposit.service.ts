import { Service, computed, inject, signal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { ReplaySubject, Subject, combineLatest, defer, distinctUntilChanged, pairwise, repeat, retry } from 'rxjs';
import { BetslipPlayer } from '../../betting/betslip/betslip-player.service';
import { PlaceBetService } from '../../betting/betslip/services/placing/place-bet.service';
import { PrintersService } from '../../betting/receipts/printers.service';
import { CouponService } from '../../betting/receipts/receipt-queue.service';
import { VouchersService } from '../../betting/receipts/vouchers.service';
import { WebsocketService } from '../../core/live/websocket.service';
import { SnackContentEnum, SnackbarService } from '../../core/messages/snackbar.service';
import { roundStake, sumOfStakes } from '../../core/money/money';
import { backoff } from '../../core/requests/backoff';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { environment } from '../../environments/environment';
import { type SignedDeposit, hostWith } from '../../native/terminal-host';
import { DisplayKind } from '../../records/app.enums';
import type { AcceptorTransactionsResponse } from '../../records/cash-acceptor.model';
import { AuthorizationService } from '../../session/authorization.service';
import { DisplayLink, TerminalCash } from '../../session/ports';
import { TerminalBlockService } from '../terminal-block/terminal-block.service';
import { AcceptorTransactionsService } from './acceptor-transactions.service';
import { CashAcceptorHost } from './cash-acceptor-host.service';
import { CashPayoutService } from './cash-payout.service';
import { type DepositInfo, DepositSource, type ReadDeposit, readDeposits } from './deposit';
import { getPlacedBetValue, setPlacedBetValue } from './placed-bet-value';

/** Why the acceptor must not accept notes. */
type Obstacle = 'session' | 'limit' | 'connection' | 'payout' | 'printer' | 'switched off';

/**
 * Milliseconds between checks whether the terminal has an active acceptor. It may start late, and the operator can
 * switch it on or off.
 */
const NEXT_LOOK = 60_000;
const HELD = 'terminalCredit';

/** Turns inserted bank notes into the terminal's credit, and the credit into a voucher. */
@Service()
export class MoneyDepositService {
  readonly depositInfo = new ReplaySubject<DepositInfo>(1);
  readonly isLoggedInAsTerminal = new ReplaySubject<boolean>(1);
  readonly activated = new Subject<void>();
  readonly withdrawEmitter = new Subject<true>();

  private readonly host = inject(CashAcceptorHost);
  private readonly transactions = inject(AcceptorTransactionsService);
  private readonly payout = inject(CashPayoutService);
  private readonly session = inject(AuthorizationService);
  private readonly settingsService = inject(SettingsService);
  private readonly opened$ = inject(WebsocketService).opened$;
  private readonly betslipPlayer = inject(BetslipPlayer);
  private readonly placeBetService = inject(PlaceBetService);
  private readonly block = inject(TerminalBlockService);
  private readonly snackbar = inject(SnackbarService);
  private readonly terminalCash = inject(TerminalCash);
  private readonly displayLink = inject(DisplayLink);
  private readonly printers = inject(PrintersService);
  private readonly receipts = inject(CouponService);
  private readonly vouchers = inject(VouchersService);

  private hasBegun = false;
  private isStarted = false;
  private readonly obstacles = new Set<Obstacle>(['session']);
  private readonly confirmed = new Set<unknown>();
  private currency = '';
  private info?: DepositInfo;
  /**
   * The terminal's credit, as last reported by the sportsbook. If there is no report yet, or no note acceptor, the
   * value is undefined and `credit` uses the balance of the terminal's own account.
   */
  private readonly realMoney = signal<number | undefined>(undefined);
  private readonly balance = toSignal(this.session.balance);
  private readonly isTerminal = toSignal(this.isLoggedInAsTerminal, { initialValue: false });
  /** Whether a ticket or a voucher is still waiting for the printer. */
  private readonly isPrinterStuck = computed(() => this.receipts.blocksSales() || this.vouchers.due().length > 0);
  /**
   * Whether to block the terminal when its credit reaches the limit. After a block, this stays false until the credit
   * has dropped to 0.
   */
  private blockTerminalOnLimit = true;

  /** Sum of the inserted notes that aren't part of the credit yet. */
  readonly awaitedSum = signal(0);
  /** Whether the sportsbook refuses to book one of the inserted notes. */
  readonly isNoteRefused = signal(false);
  private refused: ReadonlySet<unknown> = new Set();

  /** The part of the terminal's credit that can be paid out now. */
  readonly credit = computed(() => {
    const sum = this.realMoney() ?? this.balance() ?? 0;
    const isPayable = this.isTerminal() && !this.payout.isUnderWay() && !this.isPrinterStuck();
    return isPayable && this.printers.canPrintThroughHost ? sum : 0;
  });
  /**
   * The terminal's last known credit: money that customers have inserted and that can be bet or withdrawn without
   * logging in. The credit is remembered here, because `balance` is the player's own money while a player is logged in.
   */
  readonly terminalCredit = signal(readCredit());

  constructor() {
    combineLatest([this.displayLink.currentDisplay, this.session.isLoggedIn]).subscribe(([display]) => {
      const isTerminal = this.session.isLoggedInAsTerminal();
      this.isLoggedInAsTerminal.next(isTerminal);
      if (display === DisplayKind.MAIN && isTerminal && !this.hasBegun) this.begin();
      if (this.session.isLoggedInAsMerchant()) this.receipts.releaseTerminal();
      this.updateTerminalCash();
    });
    this.session.balance.subscribe((balance) => {
      if (balance != null && this.session.isLoggedInAsTerminal()) this.storeCredit(balance);
    });
    toObservable(this.isPrinterStuck).subscribe((isStuck) => {
      if (isStuck) this.addObstacle('printer');
      else void this.removeObstacle('printer');
      this.updateTerminalCash();
    });
  }

  checkIfTerminalBlocked(): boolean {
    return this.block.isOn;
  }

  unblockTerminal(): void {
    this.block.release();
  }

  emitWithdraw(): void {
    this.withdrawEmitter.next(true);
  }

  /** Pays out the credit. Resolves when the acceptor may accept notes again. */
  async withdraw(): Promise<void> {
    if (this.payout.isUnderWay()) return;
    this.obstacles.add('payout');
    this.updateTerminalCash();
    const prepare = async () => {
      await this.host.disableCashAcceptor();
      // The sportsbook must know about every inserted banknote before it pays out the credit.
      await this.transactions.sendTransactions(await this.host.getStatus());
    };
    if (!this.isStarted || (await this.payout.prepare(prepare))) await this.finishPayout(this.terminalCredit());
    else {
      await this.removeObstacle('payout');
      this.updateTerminalCash();
    }
  }

  private async finishPayout(amount?: number): Promise<void> {
    await this.payout.finish(() => {
      setPlacedBetValue(0);
      this.realMoney.set(0);
      this.storeCredit(0);
      this.betslipPlayer.forget();
    }, amount);
    await this.removeObstacle('payout');
    this.updateTerminalCash();
    await this.updateDepositInfo();
    await this.session.getBalance().catch(() => undefined);
    // Without a banknote acceptor, nothing would ever update the 0 that was set above. If `realMoney` is undefined,
    // `credit` uses the balance of the terminal's account.
    if (!this.isStarted) this.realMoney.set(undefined);
  }

  /** Called at the terminal's first login after a page load. */
  private begin(): void {
    this.hasBegun = true;
    // If a payout was interrupted because the page was loaded again, it is finished first. Otherwise the next customer
    // would get the previous customer's voucher.
    if (this.payout.isUnanswered) {
      this.obstacles.add('payout');
      void this.finishPayout();
    }
    defer(() => this.settingsService.getSettings(true))
      .pipe(retry({ delay: (_, attempt) => backoff(attempt, this.opened$) }), repeat({ delay: NEXT_LOOK }))
      .subscribe(({ terminal }) => void this.applyAcceptorSetting(!!terminal?.cashAcceptor));
  }

  private async applyAcceptorSetting(isOn: boolean): Promise<void> {
    if (isOn) void this.removeObstacle('switched off');
    else if (!this.obstacles.has('switched off')) this.addObstacle('switched off');
    // Notes that are already in the acceptor must be booked, even if it has been switched off. If they were booked
    // later, another customer would get the credit.
    const isWanted = isOn || readDeposits(await this.host.getStatus()).some((one) => this.isAwaited(one));
    const isThere = (await this.host.isAvailable()) && hostWith('TerminalPrinterWidth', 'TerminalSave', 'TerminalLoad');
    if (isWanted && isThere && !this.isStarted) this.startAcceptor();
  }

  private startAcceptor(): void {
    this.isStarted = true;
    this.transactions.data.subscribe((answer) => this.takeAnswer(answer));
    this.host.status.subscribe((deposits) => void this.takeStatus(deposits));
    this.placeBetService.betPlacedSubject.subscribe(({ totalStake }) => void this.takeStake(totalStake.gross));
    this.session.balance.pipe(pairwise()).subscribe(([before, now]) => {
      if (now != null && this.session.isLoggedInAsTerminal()) void this.askHost(before !== now);
    });
    this.activated.next();
    this.transactions.isReachable.pipe(distinctUntilChanged()).subscribe((isReachable) => {
      if (isReachable) void this.removeObstacle('connection');
      else {
        this.addObstacle('connection');
        this.snackbar.show({ content: SnackContentEnum.CONNECTION_PROBLEM });
      }
    });
    this.isLoggedInAsTerminal.pipe(distinctUntilChanged()).subscribe((isTerminal) => {
      if (isTerminal) void this.removeObstacle('session');
      else this.addObstacle('session');
    });
    this.updateTerminalCash();
  }

  /** Requests the host's list of deposits, because the host may have accepted a note without reporting it. */
  private async askHost(hasMoneyMoved: boolean): Promise<void> {
    const deposits = await this.host.getStatus();
    const isAnyAwaited =
      this.transactions.isReachable.value && readDeposits(deposits).some((one) => this.isAwaited(one));
    if (hasMoneyMoved || isAnyAwaited) this.host.status.next(deposits);
  }

  private isAwaited({ server_confirmed, transaction_id }: ReadDeposit): boolean {
    return server_confirmed === false && !this.confirmed.has(transaction_id);
  }

  private addObstacle(obstacle: Obstacle): void {
    this.obstacles.add(obstacle);
    this.host.pauseCashAcceptor();
  }

  private async removeObstacle(obstacle: Obstacle): Promise<void> {
    if (this.obstacles.delete(obstacle) && this.obstacles.size === 0) await this.host.enableCashAcceptor();
  }

  private async takeStatus(deposits: readonly SignedDeposit[]): Promise<void> {
    for (const { transaction_id, server_confirmed } of readDeposits(deposits))
      if (server_confirmed) this.confirmed.add(transaction_id);
    void this.transactions.sendTransactions(deposits);
    await this.updateDepositInfo();
  }

  private async updateDepositInfo(): Promise<void> {
    const deposits = readDeposits(await this.host.getStatus());
    const unconfirmed = deposits.filter(({ transaction_id }) => !this.confirmed.has(transaction_id));
    const awaited = unconfirmed.filter((one) => this.isAwaited(one));
    this.awaitedSum.set(sumOfStakes(awaited.map(({ value }) => value)));
    this.isNoteRefused.set(awaited.some(({ transaction_id }) => this.refused.has(transaction_id)));
    this.publish({
      sum: roundStake(sumOfStakes(deposits.map(({ value }) => value)) - getPlacedBetValue()),
      unconfirmedSum: sumOfStakes(unconfirmed.map(({ value }) => value)),
      currency: this.currency,
      source: DepositSource.Terminal,
    });
  }

  private takeAnswer({ transactions, currency, realMoney }: AcceptorTransactionsResponse): void {
    this.currency = currency;
    // Confirms to the host only the banknotes that the sportsbook has booked. The app stops reporting a banknote once
    // it is confirmed, so a banknote that was confirmed too early would never be credited.
    const booked = transactions
      .filter(({ status }) => status === 'confirmed')
      .map(({ transactionId }) => transactionId);
    booked.forEach((id) => this.confirmed.add(id));
    this.refused = new Set(transactions.map(({ transactionId }) => transactionId).filter((id) => !booked.includes(id)));
    this.host.confimTransactions(booked);
    void this.correct(realMoney);
  }

  private async correct(realMoney: number): Promise<void> {
    const hasChanged = this.realMoney() !== realMoney;
    this.realMoney.set(realMoney);
    this.storeCredit(realMoney);
    this.updateTerminalCash();
    // The page's header shows the account's balance. Without this reload, the inserted note would seem to be lost.
    if (hasChanged) void this.session.getBalance().catch(() => undefined);
    // Removes the booked notes from the unconfirmed sum, because `realMoney` now includes them.
    await this.updateDepositInfo();
    const { info } = this;
    if (!info) return;
    if (info.sum !== realMoney)
      console.debug(`money deposit sum conflict: terminal(${info.sum}) != backend(${realMoney})`);
    if (!environment.terminal.backendCorrectionDeposit) return;
    const corrected = { ...info, sum: realMoney, currency: this.currency, source: DepositSource.Backend };
    this.publish(corrected);
    this.checkLimit(corrected.sum + corrected.unconfirmedSum);
  }

  private publish(info: DepositInfo): void {
    this.info = info;
    this.depositInfo.next(info);
  }

  private async takeStake(gross: number): Promise<void> {
    if (!this.session.isLoggedInAsTerminal()) return;
    setPlacedBetValue(roundStake(getPlacedBetValue() + gross));
    // This triggers a report to the sportsbook, whose response contains the remaining credit.
    await this.host.forceEmitCurrentStatus();
  }

  private checkLimit(level: number): void {
    const { balanceLimit } = environment.terminal;
    if (!balanceLimit || !this.session.isLoggedInAsTerminal()) return;
    if (level === 0) this.blockTerminalOnLimit = true;
    if (this.obstacles.size === 0 && level >= balanceLimit) {
      this.addObstacle('limit');
      this.snackbar.show({ content: SnackContentEnum.CASH_ACCEPTOR_DISABLED });
      if (!this.blockTerminalOnLimit) return;
      this.blockTerminalOnLimit = false;
      this.block.block();
    } else if (this.obstacles.has('limit') && level < balanceLimit) {
      void this.removeObstacle('limit');
      this.snackbar.show({ content: SnackContentEnum.CASH_ACCEPTOR_ENABLED });
    }
  }

  private updateTerminalCash(): void {
    const isTerminal = this.session.isLoggedInAsTerminal();
    const hasMoney = !this.isStarted || (this.realMoney() ?? 0) > 0;
    // Bets from the terminal's own account need inserted money and a working printer. Customers who are logged in to
    // their own account need neither.
    const isOpen = !isTerminal || (hasMoney && !this.isPrinterStuck());
    this.terminalCash.allowsBets.set(isOpen && !this.obstacles.has('payout'));
  }

  private storeCredit(credit: number): void {
    this.terminalCredit.set(credit);
    try {
      sessionStorage.setItem(HELD, String(credit));
    } catch {
      // The session storage is full or blocked. After a reload, the credit is unknown until the terminal's own account
      // is logged in again.
    }
  }
}

/**
 * Returns the terminal's credit that was stored before the page was reloaded. While a customer is logged in, the app
 * can't load the terminal's credit, so the stored amount is shown.
 */
function readCredit(): number {
  try {
    return Number(sessionStorage.getItem(HELD));
  } catch {
    return 0;
  }
}
