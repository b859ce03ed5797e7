/*
 * Lets the cashier pick a first and a last day and starts loading the report for them. The chosen
 * days live in two signals here, while the report itself goes into the shared service, where the
 * page around this form reads it. Picking a day loads nothing until the button is pressed.
 */
import { Component, inject, signal } from '@angular/core';
import { DateAdapter, MAT_DATE_FORMATS } from '@angular/material/core';
import { MatDatepickerModule } from '@angular/material/datepicker';
import { DailyReportService } from './daily-report.service';
import { DAY_FORMATS, DayAdapter } from './day-adapter';

/**
 * The date adapter and formats are provided here, so they apply to this form's pickers and leave
 * others alone. The inputs are readonly, so a date can come only from the calendar, which opens by
 * click or by Enter.
 */
@Component({
  selector: 'daily-report-filters',
  imports: [MatDatepickerModule],
  providers: [
    { provide: DateAdapter, useClass: DayAdapter },
    { provide: MAT_DATE_FORMATS, useValue: DAY_FORMATS },
  ],
  template: `
    @for (field of fields; track field.id) {
      <div class="qv-field">
        <label [for]="field.id"
          ><span class="qv-cap">{{ field.label }}</span></label
        >
        <input
          class="qv-input"
          placeholder="Wybierz datę"
          readonly
          [id]="field.id"
          [matDatepicker]="picker"
          (dateChange)="field.day.set($event.value)"
          (click)="picker.open()"
          (keydown.enter)="picker.open()"
        />
        <mat-datepicker #picker touchUi />
      </div>
    }
    <button
      type="button"
      class="qv-btn qv-btn-main"
      [attr.aria-busy]="dailyReportService.isReading()"
      (click)="filterByDate()"
    >
      <span class="qv-cap">pokaż okres</span>
    </button>
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: var(--qv-3) var(--qv-2);
      padding: var(--qv-3) var(--qv-4);
      background: var(--qv-surface);
    }
    .qv-btn {
      grid-column: 1 / -1;
    }
  `,
})
export class DailyReportFiltersComponent {
  protected readonly dailyReportService = inject(DailyReportService);
  /**
   * Both signals must stand above `fields`, because initializers run in order and `fields` takes
   * them over.
   */
  private readonly from = signal<Date | null>(null);
  private readonly to = signal<Date | null>(null);
  /**
   * Each entry carries its own writable signal, so one loop in the template can draw both inputs
   * and store each date in the right place.
   */
  protected readonly fields = [
    { id: 'report-from', label: 'data od', day: this.from },
    { id: 'report-to', label: 'data do', day: this.to },
  ];

  protected filterByDate(): void {
    const [from, to] = [this.from(), this.to()];
    // With one of the days still missing, the button does nothing and the report on the page
    // stays.
    if (from && to) this.dailyReportService.filterByDate(from, to);
  }
}
