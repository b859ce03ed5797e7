import { withPoint } from '../../../../core/money/money';

/**
 * Converts pasted text to what the player would have typed: "1 234,50 zł" becomes "1234.50". Returns undefined if the
 * text is ambiguous, such as "1,234", or holds more than one amount, such as two lines or two table cells.
 */
export function pastedAmount(text: string, currency: string): string | undefined {
  const [, amount, unit = ''] =
    /^((?:\d+|[1-9]\d?\d?(?:\p{Zs}\d{3})+)(?:[.,]\d\d?)?)\s*(\p{L}*)$/u.exec(text.trim()) ?? [];
  const units = ['', currency, ...(currency === 'PLN' ? ['ZŁ'] : [])];
  return amount && units.includes(unit.toUpperCase()) ? withPoint(amount) : undefined;
}
