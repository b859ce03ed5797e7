import { Component, input, output } from '@angular/core';
import { SelectButtonComponent } from './select-button.component';
import type { SelectOption } from './select-dialog.service';

export type DatePart = 'day' | 'month' | 'year';
export type DateParts = Partial<Record<DatePart, number>>;

export interface DateColumn {
  part: DatePart;
  placeholder: string;
  title: string;
  /** Read out instead of the title. */
  label?: string;
  options: SelectOption[];
}

/** The numbers as a list's options, filled up with zeros to `digits`. */
export const numberOptions = (from: number, to: number, digits = 1): SelectOption[] =>
  Array.from({ length: to - from + 1 }, (_, index) => ({
    id: from + index,
    name: String(from + index).padStart(digits, '0'),
  }));

/** A date's three lists, side by side in the given order. */
@Component({
  selector: 'date-lists',
  imports: [SelectButtonComponent],
  template: `
    @for (column of columns(); track column.part) {
      <button
        appSelect
        [id]="fieldId() + column.part"
        [name]="name() + '-' + column.part"
        [title]="column.title"
        [placeholder]="column.placeholder"
        [options]="column.options"
        [value]="parts()[column.part]"
        [disabled]="isDisabled()"
        [attr.aria-label]="(column.label ?? column.title) + ': ' + (parts()[column.part] ?? '')"
        [attr.aria-describedby]="messageId()"
        (picked)="onPick(column.part, $event)"
      ></button>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(3, 1fr);
      gap: var(--qv-2);
    }
  `,
})
export class DateListsComponent {
  readonly columns = input.required<readonly DateColumn[]>();
  readonly parts = input.required<DateParts>();
  readonly fieldId = input.required<string>();
  readonly name = input.required<string>();
  readonly messageId = input<string>();
  readonly isDisabled = input<boolean>();
  /** The part that was chosen. */
  readonly picked = output<DateParts>();

  protected onPick(part: DatePart, { id }: SelectOption): void {
    this.picked.emit({ [part]: id });
  }
}
