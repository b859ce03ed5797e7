import { Component, inject, linkedSignal } from '@angular/core';
import { HelperService } from '../../core/device/helper.service';
import { FieldMessageComponent } from './field-message.component';
import { FormFieldBase } from './form-field';
import { SelectButtonComponent } from './select-button.component';
import type { SelectOption } from './select-dialog.service';

const YEARS_RANGE = 100;

const numbers = (from: number, to: number): SelectOption[] =>
  Array.from({ length: to - from + 1 }, (_, index) => ({ id: from + index, name: String(from + index) }));

type Part = 'day' | 'month' | 'year';
type Parts = Partial<Record<Part, number>>;

/**
 * A date chosen by its day, month and year; empty until all three are there. The day isn't held against the month: the
 * server judges it.
 */
@Component({
  selector: 'registration-five-steps-custom-date',
  imports: [SelectButtonComponent, FieldMessageComponent],
  template: `
    <div class="qv-field" role="group" [class.is-alerted]="isAlerted()" [attr.aria-labelledby]="id">
      <span class="label" [id]="id"
        ><span class="qv-cap"><ng-content /></span
      ></span>
      <div class="columns">
        @for (column of columns; track column.part) {
          <button
            appSelect
            [id]="id + column.part"
            [name]="name() + '-' + column.part"
            [title]="column.title"
            [placeholder]="column.placeholder"
            [options]="column.options"
            [value]="parts()[column.part]"
            [disabled]="isDisabled()"
            [attr.aria-label]="column.placeholder + ': ' + (parts()[column.part] ?? '')"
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
export class RegistrationFiveStepsCustomDateComponent extends FormFieldBase {
  private readonly helper = inject(HelperService);
  private readonly thisYear = new Date().getFullYear();

  protected readonly columns = [
    { part: 'day', placeholder: 'dzień', title: 'wybierz dzień', options: numbers(1, 31) },
    { part: 'month', placeholder: 'miesiąc', title: 'wybierz miesiąc', options: numbers(1, 12) },
    {
      part: 'year',
      placeholder: 'rok',
      title: 'wybierz rok',
      options: numbers(this.thisYear - YEARS_RANGE, this.thisYear).reverse(),
    },
  ] as const;

  /** What was picked stays while the date isn't whole. */
  protected readonly parts = linkedSignal<unknown, Parts>({
    source: this.value,
    computation: (value, before) => partsOf(value) ?? before?.value ?? {},
  });

  protected onPick(part: Part, { id }: SelectOption): void {
    const parts = { ...this.parts(), [part]: id };
    const { day, month, year } = parts;
    this.parts.set(parts);
    this.control().setValue(day && month && year ? this.helper.getFormattedDate(day, month, year) : null);
    this.control().markAsDirty();
  }
}

function partsOf(date: unknown): Parts | undefined {
  const [year, month, day] = typeof date === 'string' ? date.split('-').map(Number) : [];
  return year && month && day ? { year, month, day } : undefined;
}
