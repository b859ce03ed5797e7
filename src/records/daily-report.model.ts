/** The kinds of till, and all of them together. */
export const DailyReportSummaryType = { merchants: 'merchants', terminals: 'terminals', total: 'total' } as const;
export type DailyReportSummaryType = (typeof DailyReportSummaryType)[keyof typeof DailyReportSummaryType];

export interface TillSum {
  amount: number | string;
  transactionsCount: number;
}

/** Sums by kind of till. A kind that the answer lacks counts as 0. */
export type TillSums = { currency: string } & Partial<Record<DailyReportSummaryType, TillSum>>;

/** A shop's cash over some days. */
export interface DailyReportResponse {
  dateFrom: string;
  dateTo: string;
  summary: { cashIn: TillSums; returns: TillSums; cashOut: TillSums };
}
