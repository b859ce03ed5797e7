import { formatDate } from '@angular/common';
import { LOCALE_ID, Pipe, type PipeTransform, inject } from '@angular/core';

/** Time and day in GMT+0, as the header of the results table says, whatever the reader's time zone is. */
@Pipe({ name: 'resultsDate' })
export class ResultsDatePipe implements PipeTransform {
  private readonly locale = inject(LOCALE_ID);

  transform(date: string | undefined): string {
    if (!date) return '';
    const part = (format: string) => formatDate(date, format, this.locale, '+0000');
    return `${part('shortTime')} ${part('shortDate')}`;
  }
}
