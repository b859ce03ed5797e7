import { withPoint } from '../../../../core/money/money';

/**
 * "1 234,50 zł" as it would be typed: "1234.50". Nothing for a text that could be read in two ways, such as "1,234", or
 * that is more than one amount, as two lines or two cells of a table are.
 */
export function pastedAmount(text: string, currency: string): string | undefined {
  const [, amount, unit = ''] =
    /^((?:\d+|[1-9]\d?\d?(?:\p{Zs}\d{3})+)(?:[.,]\d\d?)?)\s*(\p{L}*)$/u.exec(text.trim()) ?? [];
  const units = ['', currency, ...(currency === 'PLN' ? ['ZŁ'] : [])];
  return amount && units.includes(unit.toUpperCase()) ? withPoint(amount) : undefined;
}
