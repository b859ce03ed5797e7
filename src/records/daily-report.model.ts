/** The rows of a shop's report: cashiers, terminals, and the total of both. */
export const DailyReportSummaryType = { merchants: 'merchants', terminals: 'terminals', total: 'total' } as const;
export type DailyReportSummaryType = (typeof DailyReportSummaryType)[keyof typeof DailyReportSummaryType];

export interface TillSum {
  amount: number | string;
  transactionsCount: number;
}

/** One sum for each row of the report. If a sum is missing, it is 0. */
export type TillSums = { currency: string } & Partial<Record<DailyReportSummaryType, TillSum>>;

/** The money that a shop received and paid out between two dates. */
export interface DailyReportResponse {
  dateFrom: string;
  dateTo: string;
  summary: { cashIn: TillSums; returns: TillSums; cashOut: TillSums };
}
