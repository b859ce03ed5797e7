import { SelectionStatus } from '../../records/selection-status';
import {
  type Jackpot,
  type JackpotMarket,
  type JackpotPlacedBet,
  type JackpotSelection,
  JackpotStatus,
} from './jackpot.model';

const pick = (id: number, name: string, order: number): JackpotSelection => ({
  id,
  name,
  order,
  status: SelectionStatus.Open,
});

const SCORES = ['1 - 0', '2 - 1', '0 - 0', '1 - 1', '0 - 1', '1 - 2'];
const scores = (firstId: number) => SCORES.map((name, index) => pick(firstId + index, name, index + 1));

const market = (
  id: number,
  name: string,
  [home, away]: [string, string],
  date: string,
  selections: JackpotSelection[],
): JackpotMarket => ({
  id,
  name,
  match: {
    date,
    name: `${home} - ${away}`,
    score: '0:0',
    sportsGroups: [
      { label: 'football', name: 'Piłka nożna' },
      { label: 'poland', name: 'Polska' },
      { label: 'i-liga', name: 'I liga' },
    ],
    participants: { home, away },
  },
  selections,
});

const scoreMarkets = [
  market(101, 'Dokładny wynik', ['Żubry Karniew', 'Fala Brzegówka'], '2018-06-14 17:00:00+00:00', scores(1001)),
  market(102, 'Dokładny wynik', ['Orły Dobrowice', 'Sokół Lipnik'], '2018-06-14 17:00:00+00:00', scores(1011)),
  market(103, 'Dokładny wynik', ['Wicher Zalesie', 'Granit Kamionka'], '2018-06-14 19:30:00+00:00', scores(1021)),
  market(104, 'Dokładny wynik', ['Start Borowina', 'Iskra Młynary'], '2018-06-14 19:30:00+00:00', scores(1031)),
];

const stakes = [
  { value: 2, winnings: 20_000 },
  { value: 5, winnings: 50_000 },
  { value: 10, winnings: 100_000 },
  { value: 20, winnings: 200_000 },
];

/** Creates a jackpot that is listed but can't be played, because it has no matches or stakes. */
const summary = (id: number, dateFrom: string, dateTo: string): Jackpot => ({
  id,
  name: `Jackpot ${id}`,
  marketsCount: 10,
  dateFrom,
  dateTo,
  winnings: 100_000,
  marketTypeId: 1,
  marketTypeName: 'correct_score',
  sportName: 'football',
  status: JackpotStatus.visible,
});

export const builtInJackpots: readonly Jackpot[] = [
  {
    id: 1,
    name: 'Cztery wyniki',
    marketsCount: 4,
    dateFrom: '2018-06-14 17:00:00+00:00',
    dateTo: '2018-06-14 21:30:00+00:00',
    winnings: 200_000,
    marketTypeId: 1,
    marketTypeName: 'correct_score',
    sportName: 'football',
    status: JackpotStatus.visible,
    label: 'cztery-wyniki',
    stakes,
    markets: scoreMarkets,
  },
  {
    id: 1,
    name: 'Dwóch zwycięzców',
    marketsCount: 2,
    dateFrom: '2018-06-14 18:00:00+00:00',
    dateTo: '2018-06-14 22:00:00+00:00',
    winnings: 5_000,
    marketTypeId: 2,
    marketTypeName: 'match_winner',
    sportName: 'football',
    status: JackpotStatus.visible,
    label: 'dwoch-zwyciezcow',
    stakes: stakes.map(({ value }) => ({ value, winnings: 250 * value })),
    markets: [
      market(201, 'Zwycięzca meczu', ['Tur Olszynka', 'Delfin Zatoka'], '2018-06-14 18:00:00+00:00', [
        pick(2001, '1', 1),
        pick(2002, 'X', 2),
        pick(2003, '2', 3),
      ]),
      market(202, 'Zwycięzca meczu', ['Kolejarz Węzłowo', 'Jutrzenka Stawy'], '2018-06-14 20:00:00+00:00', [
        pick(2013, '2', 3),
        pick(2012, 'X', 2),
        pick(2011, '1', 1),
      ]),
    ],
  },
  summary(3, '2018-06-15 15:00:00+00:00', '2018-06-15 21:00:00+00:00'),
  summary(4, '2018-06-15 18:00:00+00:00', '2018-06-15 22:00:00+00:00'),
  summary(5, '2018-06-16 13:00:00+00:00', '2018-06-16 20:00:00+00:00'),
  summary(6, '2018-06-17 13:00:00+00:00', '2018-06-17 20:00:00+00:00'),
  summary(7, '2018-06-17 16:00:00+00:00', '2018-06-17 22:00:00+00:00'),
];

/** Two results are picked in the first match and three in the second. These are six combinations, called lines. */
const placedMarkets = scoreMarkets.slice(0, 2).map((one, index) => ({
  ...one,
  selections: one.selections.map((selection, place) => ({ ...selection, isSelected: place < index + 2 })),
}));

export const builtInPlacedBet: JackpotPlacedBet = {
  type: 'jackpot',
  id: 700_001,
  uuid: '5b0c6f0e-3a5d-4c1e-9f27-8d1e6a4b2c70',
  created: '2018-06-14 12:00:00+00:00',
  currency: 'PLN',
  isLive: false,
  rateType: 'decimal',
  status: { label: 'open', name: 'Otwarty' },
  marketTypeId: 1,
  marketTypeName: 'correct_score',
  markets: placedMarkets,
  numberOfLines: 6,
  stakePerLine: 5,
  totalStake: { gross: 30, net: 26.4, tax: 3.6 },
  possibleWinnings: { max: 50_000, min: 50_000 },
  payout: { gross: 0, net: 0, tax: 0 },
  bonusInfo: { betMode: 'real', bonusCode: 'BRAK', bonusExpire: '2018-06-30 00:00:00+00:00', bonusWinMultiplier: 1 },
  merchantData: {
    confirmationDocumentDate: '2018-06-14 12:00:00+00:00',
    isCashable: false,
    payoutInfo: { date: '2018-06-15 12:00:00+00:00', location: 'Łódź' },
  },
  cashvioVoucher: {
    cashout: '0.00',
    label: 'Cashvio',
    url: 'https://cash.example/voucher/700001',
    urlExpires: '2018-07-14 12:00:00+00:00',
    walletRef: '700001',
  },
};
