/*
 * Requests the report for two days, completes it with computed incomes and keeps it in a signal
 * for the page and the printer. A response passes through `withSums` before it is stored, so an
 * unusable one ends as an error message and leaves the previous report in place. At most one
 * request is active, because a new one or a clearing cancels the old one.
 */
import { Service, inject, signal } from '@angular/core';
import { Subscription, finalize, map } from 'rxjs';
import { CouponService } from '../../betting/receipts/receipt-queue.service';
import type { DailyReportData } from '../../betting/receipts/receipt-data';
import { SnackContentEnum, SnackbarService } from '../../core/messages/snackbar.service';
import { BaseApiService } from '../../core/sportsbook/base-api.service';
import type { DailyReportResponse, DailyReportSummaryType, TillSums } from '../../records/daily-report.model';
import { PlayerSession } from '../../session/player-session';

/** Loads and prints the shop's cash report for a range of days. */
@Service()
export class DailyReportService extends BaseApiService {
  private readonly couponService = inject(CouponService);
  private readonly session = inject(PlayerSession);
  private readonly snackbar = inject(SnackbarService);
  private readonly held = this.session.state<DailyReportData | undefined>(undefined);
  /** The last report that was loaded. Its dates may differ from those in the form. */
  readonly report = this.held.asReadonly();
  readonly isReading = signal(false);
  /**
   * Starts as an empty subscription, so the first cancelling needs no check.
   */
  private reading = Subscription.EMPTY;

  constructor() {
    super();
    // The base class must be constructed first, because this appends to the address it has set up.
    this.url += `${this.betslipUrl}locations-cashier/daily-report/`;
  }

  /** `from` and `to` are the first and the last day of the report, both at midnight. */
  filterByDate(from: Date, to: Date): void {
    // Cancelling must come before the flag is set. It runs the old request's `finalize`, which
    // sets the flag to false, so in the other order the button would look idle during the new
    // request.
    this.reading.unsubscribe();
    this.isReading.set(true);
    const params = { date_from: from.toISOString(), date_to: to.toISOString() };
    this.reading = this.http
      .get(this.url, { params, headers: this.headers, withCredentials: true })
      .pipe(
        map(withSums),
        this.session.forThisPlayer(),
        finalize(() => this.isReading.set(false)),
      )
      .subscribe({
        next: (report) => this.held.set(report),
        // An exception thrown by `withSums` arrives here as well, like a failed connection.
        error: () => this.snackbar.show({ content: SnackContentEnum.CONNECTION_PROBLEM }),
      });
  }

  clear(): void {
    // Without this, a late response would bring back the report that is being cleared.
    this.reading.unsubscribe();
    this.held.set(undefined);
  }

  printDailyReport(): void {
    const report = this.held();
    // Before a report is loaded there is nothing to print, so the call is ignored.
    if (report) this.couponService.addCouponDataToQueue(report);
  }
}

/**
 * The response as it may really arrive: each section, or any sum within it, can be missing or
 * null.
 */
type Sent = Omit<DailyReportResponse, 'summary'> & {
  summary: { [Name in keyof DailyReportResponse['summary']]?: Partial<TillSums> | null };
};

/** Throws if the response isn't a daily report. */
export function withSums(body: unknown): DailyReportData {
  const { dateFrom, dateTo, summary } = body as Sent;
  // The first section that names a currency supplies it for those that don't.
  const currency = [summary.cashIn, summary.returns, summary.cashOut].find((sums) => sums?.currency)?.currency;
  if (!Date.parse(dateFrom) || !Date.parse(dateTo) || !currency) throw new Error('This is no report');
  // The server may leave out the sums of returns if there weren't any.
  const whole = (sums?: Partial<TillSums> | null): TillSums => ({ ...sums, currency: sums?.currency || currency });
  const [cashIn, returns, cashOut] = [whole(summary.cashIn), whole(summary.returns), whole(summary.cashOut)];
  // Adds the returns to the cash taken in. Amounts may be numbers or strings, so both are
  // converted first: 100.5 and "20" give "120.50". Without returns the amount keeps its form, so
  // "7.5" stays "7.5".
  const incomeOf = (till: DailyReportSummaryType): string => {
    const [income, returned] = [cashIn[till], returns[till]];
    if (!income) return '0.00';
    return returned ? (Number(income.amount) + Number(returned.amount)).toFixed(2) : String(income.amount);
  };
  const incomeTotal = incomeOf('total');
  return {
    type: 'dailyReport',
    dailyReportResponse: { dateFrom, dateTo, summary: { cashIn, returns, cashOut } },
    incomeMerchants: incomeOf('merchants'),
    incomeTerminals: incomeOf('terminals'),
    incomeTotal,
    difference: cashOut.total ? (Number(incomeTotal) - Number(cashOut.total.amount)).toFixed(2) : incomeTotal,
  };
}
