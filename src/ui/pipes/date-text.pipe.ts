import { formatDate } from '@angular/common';
import { Pipe, type PipeTransform } from '@angular/core';
import { config } from '../../environments/config';

/**
 * Stands in for Angular's `date` wherever a server wrote the date. A date that can't be read shows as nothing:
 * Angular's own pipe would fail there and leave the row half drawn.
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
