/*
 * Feeds hand-made responses to `withSums` and checks the computed sums, the filling of gaps and
 * the refusal of anything else. No server or component is involved.
 */
import { withSums } from './daily-report.service';

/**
 * Takes numbers and strings, because the code has to add both kinds.
 */
const till = (amount: number | string) => ({ amount, transactionsCount: 1 });

/**
 * Gives every section a currency, so a test that needs one missing must build its summary itself.
 */
const report = ({ cashIn, returns, cashOut }: Record<'cashIn' | 'returns' | 'cashOut', object>) => ({
  dateFrom: '2027-03-15T00:00:00Z',
  dateTo: '2027-03-15T00:00:00Z',
  summary: {
    cashIn: { currency: 'PLN', ...cashIn },
    returns: { currency: 'PLN', ...returns },
    cashOut: { currency: 'PLN', ...cashOut },
  },
});

describe('the daily report', () => {
  it.each([
    {
      name: 'adds returns to the income',
      summary: { cashIn: { total: till(100.5) }, returns: { total: till('20') }, cashOut: { total: till(30.25) } },
      expected: { incomeTotal: '120.50', difference: '90.25', incomeTerminals: '0.00' },
    },
    {
      name: 'shows amounts as they were sent where nothing is to be added',
      summary: { cashIn: { total: till('7.5'), merchants: till('7.5') }, returns: {}, cashOut: {} },
      expected: { incomeTotal: '7.5', difference: '7.5', incomeMerchants: '7.5' },
    },
  ])('$name', ({ summary, expected }) => {
    // Only the listed fields are compared, so a case names just the sums it is about.
    expect(withSums(report(summary))).toMatchObject(expected);
  });

  it('counts sums that are missing on a quiet day as zero', () => {
    const { dateFrom, dateTo } = report({ cashIn: {}, returns: {}, cashOut: {} });
    // Returns are left out entirely and cashOut has no currency, so both must take over "PLN" from
    // cashIn.
    const summary = { cashIn: { currency: 'PLN', total: till('7.5') }, cashOut: {} };
    expect(withSums({ dateFrom, dateTo, summary })).toMatchObject({
      difference: '7.5',
      dailyReportResponse: { summary: { returns: { currency: 'PLN' }, cashOut: { currency: 'PLN' } } },
    });
  });

  // Null fails as soon as it is destructured, and the next two have no summary to read. The last
  // two have a summary but neither valid dates nor a currency.
  it.each([null, {}, '<html>', { summary: {} }, { summary: { cashIn: {}, returns: {}, cashOut: {} } }])(
    'refuses %j as an answer',
    (body) => {
      expect(() => withSums(body)).toThrow();
    },
  );
});
