import { DatePipe } from '@angular/common';
import { Component, computed, input, output } from '@angular/core';
import { addDays } from 'date-fns';

/** A day of the calendar: today by its date, the next seven by their names. */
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
  /** How many days after today the button's day comes. */
  readonly index = input.required<number>();
  readonly today = input.required<number>();
  readonly chosen = output<void>();
  protected readonly date = computed(() => addDays(this.today(), this.index()));
}
