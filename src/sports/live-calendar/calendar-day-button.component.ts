import { DatePipe } from '@angular/common';
import { Component, computed, input, output } from '@angular/core';
import { addDays } from 'date-fns';

/** Button for one day of the calendar of matches. It shows today's date, or the weekday of a later day. */
@Component({
  selector: 'li[calendar-day-button]',
  imports: [DatePipe],
  template: `
    <button type="button" (click)="chosen.emit()">
      <span class="qv-cap">{{ date() | date: (index() ? 'EEEE' : 'dd.MM.yyyy') }}</span>
    </button>
  `,
})
export class CalendarDayButtonComponent {
  /** The day of this button, in days from today. */
  readonly index = input.required<number>();
  readonly today = input.required<number>();
  readonly chosen = output<void>();
  protected readonly date = computed(() => addDays(this.today(), this.index()));
}
