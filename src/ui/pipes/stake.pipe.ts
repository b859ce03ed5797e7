import { Pipe, type PipeTransform } from '@angular/core';
import { amountText } from '../../core/money/money';

/** Formats an amount with its currency: "12.50 PLN". */
@Pipe({ name: 'stake' })
export class StakePipe implements PipeTransform {
  transform(amount: number, currency: string): string {
    return `${amountText(amount)} ${currency}`;
  }
}
