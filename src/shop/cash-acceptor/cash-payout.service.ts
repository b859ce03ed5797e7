import { Service, computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { VouchersService } from '../../betting/receipts/vouchers.service';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { SnackContentEnum, SnackbarService } from '../../core/messages/snackbar.service';
import { ifValid, outcome } from '../../core/requests/command';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { uuid } from '../../core/requests/uuid';
import { Config } from '../../core/sportsbook/addresses';
import { tryHost } from '../../native/terminal-host';
import type { CashoutResponse } from '../../records/cash-acceptor.model';
import { AuthorizationService } from '../../session/authorization.service';
import { serverMessage } from '../../ui/forms/server-messages';
import { AcceptorTransactionsService, JSON_BODY } from './acceptor-transactions.service';

const ADDRESS = `${Config.BASE_URL}${Config.BASE_API_URL}cash/cashvio-cashout/`;
const { PAYOUTS } = LocalStorageNamespace;
/** Milliseconds until the customer is told that the payout takes longer than usual. */
const SLOW_AFTER = 20_000;
/** Status codes of temporary refusals, such as an expired session. After them, the payout is requested again. */
const PASSING = [401, 403, 409];

/**
 * Exchanges a terminal's credit for a voucher. The first request already deducts the credit, so it is stored and
 * repeated until the voucher arrives.
 */
@Service()
export class CashPayoutService {
  private readonly http = inject(HttpUserManagerService);
  private readonly store = inject(LocalStorageService);
  private readonly session = inject(AuthorizationService);
  private readonly snackbar = inject(SnackbarService);
  private readonly transactions = inject(AcceptorTransactionsService);
  private readonly vouchers = inject(VouchersService);

  private readonly step = signal<'preparing' | 'asked' | undefined>(undefined);
  readonly isUnderWay = computed(() => !!this.step());
  readonly isSlow = signal(false);
  /** The customer can cancel the payout until it is sent to the sportsbook. */
  readonly canBeCalledOff = computed(() => this.step() === 'preparing');
  private slowTimer?: ReturnType<typeof setTimeout>;
  private calledOff?: () => void;

  constructor() {
    this.store.initialize(PAYOUTS);
  }

  /** Whether a payout is still waiting for its result. The payout may have been requested before a restart. */
  get isUnanswered(): boolean {
    return !!this.key;
  }

  /**
   * Waits for `work`, which must finish before the payout. Returns false if the customer cancels the payout in the
   * meantime.
   */
  async prepare(work: () => Promise<unknown>): Promise<boolean> {
    this.begin('preparing');
    const calledOff = new Promise<false>((resolve) => (this.calledOff = () => resolve(false)));
    const isReady = await Promise.race([work().then(() => true), calledOff]);
    if (!isReady) this.end();
    return isReady;
  }

  callOff(): void {
    if (this.canBeCalledOff()) this.calledOff?.();
  }

  /**
   * Repeats the payout request until the sportsbook returns the voucher or refuses. `onPaid` runs after a successful
   * payout. `amount` is what the voucher is worth. The cashier sees it if the voucher can't be printed.
   */
  async finish(onPaid: () => void, amount?: number): Promise<void> {
    const isResumed = this.isUnanswered;
    const key = this.key ?? uuid();
    this.begin('asked');
    this.keep(key);
    // `inTurn` makes new banknotes wait until the payout has ended. If the response with the voucher is lost, the
    // payout is requested again, but some servers can't return the same voucher after they have booked another
    // banknote.
    const answer = await this.transactions.inTurn(async () => {
      // From the first request on, only this key leads to the voucher. So it must outlive a power cut.
      await this.store.untilOnDisk();
      return this.ask(key);
    });
    if (answer.state === 'done') {
      // The voucher now holds the customer's money, so it is stored before anything else can fail.
      this.vouchers.add({ url: answer.answer.cashvioVoucher.url, amount });
      onPaid();
    } else {
      const reason = serverMessage(answer.refusal);
      this.snackbar.show({
        content: SnackContentEnum.CANNOT_PAYOUT,
        notTranslatedContent: reason && `: ${reason}`,
      });
    }
    this.keep(undefined);
    this.end();
    // A voucher that was requested before a restart isn't printed automatically, because somebody else may be at the
    // terminal now.
    if (answer.state === 'done' && !isResumed) await this.vouchers.print();
  }

  private async ask(key: string) {
    const body = { printer_width: tryHost((host) => host.TerminalPrinterWidth?.()) ?? 0 };
    const payout = this.http.put(ADDRESS, body, { ...JSON_BODY, key }).withParser(ifValid(hasVoucher));
    for (let attempt = 1; ; attempt++) {
      // The request is sent only while the terminal's own account is logged in, because the idempotency key is valid
      // only for this account.
      const answer = await firstValueFrom(outcome(payout, () => this.session.isLoggedInAsTerminal()));
      if (answer.state === 'done') return answer;
      if (answer.state === 'refused' && !PASSING.includes(answer.status)) return answer;
      await firstValueFrom(this.transactions.waitBeforeTry(attempt));
    }
  }

  private begin(step: 'preparing' | 'asked'): void {
    if (!this.step()) this.slowTimer = setTimeout(() => this.isSlow.set(true), SLOW_AFTER);
    this.step.set(step);
  }

  private end(): void {
    clearTimeout(this.slowTimer);
    this.isSlow.set(false);
    this.step.set(undefined);
  }

  private get key(): string | null {
    const key = this.store.getValue(PAYOUTS, 'credit');
    return typeof key === 'string' ? key : null;
  }
  private keep(key?: string): void {
    this.store.setValue(PAYOUTS, 'credit', key);
  }
}

const hasVoucher = (body: unknown): body is CashoutResponse =>
  typeof (body as Partial<CashoutResponse> | null)?.cashvioVoucher?.url === 'string';
