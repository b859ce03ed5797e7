import { Component, inject, linkedSignal } from '@angular/core';
import { HelperService } from '../../core/text/helper.service';
import { FormFieldBase } from './form-field';
import { type DateColumn, type DateParts, DateListsComponent, numberOptions } from './date-lists.component';

const YEARS_RANGE = 100;

/**
 * A form field for a date. Its value is null until day, month and year are chosen. The server rejects impossible dates
 * such as 31 February.
 */
@Component({
  selector: 'registration-five-steps-custom-date',
  imports: [DateListsComponent],
  template: `
    <date-lists
      [registrationForm]="registrationForm()"
      [name]="name()"
      [columns]="columns"
      [parts]="parts()"
      (picked)="onPick($event)"
      ><ng-content
    /></date-lists>
  `,
})
export class RegistrationFiveStepsCustomDateComponent extends FormFieldBase {
  private readonly helper = inject(HelperService);
  private readonly thisYear = new Date().getFullYear();

  protected readonly columns: DateColumn[] = [
    { part: 'day', placeholder: 'dzień', label: 'dzień', title: 'wybierz dzień', options: numberOptions(1, 31) },
    {
      part: 'month',
      placeholder: 'miesiąc',
      label: 'miesiąc',
      title: 'wybierz miesiąc',
      options: numberOptions(1, 12),
    },
    {
      part: 'year',
      placeholder: 'rok',
      label: 'rok',
      title: 'wybierz rok',
      options: numberOptions(this.thisYear - YEARS_RANGE, this.thisYear).reverse(),
    },
  ];

  /**
   * The parts of the date that are already chosen. They must be kept here, because the field has no value until all
   * three are chosen.
   */
  protected readonly parts = linkedSignal<unknown, DateParts>({
    source: this.value,
    computation: (value, before) => partsOf(value) ?? before?.value ?? {},
  });

  protected onPick(picked: DateParts): void {
    const parts = { ...this.parts(), ...picked };
    const { day, month, year } = parts;
    this.parts.set(parts);
    this.control().setValue(day && month && year ? this.helper.getFormattedDate(day, month, year) : null);
    this.control().markAsDirty();
  }
}

function partsOf(date: unknown): DateParts | undefined {
  const [year, month, day] = typeof date === 'string' ? date.split('-').map(Number) : [];
  return year && month && day ? { year, month, day } : undefined;
}
