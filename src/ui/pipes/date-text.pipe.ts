import { formatDate } from '@angular/common';
import { Pipe, type PipeTransform } from '@angular/core';
import { config } from '../../environments/config';

/**
 * Replaces Angular's `date` pipe for dates that come from a server. An invalid date is shown as nothing: Angular's own
 * pipe would throw and leave the row half rendered.
 */
@Pipe({ name: 'date' })
export class DateTextPipe implements PipeTransform {
  transform(date: Date | string | null | undefined, format: string): string {
    if (!date) return '';
    try {
      return formatDate(date, format, config.locale);
    } catch {
      return '';
    }
  }
}
