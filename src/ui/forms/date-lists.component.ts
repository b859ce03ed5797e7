import { Component, input, output } from '@angular/core';
import { FieldMessageComponent } from './field-message.component';
import { FormFieldBase } from './form-field';
import { SelectButtonComponent } from './select-button.component';
import type { SelectOption } from './select-dialog.service';

type DatePart = 'day' | 'month' | 'year';
export type DateParts = Partial<Record<DatePart, number>>;

export interface DateColumn {
  part: DatePart;
  placeholder: string;
  title: string;
  /** Name of this list for screen readers; `title` by default. */
  label?: string;
  options: SelectOption[];
}

/**
 * Creates a list's options from a range of numbers. Short numbers get leading zeros until they have `digits` digits.
 */
export const numberOptions = (from: number, to: number, digits = 1): SelectOption[] =>
  Array.from({ length: to - from + 1 }, (_, index) => ({
    id: from + index,
    name: String(from + index).padStart(digits, '0'),
  }));

/** A form field for a date. The day, the month and the year are chosen from separate lists. */
@Component({
  selector: 'date-lists',
  imports: [FieldMessageComponent, SelectButtonComponent],
  template: `
    <div class="qv-field" role="group" [class.is-alerted]="isAlerted()" [attr.aria-labelledby]="id">
      <span class="label" [id]="id"
        ><span class="qv-cap"><ng-content /></span
      ></span>
      <div class="lists">
        @for (column of columns(); track column.part) {
          <button
            appSelect
            [id]="id + column.part"
            [name]="name() + '-' + column.part"
            [title]="column.title"
            [placeholder]="column.placeholder"
            [options]="column.options"
            [value]="parts()[column.part]"
            [disabled]="isDisabled()"
            [attr.aria-label]="(column.label ?? column.title) + ': ' + (parts()[column.part] ?? '')"
            [attr.aria-describedby]="messageId"
            (picked)="onPick(column.part, $event)"
          ></button>
        }
      </div>
      <field-message [id]="messageId" [control]="control()" />
    </div>
  `,
  styles: `
    .lists {
      display: flex;
      flex-wrap: wrap;
      gap: var(--qv-2);
      container-type: inline-size;
    }
    .lists > button {
      flex: 1 1 0;
    }
    /* On a small phone with large text, the three buttons need the full width. */
    @container (max-width: 19rem) {
      .lists > button {
        gap: 0;
        width: auto;
        padding: 0 var(--qv-1) 0 var(--qv-2);
      }
    }
  `,
})
export class DateListsComponent extends FormFieldBase {
  readonly columns = input.required<readonly DateColumn[]>();
  readonly parts = input.required<DateParts>();
  /** Emits the day, the month or the year that was just chosen. */
  readonly picked = output<DateParts>();

  protected onPick(part: DatePart, { id }: SelectOption): void {
    this.picked.emit({ [part]: id });
  }
}
