/*
 * Shows the loaded report as groups of labelled rows and sends it to the printer on request. The
 * filter form starts the loading in the shared service, whose report signal then makes the groups
 * recompute, so the two components need no direct link. Opening the page empties the service
 * first.
 */
import { formatDate } from '@angular/common';
import { Component, DestroyRef, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { config } from '../../environments/config';
import { MainSiteContainerService } from '../../core/page/main-site-container.service';
import type { DailyReportData } from '../../betting/receipts/receipt-data';
import type { DailyReportSummaryType } from '../../records/daily-report.model';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';
import { DailyReportFiltersComponent } from './daily-report-filters.component';
import { DailyReportSummaryItemComponent } from './daily-report-summary-item.component';
import { DailyReportService } from './daily-report.service';

/**
 * A block of rows on the page. The first and the last block of a report have no heading.
 */
interface Group {
  heading?: string;
  rows: { label: string; value: string | number }[];
}

/** The cashier's report for a range of days, with a button that prints it. */
@Component({
  selector: 'daily-report-summary',
  imports: [DailyReportFiltersComponent, DailyReportSummaryItemComponent, RouterLink, TapOnceDirective],
  templateUrl: './daily-report-summary.component.html',
  styleUrl: './daily-report-summary.component.css',
})
export class DailyReportSummaryComponent {
  protected readonly dailyReportService = inject(DailyReportService);
  protected readonly groups = computed(() => {
    const report = this.dailyReportService.report();
    // Undefined until a report has been loaded, so there are no groups to draw before that.
    return report && groupsOf(report);
  });

  constructor() {
    const { hideColumns } = inject(MainSiteContainerService);
    // The service can outlive this page, so a report from an earlier visit would otherwise still
    // be shown.
    this.dailyReportService.clear();
    hideColumns.next(true);
    // The columns are hidden only while this page exists. Without this, they would stay hidden on
    // the next one.
    inject(DestroyRef).onDestroy(() => hideColumns.next(false));
  }

  protected print(): void {
    this.dailyReportService.printDailyReport();
  }
}

/**
 * Turns a report into rows in the order they appear on the page. The incomes and the difference
 * were computed when the report was loaded, so this only formats them.
 */
function groupsOf(report: DailyReportData): Group[] {
  const { dateFrom, dateTo, summary } = report.dailyReportResponse;
  const { cashIn, returns, cashOut } = summary;
  const day = (date: string) => formatDate(date, 'shortDate', config.locale);
  // Builds the same four rows for one kind of till. `name` picks the sums, and a till without sums
  // shows "0.00". Income is given in the currency of the cash taken in, for example "120.50 PLN".
  const till = (heading: string, name: DailyReportSummaryType, income: string): Group => ({
    heading,
    rows: [
      { label: 'środki pieniężne w', value: `${cashIn[name]?.amount ?? '0.00'} ${cashIn.currency}` },
      { label: 'zwroty', value: `${returns[name]?.amount ?? '0.00'} ${returns.currency}` },
      { label: 'przychód', value: `${income} ${cashIn.currency}` },
      { label: 'wypłata', value: `${cashOut[name]?.amount ?? '0.00'} ${cashOut.currency}` },
    ],
  });
  // The counts come from the totals of all tills and fall back to 0 where a total is missing.
  return [
    {
      rows: [
        { label: 'podsumowanie', value: `${day(dateFrom)} - ${day(dateTo)}` },
        { label: 'gotówka w transakcjach', value: cashIn.total?.transactionsCount ?? 0 },
        { label: 'zwroty transakcji', value: returns.total?.transactionsCount ?? 0 },
        { label: 'cash out transactions', value: cashOut.total?.transactionsCount ?? 0 },
      ],
    },
    till('sprzedawcy', 'merchants', report.incomeMerchants),
    till('Terminale', 'terminals', report.incomeTerminals),
    till('Razem', 'total', report.incomeTotal),
    { rows: [{ label: 'różnica', value: `${report.difference} ${cashIn.currency}` }] },
  ];
}
