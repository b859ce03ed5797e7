import { Pipe, type PipeTransform } from '@angular/core';

/** An amount to the cent; nothing while it isn't known. */
@Pipe({ name: 'moneyAmount' })
export class MoneyAmountPipe implements PipeTransform {
  transform(amount: number | null | undefined): string {
    return amount?.toFixed(2) ?? '';
  }
}
