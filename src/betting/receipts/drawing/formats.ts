import { format } from 'date-fns';
import { isNumeric } from '../../../core/money/money';

export const dateText = (time: Date | string): string => format(new Date(time), 'dd-MM-yyyy');
export const timeText = (time: Date | string): string => format(new Date(time), 'HH:mm');

/** "12.50 PLN" */
export const moneyText = (amount: number | string, currency: string | null): string =>
  `${isNumeric(amount) ? Number(amount).toFixed(2) : amount}${currency ? ` ${currency}` : ''}`;

/** Keeps both sides of a match where there are two. */
export function shorten(content: string, limit: number): string {
  if (content.length <= limit) return content;
  const [home = '', away] = content.split('vs');
  if (away === undefined) return `${content.slice(0, limit)}...`;
  const side = Math.floor(limit / 2 - 2);
  return `${home.slice(0, side)}... vs${away.slice(0, side)}...`;
}
