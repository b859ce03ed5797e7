import type { DailyReportResponse } from '../../src/records/daily-report.model.ts';
import type { MyBet, MyBetItem } from '../../src/records/my-bet.model.ts';

const UUID = 'QV7K2M9X4TB8HW3ZR6PN1D';
/** Code of the e-coupon that is printed for a betslip that hasn't been placed. */
export const PREVIEW_CODE = 'K7M2X9QB';
const CREATED = '2027-03-15T13:05:00Z';
const football = [{ name: 'Piłka nożna' }, { name: 'Polska' }, { name: 'I liga' }];

const item = (id: number, more: Partial<MyBetItem> = {}): MyBetItem => ({
  selection: { id, name: '1', market: { name: 'Wynik meczu' } },
  rate: { decimal: 1.5 + id / 10, fractional: '17/20' },
  isLive: false,
  isBanker: false,
  match: {
    name: `Żubry Karniew ${id} vs Fala Brzegówka Dolna ${id}`,
    date: '2027-03-20T17:30:00Z',
    sportsGroups: football,
  },
  ...more,
});

const bet = (gross: number, ...betItems: MyBetItem[]): MyBet['bets'][0] => ({ betItems, stake: { gross, tax: 0 } });

const coupon = (type: MyBet['type'], bets: MyBet['bets'], more: Partial<MyBet> = {}): MyBet => ({
  id: 700_123,
  uuid: UUID,
  created: CREATED,
  type,
  status: { name: 'otwarty', label: 'open' },
  currency: 'PLN',
  couponFormat: 'sportsbook',
  rateType: 'decimal',
  totalRate: { decimal: 3.456, fractional: '49/20' },
  totalStake: { gross: 20, net: 17.6, tax: 2.4 },
  payout: { gross: 0, net: 0, tax: 0 },
  possibleWinnings: { min: 28.16, max: 60.83 },
  bets,
  isCashoutAvailable: false,
  ...more,
});

const [first, second, third] = [item(1, { isBanker: true }), item(2, { isLive: true }), item(3)];
const paid = coupon('single', [bet(20, first)], { payout: { gross: 3000, net: 2700, tax: 300 } });

const till = (amount: number, transactionsCount: number) => ({ amount, transactionsCount });
const dailyReportResponse: DailyReportResponse = {
  dateFrom: '2027-03-14T23:00:00Z',
  dateTo: '2027-03-15T23:00:00Z',
  summary: {
    cashIn: { currency: 'PLN', merchants: till(1234.5, 12), terminals: till(300, 4), total: till(1534.5, 16) },
    returns: { currency: 'PLN', merchants: till(0, 0), total: till(0, 0) },
    cashOut: { currency: 'PLN', merchants: till(22, 1), terminals: till(0, 0), total: till(22, 1) },
  },
};

/** One print job of each kind, and the code that must be readable on its receipt. */
export const receiptJobs: Record<string, { job: object; code?: string }> = {
  single: { job: coupon('single', [bet(20, item(1))], { totalStake: { gross: 20, net: 20, tax: 0 } }), code: UUID },
  multisingle: { job: coupon('single', [bet(12.5, first), bet(7.5, second)]), code: UUID },
  system: {
    job: coupon('system', [bet(5, first, second), bet(5, first, third), bet(10, first, second, third)]),
    code: UUID,
  },
  preview: {
    job: {
      type: 'system',
      currency: 'PLN',
      bets: [{ bet_items: [] }, { bet_items: [] }, { bet_items: [] }, { bet_items: [] }],
      totalStake: { gross: 20, tax: 2.4 },
      possibleWinnings: { min: 12.3, max: 60.83 },
      systemData: { types: [{ label: '2/3' }, { label: '3/3' }] },
      eCoupon: { payload: 'any', lastStart: 0 },
    },
    code: PREVIEW_CODE,
  },
  compact: { job: coupon('combi', [bet(20, first)], { couponFormat: 'virtual-compact' }), code: UUID },
  lottery: {
    job: coupon(
      'single',
      [bet(20, item(4, { selection: { id: 4, name: '3,12,17,25,31,40,48', market: { name: 'Siedem liczb' } } }))],
      {
        couponFormat: 'lottery',
      },
    ),
    code: UUID,
  },
  jackpot: {
    job: {
      type: 'jackpot',
      id: 700_124,
      uuid: UUID,
      created: CREATED,
      currency: 'PLN',
      totalStake: { gross: 24, tax: 2.88 },
      possibleWinnings: { min: 100, max: 250_000 },
      numberOfLines: 12,
      stakePerLine: 2,
      markets: [1, 2].map((id) => ({
        match: {
          date: '2027-03-20T17:30:00Z',
          sportsGroups: football,
          participants: { home: `Orły ${id}`, away: `Sokół ${id}` },
        },
        selections: ['1', 'X', '2'].map((name, index) => ({ name, isSelected: index < id })),
      })),
    },
    code: UUID,
  },
  payout: { job: { type: 'payoutConfirmation', myBet: paid } },
  payee: {
    job: { type: 'extraPayoutConfirmation', myBet: paid, userName: 'Jan', userSurname: 'Nowak', userId: '12345678901' },
  },
  report: {
    job: {
      type: 'dailyReport',
      dailyReportResponse,
      incomeMerchants: '1234.50',
      incomeTerminals: '300.00',
      incomeTotal: '1534.50',
      difference: '1512.50',
    },
  },
  login: {
    job: { type: 'merchant', qrCodeValue: `merchant:${'Az09_-'.repeat(16)}` },
    code: `merchant:${'Az09_-'.repeat(16)}`,
  },
  mapping: { job: { type: 'terminalMapperConfirmation', terminalMapResponse: { name: 'karniew-rynek-7' } } },
};

const many = Array.from({ length: 15 }, (_, index) => item(index + 1, { isBanker: index < 2, isLive: index > 12 }));
/** The longest possible receipt: a system of 15 selections, the most that a betslip can hold. */
export const longSystem = coupon(
  'system',
  [13, 14, 15].flatMap((size) =>
    many.map((_, index) => bet(2, ...many.filter((_, other) => (other - index + 15) % 15 < size))),
  ),
);
