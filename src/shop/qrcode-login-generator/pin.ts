/**
 * Accepts exactly four digits, so "0412" passes but "412" doesn't.
 */
export const isPin = (text: string): boolean => /^\d{4}$/.test(text);
