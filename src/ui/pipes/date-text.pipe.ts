import { formatDate } from '@angular/common';
import { Pipe, type PipeTransform } from '@angular/core';
import { config } from '../../environments/config';

/**
 * Replaces Angular's `date` pipe, and shows nothing for an invalid date. Angular's pipe would throw an error, and only
 * part of the row would be rendered.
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
