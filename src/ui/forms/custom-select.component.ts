/*
 * Connects a select button with a form control: value and disabled state go down to the button,
 * and its `picked` event returns through `onPick`. The button also gets the field's `name`, by
 * which it recognizes the dialog's answers.
 */
import { Component, input } from '@angular/core';
import { FieldMessageComponent } from './field-message.component';
import { FormFieldBase } from './form-field';
import { SelectButtonComponent } from './select-button.component';
import type { SelectOption } from './select-dialog.service';

/** A form field for choosing one of several options. Its value is the id of the chosen option. */
@Component({
  selector: 'registration-five-steps-custom-select',
  imports: [SelectButtonComponent, FieldMessageComponent],
  template: `
    <div class="qv-field" [class.is-alerted]="isAlerted()">
      <label [for]="id" [id]="id + '-label'"
        ><span
          ><span class="qv-cap"><ng-content /></span>:</span
        ></label
      >
      <button
        appSelect
        [id]="id"
        [name]="name()"
        [title]="title()"
        [options]="options()"
        [placeholder]="placeholder()"
        [value]="value()"
        [disabled]="isDisabled()"
        [attr.aria-labelledby]="id + '-label ' + id"
        [attr.aria-describedby]="messageId"
        (picked)="onPick($event)"
      ></button>
      <field-message [id]="messageId" [control]="control()" />
    </div>
  `,
})
export class RegistrationFiveStepsCustomSelectComponent extends FormFieldBase {
  readonly options = input<readonly SelectOption[]>([]);
  /**
   * A placeholder that isn't empty also makes the dialog highlight the first option while nothing
   * is chosen.
   */
  readonly placeholder = input('');
  /** Heading of the dialog with the options. */
  readonly title = input.required<string>();

  protected onPick({ id }: SelectOption): void {
    this.control().setValue(id);
    // `setValue` leaves a control pristine. Without this mark, `isAlerted` would ignore the
    // field's own validators until the form is submitted.
    this.control().markAsDirty();
  }
}
