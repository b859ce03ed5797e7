/*
 * Formats odds for display, with a zero in place of missing odds.
 */
import { formatNumber } from '@angular/common';
import { Pipe, type PipeTransform } from '@angular/core';
import { config } from '../../environments/config';
import type { Rate } from '../../records/market.model';
import type { RateType } from '../../records/betslip.enums';

/** Odds as text in the chosen format. */
@Pipe({ name: 'rateFormatTransform' })
export class RateFormatTransformPipe implements PipeTransform {
  transform(rate: Rate | null | undefined, format: RateType): string {
    if (format !== 'decimal') return `${rate?.[format] ?? 0}`;
    // Exactly two decimals and always a point: 1.5 becomes "1,50" in a locale with decimal commas,
    // then "1.50".
    return rate ? formatNumber(rate.decimal, config.locale, '1.2-2').replace(',', '.') : '0.00';
  }
}
