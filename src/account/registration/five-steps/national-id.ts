const NATIONAL_ID_PROPER_LENGTH = 11;

/** Whether a date of birth can be read from a PESEL. The server checks the rest. */
export const isNationalIdValid = (number: string): boolean =>
  number.length === NATIONAL_ID_PROPER_LENGTH && /^\d+$/.test(number);

/** In a PESEL the month's tens tell the century: 0 = 1900s, 2 = 2000s, 4 = 2100s, 6 = 2200s, 8 = 1800s. */
export function getBirthDateFromNationalId(number: string): string {
  const [d1 = 0, d2 = 0, d3 = 0, d4 = 0, d5 = 0, d6 = 0] = [...number].map(Number);
  const century = d3 >= 8 ? 1800 : 1900 + 100 * Math.floor(d3 / 2);
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return [century + 10 * d1 + d2, twoDigits(10 * (d3 % 2) + d4), twoDigits(10 * d5 + d6)].join('-');
}

/** Adds the country code to an account number that was typed without one. */
export const ibanWithPrefix = (iban: string, prefix: string): string =>
  Number.isNaN(Number(iban.slice(0, 2))) ? iban : prefix + iban;
