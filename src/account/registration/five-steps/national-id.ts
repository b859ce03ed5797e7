const NATIONAL_ID_PROPER_LENGTH = 11;

/** Whether a PESEL has eleven digits, so that the date of birth can be read from it. The server checks the rest. */
export const isNationalIdValid = (number: string): boolean =>
  number.length === NATIONAL_ID_PROPER_LENGTH && /^\d+$/.test(number);

/**
 * Reads the date of birth from a PESEL. The month also encodes the century: 01 is January in the 1900s, 21 is January
 * in the 2000s.
 */
export function getBirthDateFromNationalId(number: string): string {
  const [d1 = 0, d2 = 0, d3 = 0, d4 = 0, d5 = 0, d6 = 0] = [...number].map(Number);
  const century = d3 >= 8 ? 1800 : 1900 + 100 * Math.floor(d3 / 2);
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return [century + 10 * d1 + d2, twoDigits(10 * (d3 % 2) + d4), twoDigits(10 * d5 + d6)].join('-');
}

/** Adds the country code if the account number was typed without one. */
export const ibanWithPrefix = (iban: string, prefix: string): string =>
  Number.isNaN(Number(iban.slice(0, 2))) ? iban : prefix + iban;
