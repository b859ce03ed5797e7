import { Component, effect, signal } from '@angular/core';
import { isValid, parseISO } from 'date-fns';
import { FieldMessageComponent } from '../../../ui/forms/field-message.component';
import { FormFieldBase } from '../../../ui/forms/form-field';
import { SelectButtonComponent } from '../../../ui/forms/select-button.component';
import type { SelectOption } from '../../../ui/forms/select-dialog.service';

const ADULT = 18;
const FIRST_YEAR = 1900;

const twoDigits = (value: number): string => String(value).padStart(2, '0');
const range = (from: number, to: number): SelectOption[] =>
  Array.from({ length: to - from + 1 }, (_, index) => ({ id: from + index, name: twoDigits(from + index) }));

type Part = 'year' | 'month' | 'day';
type Parts = Partial<Record<Part, number>>;

/** An adult's date of birth, year first. It is empty unless the three lists make a real date. */
@Component({
  selector: 'registration-birthdate-input',
  imports: [FieldMessageComponent, SelectButtonComponent],
  template: `
    <div class="qv-field" role="group" [class.is-alerted]="isAlerted()" [attr.aria-labelledby]="id">
      <span class="label" [id]="id"><ng-content /></span>
      <div class="columns">
        @for (column of columns; track column.part) {
          <button
            appSelect
            [name]="name() + '-' + column.part"
            [title]="column.title"
            [placeholder]="column.placeholder"
            [options]="column.options"
            [value]="parts()[column.part]"
            [disabled]="isDisabled()"
            [attr.aria-label]="column.title + ': ' + (parts()[column.part] ?? '')"
            [attr.aria-describedby]="messageId"
            (picked)="onPick(column.part, $event)"
          ></button>
        }
      </div>
      <field-message [id]="messageId" [control]="control()" />
    </div>
  `,
  styles: `
    .columns {
      display: grid;
      grid-template-columns: repeat(3, 1fr);
      gap: var(--qv-2);
    }
  `,
})
export class RegistrationBirthdateInputComponent extends FormFieldBase {
  protected readonly columns = [
    {
      part: 'year',
      placeholder: 'YYYY',
      title: 'wybierz rok',
      options: range(FIRST_YEAR, new Date().getFullYear() - ADULT).reverse(),
    },
    { part: 'month', placeholder: 'MM', title: 'wybierz miesiąc', options: range(1, 12) },
    { part: 'day', placeholder: 'DD', title: 'wybierz dzień', options: range(1, 31) },
  ] as const;
  protected readonly parts = signal<Parts>({});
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

  protected onPick(part: Part, { id }: SelectOption): void {
    this.parts.update((parts) => ({ ...parts, [part]: id }));
    const { year, month, day } = this.parts();
    const text = year && month && day ? `${year}-${twoDigits(month)}-${twoDigits(day)}` : '';
    this.ownValue = isValid(parseISO(text)) ? text : '';
    this.control().setValue(this.ownValue);
    this.control().markAsDirty();
  }
}
