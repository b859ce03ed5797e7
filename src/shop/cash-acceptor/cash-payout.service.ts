import { Service, computed, inject, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { printVoucherImage } from '../../betting/coupon/print-voucher-image';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { SnackContentEnum, SnackbarService } from '../../core/messages/snackbar.service';
import { COMMAND_LIMIT, type Outcome, outcomeNow } from '../../core/requests/command';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { Config } from '../../core/sportsbook/config';
import { terminalHost } from '../../native/terminal-host';
import type { CashoutResponse } from '../../records/cash-acceptor.model';
import type { UserApiError } from '../../records/session.model';
import { AcceptorTransactionsService, JSON_BODY } from './acceptor-transactions.service';

const ADDRESS = `${Config.BASE_URL}${Config.BASE_API_URL}cash/cashvio-cashout/`;
const STORE = LocalStorageNamespace.CASH_PAYOUT;
const PRINT_LIMIT = 30_000;
/** They speak of the session or the moment, not of the payout. */
const PASSING = [401, 403, 408, 409, 425, 429];

type Answer = Outcome<CashoutResponse, UserApiError>;

/**
 * Gets the voucher for a terminal's credit, and gets it printed. The credit is gone with the first request, so what is
 * under way is kept over reloads: the sportsbook gives the same voucher again until money moves.
 */
@Service()
export class CashPayoutService {
  private readonly http = inject(HttpUserManagerService);
  private readonly store = inject(LocalStorageService);
  private readonly snackbar = inject(SnackbarService);
  private readonly transactions = inject(AcceptorTransactionsService);

  private readonly step = signal<'under-way' | 'printing' | 'unprinted' | undefined>(undefined);
  readonly state = this.step.asReadonly();
  readonly isUnderWay = computed(() => this.step() === 'under-way');

  constructor() {
    this.store.initialize(STORE);
  }

  /** The sportsbook has been asked, and its answer hasn't come in this run or the one before. */
  get isUnanswered(): boolean {
    return this.store.getValue<boolean>(STORE, 'isAsked') === true;
  }

  begin(): void {
    this.step.set('under-way');
  }

  /** Ends with the voucher's first print, or the sportsbook's "no". `onPaid` runs when the credit has been paid out. */
  async finish(onPaid: () => void): Promise<void> {
    this.begin();
    this.keep({ isAsked: true });
    // A late note that is booked between two tries would cost the customer the first voucher.
    const answer = await this.transactions.inTurn(() => this.ask());
    if (answer.state === 'refused') {
      const { detail, error_message = detail } = answer.refusal;
      this.snackbar.show({
        content: SnackContentEnum.CANNOT_PAYOUT,
        notTranslatedContent: error_message && `: ${error_message}`,
      });
      this.keep({});
      this.step.set(undefined);
      return;
    }
    // First of all: whatever fails now, the customer's money is in it.
    this.keep({ voucher: answer.answer.cashvioVoucher.url });
    onPaid();
    await this.print();
  }

  /** Nothing to do without a voucher that waits. */
  async print(): Promise<void> {
    const { voucher } = this;
    if (!voucher || this.step() === 'printing') return;
    this.step.set('printing');
    try {
      await Promise.race([
        printVoucherImage(terminalHost, voucher),
        new Promise((_, reject) => setTimeout(() => reject(new Error('The voucher has not come')), PRINT_LIMIT)),
      ]);
      this.keep({});
      this.step.set(undefined);
    } catch (error) {
      console.error('The voucher is not printed', error);
      this.step.set('unprinted');
    }
  }

  private get voucher(): string | null {
    return this.store.getValue<string>(STORE, 'voucher');
  }

  private async ask(): Promise<Exclude<Answer, { state: 'unknown' }>> {
    const body = { printer_width: terminalHost.TerminalPrinterWidth?.() ?? 0 };
    for (let attempt = 1; ; attempt++) {
      const request = this.http.putNow(ADDRESS, body, JSON_BODY);
      const answer: Answer = await firstValueFrom(
        request.pipe(outcomeNow({ isDone: hasVoucher, limit: COMMAND_LIMIT })),
      );
      if (answer.state === 'done') return answer;
      if (answer.state === 'refused' && !PASSING.includes(answer.status)) return answer;
      await firstValueFrom(this.transactions.waitBeforeTry(attempt));
    }
  }

  private keep(record: { isAsked?: boolean; voucher?: string }): void {
    this.store.updateLocalStorage(STORE, record);
    // At once: the page may be closed the next moment.
    this.store.getLocalStorage(STORE);
  }
}

const hasVoucher = (body: unknown): body is CashoutResponse =>
  typeof (body as Partial<CashoutResponse> | null)?.cashvioVoucher?.url === 'string';
