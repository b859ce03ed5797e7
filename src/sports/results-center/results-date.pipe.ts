import { formatDate } from '@angular/common';
import { LOCALE_ID, Pipe, type PipeTransform, inject } from '@angular/core';

/** Formats a time in GMT+0, as announced in the header of the results table. The user's own time zone is ignored. */
@Pipe({ name: 'resultsDate' })
export class ResultsDatePipe implements PipeTransform {
  private readonly locale = inject(LOCALE_ID);

  transform(date: string | undefined): string {
    if (!date) return '';
    const part = (format: string) => formatDate(date, format, this.locale, '+0000');
    return `${part('shortTime')} ${part('shortDate')}`;
  }
}
