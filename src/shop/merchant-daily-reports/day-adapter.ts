/*
 * Adapts Angular Material's native date handling to the report's calendar, including which day
 * counts as today.
 */
import { formatDate } from '@angular/common';
import { Injectable, inject } from '@angular/core';
import { NativeDateAdapter } from '@angular/material/core';
import { ServerClock } from '../../core/requests/server-clock.service';

/**
 * Weekdays count from 0, which is Sunday.
 */
const MONDAY = 1;

/** Formats dates as "24/12/2026", and starts weeks on Monday. */
@Injectable()
export class DayAdapter extends NativeDateAdapter {
  private readonly clock = inject(ServerClock);

  override today(): Date {
    // Uses the server's clock, so a wrongly set device doesn't mark the wrong day.
    return new Date(this.clock.now());
  }
  override format(date: Date, format: object | string): string {
    // Material passes on the formats below. The string one goes to Angular's `formatDate`, and the
    // objects are `Intl` options that the base class handles.
    return typeof format === 'string' ? formatDate(date, format, this.locale) : super.format(date, format);
  }
  override getFirstDayOfWeek(): number {
    return MONDAY;
  }
}

export const DAY_FORMATS = {
  parse: { dateInput: null },
  display: {
    dateInput: 'dd/MM/y',
    monthYearLabel: { year: 'numeric', month: 'short' },
    dateA11yLabel: { year: 'numeric', month: 'long', day: 'numeric' },
    monthYearA11yLabel: { year: 'numeric', month: 'long' },
  },
};
