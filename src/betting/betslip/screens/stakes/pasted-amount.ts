import { withPoint } from '../../../../core/money/money';

/**
 * Converts pasted text to an amount: "1 234,50 zł" becomes "1234.50". Returns undefined if the amount is ambiguous,
 * such as "1,234", or if the text contains several amounts.
 */
export function pastedAmount(text: string, currency: string): string | undefined {
  const [, amount, unit = ''] =
    /^((?:\d+|[1-9]\d?\d?(?:\p{Zs}\d{3})+)(?:[.,]\d\d?)?)\s*(\p{L}*)$/u.exec(text.trim()) ?? [];
  const units = ['', currency, ...(currency === 'PLN' ? ['ZŁ'] : [])];
  return amount && units.includes(unit.toUpperCase()) ? withPoint(amount) : undefined;
}
