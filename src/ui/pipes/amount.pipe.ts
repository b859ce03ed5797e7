import { formatNumber } from '@angular/common';
import { Pipe, type PipeTransform } from '@angular/core';
import { config } from '../../environments/config';

/** Formats an amount with its currency: "1 234,50 PLN". */
@Pipe({ name: 'amount' })
export class AmountPipe implements PipeTransform {
  transform(amount: number, currency: string): string {
    return `${formatNumber(amount, config.locale, '1.2-2')} ${currency}`;
  }
}
