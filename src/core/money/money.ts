/**
 * The app's one place for money arithmetic. Amounts are currency units in double precision. This tolerance is added
 * before rounding, as double precision stores some amounts slightly below the intended cent.
 */
const TOLERANCE = 0.00001;

/** The nearest cent, half a cent upward. */
export const roundStake = (amount: number): number => Math.round(100 * (amount + TOLERANCE)) / 100;

/** An amount rounded down to the cent: a stake calculated from a desired win must not win more than that. */
export const floorStake = (amount: number): number => Math.floor(100 * amount) / 100;

/**
 * One share of a typed total that is split into equal parts, rounded down to the cent. Thanks to the tolerance, a share
 * that comes out exactly doesn't lose a cent.
 */
export const shareOf = (total: number, parts: number): number =>
  parts > 0 ? Math.floor(100 * (total / parts + TOLERANCE)) / 100 : 0;

export const sum = (amounts: readonly number[]): number => amounts.reduce((total, amount) => total + amount, 0);

/** Sum of amounts, rounded to the cent to remove the binary error of the addition. */
export const sumOfStakes = (stakes: readonly number[]): number => roundStake(sum(stakes));

export const isNumeric = (value: unknown): boolean =>
  (typeof value === 'number' || (typeof value === 'string' && !Number.isNaN(parseFloat(value)))) &&
  Number.isFinite(Number(value));

/**
 * Converts what the player typed ("1 234,50") to the notation of services and JavaScript: Polish keypads have a comma
 * instead of a point. "1.000" may mean a thousand or one, so it is left as a text that every service refuses.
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

/** An amount that can't be calculated (no settings yet, no odds) counts as 0. */
export const finite = (amount: number): number => (Number.isFinite(amount) ? amount : 0);

/** "12.50" */
export const amountText = (amount: number): string => roundStake(amount).toFixed(2);

/** A tax rate in percent, for the screen: 0.07 is shown as "7", without the binary error of the multiplication. */
export const percentage = (rate: number): number => roundStake(100 * rate);

/** Tax rates are fractions: 0.12 is 12 %. */
export interface Taxes {
  stake: number;
  payout: number;
  /** If a win exceeds this amount, the whole win is taxed, not only the excess. */
  payoutThreshold: number;
}

/** What is left of a stake after the stake tax. The win is calculated from this part. */
export const stakeAfterTax = (stake: number, taxes: Taxes, toCents = roundStake): number =>
  toCents(stake * (1 - taxes.stake));

/** The stake of which `playing` is left after the stake tax. */
export const stakeBeforeTax = (playing: number, taxes: Taxes): number => floorStake(playing / (1 - taxes.stake));

/** Double precision may store a win of exactly the threshold as slightly more. */
export const isTaxedWin = (win: number, threshold: number): boolean => win > threshold + TOLERANCE;

export const winAfterTax = (win: number, taxes: Taxes): number =>
  isTaxedWin(win, taxes.payoutThreshold) ? roundStake(win * (1 - taxes.payout)) : win;

export const winBeforeTax = (win: number, taxes: Taxes): number =>
  isTaxedWin(win, taxes.payoutThreshold) ? floorStake(win / (1 - taxes.payout)) : win;
