/**
 * The app's one place for money arithmetic. Amounts are currency units in double precision; the tiny addend lifts
 * amounts that double precision holds just below the cent that was meant.
 */
const TOLERANCE = 0.00001;

/** The nearest cent, half a cent upward. */
export const roundStake = (amount: number): number => Math.round(100 * (amount + TOLERANCE)) / 100;

/** An amount rounded down to the cent: a stake that is worked out from a wanted win must not win more. */
export const floorStake = (amount: number): number => Math.floor(100 * amount) / 100;

/**
 * One share of a typed total that is split into equal parts, rounded down to the cent. The tolerance keeps shares that
 * come out exactly.
 */
export const shareOf = (total: number, parts: number): number =>
  parts > 0 ? Math.floor(100 * (total / parts + TOLERANCE)) / 100 : 0;

export const sum = (amounts: readonly number[]): number => amounts.reduce((total, amount) => total + amount, 0);

/** Sum of amounts in whole cents, without the binary leftovers of adding them. */
export const sumOfStakes = (stakes: readonly number[]): number => roundStake(sum(stakes));

export const isNumeric = (value: unknown): boolean =>
  (typeof value === 'number' || (typeof value === 'string' && !Number.isNaN(parseFloat(value)))) &&
  Number.isFinite(Number(value));

/**
 * What the player typed ("1 234,50"), as services and JavaScript read it: Polish keypads have no point. "1.000" may mean a
 * thousand or one: it stays a text that no service takes.
 */
export const withPoint = (typed: string): string => {
  const text = typed.replace(/\s/g, '');
  return /^\d{1,3}[.,]\d{3}$/.test(text) ? text.replace('.', ',') : text.replace(',', '.');
};

/** What the player typed ("12.5", "12.50 PLN"), in whole cents; 0 for a text that is no amount. */
export const readAmount = (typed: unknown): number => {
  const amount = parseFloat(String(typed));
  return Number.isFinite(amount) ? roundStake(amount) : 0;
};

/** An amount that can't be worked out (no settings yet, no odds) counts as none. */
export const finite = (amount: number): number => (Number.isFinite(amount) ? amount : 0);

/** "12.50" */
export const amountText = (amount: number): string => roundStake(amount).toFixed(2);

/** A tax rate for screens: 0.07 reads "7", not the binary leftovers of multiplying. */
export const percentage = (rate: number): number => roundStake(100 * rate);

/** Tax rates are fractions: 0.12 is 12 %. */
export interface Taxes {
  stake: number;
  payout: number;
  /** A win above this amount is taxed, and then the whole of it. */
  payoutThreshold: number;
}

/** What is left of a stake after the stake tax: the win is worked out from this part. */
export const stakeAfterTax = (stake: number, taxes: Taxes, toCents = roundStake): number =>
  toCents(stake * (1 - taxes.stake));

/** The stake of which `playing` is left after the stake tax. */
export const stakeBeforeTax = (playing: number, taxes: Taxes): number => floorStake(playing / (1 - taxes.stake));

/** Double precision may hold a win of exactly the threshold a hair above it. */
export const isTaxedWin = (win: number, threshold: number): boolean => win > threshold + TOLERANCE;

export const winAfterTax = (win: number, taxes: Taxes): number =>
  isTaxedWin(win, taxes.payoutThreshold) ? roundStake(win * (1 - taxes.payout)) : win;

export const winBeforeTax = (win: number, taxes: Taxes): number =>
  isTaxedWin(win, taxes.payoutThreshold) ? floorStake(win / (1 - taxes.payout)) : win;
