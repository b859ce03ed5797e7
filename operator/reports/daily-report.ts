import type { DailyReportResponse, TillSum, TillSums } from '../../src/records/daily-report.model.ts';
import { AccountKind } from '../accounts/account.ts';
import { refuse } from '../accounts/requests.ts';
import { isAtTill } from '../accounts/sessions.ts';
import { couponStake } from '../betting/coupon.ts';
import { rules } from '../betting/rules.ts';
import type { ServerContext, Service } from '../server-context.ts';
import { momentOf, type Query } from '../query.ts';
import type { BookingKind } from '../wallet/ledger.ts';
import { fromGrosz, type Grosz } from '../wallet/money.ts';

/** The daily report on cash paid in and out, at the shop's counter and at its terminals. */
export const dailyReport: Service = {
  base: '/sportsbook',
  register(app, server) {
    app.get('/_api/v1/betslip/locations-cashier/daily-report/', (request) => {
      if (!isAtTill(server.sessions.loggedIn(request))) throw refuse.request('Raporty są dla sprzedawców');
      const from = momentOf(request.query as Query, 'date_from');
      const to = momentOf(request.query as Query, 'date_to');
      if (from === undefined || to === undefined) throw refuse.request('Podaj okres');
      return reportOf(server, from, to);
    });
  },
};

function reportOf({ accounts, coupons }: ServerContext, from: number, to: number): DailyReportResponse {
  const lastDay = new Date(to);
  // Adding 24 hours would be wrong: days on which the clocks change have 23 or 25 hours.
  const end = lastDay.setDate(lastDay.getDate() + 1);
  const isInside = (moment: number | string) => {
    const time = new Date(moment).getTime();
    return time >= from && time < end;
  };
  const all = [...accounts.values()].flatMap((account) => coupons.of(account));
  const sold = all.filter(({ soldBy, created }) => soldBy === 'cashier' && isInside(created));
  const paid = all.filter(({ paidOut }) => paidOut && isInside(paidOut.date));
  const vouchers = all.filter(({ voucherAt }) => voucherAt && isInside(voucherAt));
  const ledgers = [...accounts.values()]
    .filter(({ kind }) => kind === AccountKind.Terminal)
    .map(({ ledger }) => ledger);
  const booked = (kind: BookingKind) =>
    ledgers
      .flatMap(({ bookings }) => bookings.filter((one) => one.kind === kind && isInside(one.at)))
      .map(({ amount }) => Math.abs(amount));

  return {
    dateFrom: new Date(from).toISOString(),
    dateTo: new Date(to).toISOString(),
    summary: {
      cashIn: sumsOf(sold.map(couponStake), booked('deposit')),
      returns: sumsOf([], []),
      cashOut: sumsOf(
        paid.map(({ payout }) => payout.net),
        [...vouchers.map(({ payout }) => payout.net), ...booked('withdrawal')],
      ),
    },
  };
}

const sumsOf = (merchants: Grosz[], terminals: Grosz[]): TillSums => ({
  currency: rules.currency,
  merchants: sumOf(merchants),
  terminals: sumOf(terminals),
  total: sumOf([...merchants, ...terminals]),
});

const sumOf = (amounts: Grosz[]): TillSum => ({
  amount: fromGrosz(amounts.reduce((sum, amount) => sum + amount, 0)).toFixed(2),
  transactionsCount: amounts.length,
});
