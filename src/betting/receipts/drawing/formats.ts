import { format } from 'date-fns';
import { isNumeric } from '../../../core/money/money';

export const dateText = (time: Date | string): string => format(new Date(time), 'dd-MM-yyyy');
export const timeText = (time: Date | string): string => format(new Date(time), 'HH:mm');

/** "12.50 PLN" */
export const moneyText = (amount: number | string, currency: string | null): string =>
  `${isNumeric(amount) ? Number(amount).toFixed(2) : amount}${currency ? ` ${currency}` : ''}`;

/** Cuts a text off after `length` letters. In "A vs B" both names are cut separately, so that both stay readable. */
export const shorten = (content: string, length: number): string =>
  content
    .split(' vs ')
    .map((side) => (side.length > length ? `${side.slice(0, length).trimEnd()}...` : side))
    .join(' vs ');
