/**
 * Added to amounts before rounding, because floating point stores some of them slightly below the intended cent.
 * Amounts are in currency units: 1.5 is 1.50 PLN.
 */
const TOLERANCE = 0.00001;

/** Rounds to the nearest cent. Half a cent is rounded up. */
export const roundStake = (amount: number): number => Math.round(100 * (amount + TOLERANCE)) / 100;

/** Rounds down to the cent. A stake calculated from a desired win must not win more than desired. */
export const floorStake = (amount: number): number => Math.floor(100 * amount) / 100;

/**
 * Splits a total into equal parts and returns one part, rounded down to the cent. Because of floating-point errors,
 * `floorStake` would return 0.06 for a third of 0.21.
 */
export const shareOf = (total: number, parts: number): number =>
  parts > 0 ? Math.floor(100 * (total / parts + TOLERANCE)) / 100 : 0;

export const sum = (amounts: readonly number[]): number => amounts.reduce((total, amount) => total + amount, 0);

/** Sum of the amounts, rounded to the cent to remove floating-point errors. */
export const sumOfStakes = (stakes: readonly number[]): number => roundStake(sum(stakes));

export const isNumeric = (value: unknown): boolean =>
  (typeof value === 'number' || (typeof value === 'string' && !Number.isNaN(parseFloat(value)))) &&
  Number.isFinite(Number(value));

/**
 * Replaces the decimal comma with a point, because the services expect amounts like "12.50". Exception: "1.000" and
 * "1,000" could each mean 1 or 1000, so both are deliberately returned as "1,000", which the services refuse.
 */
export const withPoint = (typed: string): string => {
  const text = typed.replace(/\s/g, '');
  return /^\d{1,3}[.,]\d{3}$/.test(text) ? text.replace('.', ',') : text.replace(',', '.');
};

/**
 * Reads an amount such as "12", "12.5" or "12.50 PLN" and rounds it to the cent. Returns 0 if the text isn't an amount.
 * A decimal comma must be replaced by a point first, because "12,50" would be read as 12.
 */
export const readAmount = (typed: unknown): number => {
  const amount = parseFloat(String(typed));
  return Number.isFinite(amount) ? roundStake(amount) : 0;
};

/** Returns 0 if the amount couldn't be calculated, for example because the odds are missing. */
export const finite = (amount: number): number => (Number.isFinite(amount) ? amount : 0);

/** Formats an amount without its currency: "12.50". */
export const amountText = (amount: number): string => roundStake(amount).toFixed(2);

/** Converts a tax rate to percent: 0.07 becomes 7. The rounding removes floating-point errors. */
export const percentage = (rate: number): number => roundStake(100 * rate);

/** `stake` and `payout` are tax rates: 0.12 is 12 %. */
export interface Taxes {
  stake: number;
  payout: number;
  /** If a win exceeds this amount, the whole win is taxed, not only the excess. */
  payoutThreshold: number;
}

/** The stake minus the stake tax. Winnings are calculated from this amount. */
export const stakeAfterTax = (stake: number, taxes: Taxes, toCents = roundStake): number =>
  toCents(stake * (1 - taxes.stake));

/** The stake to pay so that `netStake` is left after the stake tax. */
export const stakeBeforeTax = (netStake: number, taxes: Taxes): number => floorStake(netStake / (1 - taxes.stake));

/** The tolerance is needed because floating point may store a win of exactly the threshold as slightly more. */
export const isTaxedWin = (win: number, threshold: number): boolean => win > threshold + TOLERANCE;

export const winAfterTax = (win: number, taxes: Taxes): number =>
  isTaxedWin(win, taxes.payoutThreshold) ? roundStake(win * (1 - taxes.payout)) : win;

export const winBeforeTax = (win: number, taxes: Taxes): number =>
  isTaxedWin(win, taxes.payoutThreshold) ? floorStake(win / (1 - taxes.payout)) : win;
