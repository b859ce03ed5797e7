import { Component, effect, signal } from '@angular/core';
import { isValid, parseISO } from 'date-fns';
import { FormFieldBase } from '../../../ui/forms/form-field';
import {
  type DateColumn,
  type DateParts,
  DateListsComponent,
  numberOptions,
} from '../../../ui/forms/date-lists.component';

const ADULT = 18;
const FIRST_YEAR = 1900;

const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** An adult's date of birth in the format YYYY-MM-DD. Empty until year, month and day make a valid date. */
@Component({
  selector: 'registration-birthdate-input',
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
export class RegistrationBirthdateInputComponent extends FormFieldBase {
  protected readonly columns: DateColumn[] = [
    {
      part: 'year',
      placeholder: 'YYYY',
      title: 'wybierz rok',
      options: numberOptions(FIRST_YEAR, new Date().getFullYear() - ADULT).reverse(),
    },
    { part: 'month', placeholder: 'MM', title: 'wybierz miesiąc', options: numberOptions(1, 12, 2) },
    { part: 'day', placeholder: 'DD', title: 'wybierz dzień', options: numberOptions(1, 31, 2) },
  ];
  protected readonly parts = signal<DateParts>({});
  private ownValue: unknown;

  constructor() {
    super();
    effect(() => {
      const value = this.value();
      if (value === this.ownValue) return;
      this.ownValue = value;
      const date = parseISO(String(value));
      this.parts.set(
        isValid(date) ? { year: date.getFullYear(), month: date.getMonth() + 1, day: date.getDate() } : {},
      );
    });
  }

  protected onPick(picked: DateParts): void {
    this.parts.update((parts) => ({ ...parts, ...picked }));
    const { year, month, day } = this.parts();
    const text = year && month && day ? `${year}-${twoDigits(month)}-${twoDigits(day)}` : '';
    this.ownValue = isValid(parseISO(text)) ? text : '';
    this.control().setValue(this.ownValue);
    this.control().markAsDirty();
  }
}
