/*
 * Binds one native radio input per option to the same form control from `FormFieldBase`, so a tap
 * writes that option's id into the control, and the control's events then refresh `value()`, which
 * moves the highlight. The inputs take the field's unique `id` as their name, which keeps several
 * radio fields on one page apart. Each input is transparent and covers its label, so taps and
 * keyboard focus reach the real radio button while the label around it draws the outline.
 */
import { Component, input } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { FieldMessageComponent } from './field-message.component';
import { FormFieldBase } from './form-field';
import type { SelectOption } from './select-dialog.service';

/** A form field with two or three radio buttons. */
@Component({
  selector: 'registration-five-steps-custom-radio',
  imports: [ReactiveFormsModule, FieldMessageComponent],
  template: `
    <div class="qv-field" role="radiogroup" [class.is-alerted]="isAlerted()" [attr.aria-labelledby]="id">
      <span class="label" [id]="id"
        ><span class="qv-cap"><ng-content /></span
      ></span>
      <div class="options">
        @for (option of options(); track option.id) {
          <label class="qv-btn" [class.is-highlited]="value() === option.id">
            <input type="radio" [name]="id" [value]="option.id" [formControl]="control()" />
            @if (option.icon) {
              <img class="qv-ico" [src]="option.icon" alt="" />
            }
            {{ option.name }}
          </label>
        }
      </div>
      <field-message [control]="control()" />
    </div>
  `,
  styles: `
    .options {
      display: flex;
      flex-wrap: wrap;
      gap: var(--qv-2);
    }
    .qv-btn {
      position: relative;
      flex: 1;
      justify-content: center;
      font-size: var(--qv-text-md);
      font-weight: var(--qv-bold);
      color: var(--qv-ink);
      cursor: pointer;
    }
    .is-highlited {
      color: var(--qv-accent);
      --qv-icon: var(--qv-icon-accent);
    }
    .qv-btn:has(:focus-visible) {
      outline: 3px solid var(--qv-accent);
      outline-offset: 2px;
    }
    input {
      position: absolute;
      inset: 0;
      opacity: 0;
      cursor: pointer;
    }
  `,
})
export class RegistrationFiveStepsCustomRadioComponent extends FormFieldBase {
  /**
   * Ids must be unique, because the loop tracks by them. They are compared with `===`, so a
   * control holding "1" doesn't highlight an option with the id 1.
   */
  readonly options = input.required<readonly (SelectOption & { icon?: string })[]>();
}
