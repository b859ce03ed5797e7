import { Pipe, type PipeTransform } from '@angular/core';

/** Formats an amount with two decimals. Shows nothing if the amount is unknown. */
@Pipe({ name: 'moneyAmount' })
export class MoneyAmountPipe implements PipeTransform {
  transform(amount: number | null | undefined): string {
    return amount?.toFixed(2) ?? '';
  }
}
