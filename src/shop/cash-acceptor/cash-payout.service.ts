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
/** Milliseconds until a payout counts as slow: before that nobody wonders where the voucher is. */
const SLOW_AFTER = 20_000;
/**
 * Refusals that are about the login or only temporary, and not about the payout itself: the payout is requested again.
 */
const PASSING = [401, 403, 409];

/**
 * Gets the voucher for a terminal's credit. The first request already takes the credit away, so it is remembered over
 * reloads and repeated until the voucher is here.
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
  /** The payout hasn't been sent to the sportsbook yet. */
  readonly canBeCalledOff = computed(() => this.step() === 'preparing');
  private slowTimer?: ReturnType<typeof setTimeout>;
  private calledOff?: () => void;

  constructor() {
    this.store.initialize(PAYOUTS);
  }

  /** Whether a payout still has no answer, be it from this run of the app or from the one before. */
  get isUnanswered(): boolean {
    return !!this.key;
  }

  /**
   * Waits for `work`, which has to be done before the payout. False when the customer has called the payout off
   * meanwhile.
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
   * Repeats the payout request until the sportsbook returns the voucher or refuses. `onPaid` runs when the credit has
   * been paid out. The `amount`, where it is known, is stored with the voucher for a cashier who finds it unprinted.
   */
  async finish(onPaid: () => void, amount?: number): Promise<void> {
    const isResumed = this.isUnanswered;
    const key = this.key ?? uuid();
    this.begin('asked');
    this.keep(key);
    // Reports of notes wait until the payout is answered. Without idempotency keys the sportsbook returns a lost
    // voucher again only as long as no further note is booked.
    const answer = await this.transactions.inTurn(() => this.ask(key));
    if (answer.state === 'done') {
      // The voucher is stored first of all: whatever fails from now on, the customer's money is in it.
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
    // If the payout was requested before a restart, its voucher isn't printed automatically: somebody else may be at
    // the terminal now.
    if (answer.state === 'done' && !isResumed) await this.vouchers.print();
  }

  private async ask(key: string) {
    const body = { printer_width: tryHost((host) => host.TerminalPrinterWidth?.()) ?? 0 };
    const payout = this.http.put(ADDRESS, body, { ...JSON_BODY, key }).reading(ifValid(hasVoucher));
    for (let attempt = 1; ; attempt++) {
      // Nothing is sent while a player is logged in on the terminal: the payout's idempotency key is valid only for the
      // terminal's own account.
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
    return this.store.getValue<string>(PAYOUTS, 'credit');
  }
  private keep(key?: string): void {
    this.store.setValue(PAYOUTS, 'credit', key);
  }
}

const hasVoucher = (body: unknown): body is CashoutResponse =>
  typeof (body as Partial<CashoutResponse> | null)?.cashvioVoucher?.url === 'string';
