import { Component } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { FieldMessageComponent } from './field-message.component';
import { FormFieldBase } from './form-field';

/** A checkbox for a consent, with a text beside it. */
@Component({
  selector: 'registration-five-steps-custom-checkbox',
  imports: [ReactiveFormsModule, FieldMessageComponent],
  template: `
    <div [class.is-alerted]="isAlerted()">
      <label>
        <input
          type="checkbox"
          [formControl]="control()"
          [attr.name]="name()"
          [attr.aria-invalid]="isAlerted()"
          [attr.aria-describedby]="messageId"
        />
        <span><ng-content /></span>
      </label>
      <div class="words"><field-message [id]="messageId" [control]="control()" /></div>
    </div>
  `,
  styles: `
    label {
      display: flex;
      gap: var(--qv-3);
      min-height: var(--qv-tap);
      padding-block: var(--qv-2);
      font-size: var(--qv-text-sm);
      cursor: pointer;
    }
    input {
      flex: none;
      width: 1.375rem;
      height: 1.375rem;
      margin: 0;
      accent-color: var(--qv-accent);
    }
    .words {
      margin-left: calc(1.375rem + var(--qv-3));
    }
    .is-alerted input {
      outline: 2px solid var(--qv-down);
      outline-offset: 1px;
      border-radius: var(--qv-r-sm);
    }
  `,
})
export class RegistrationFiveStepsCustomCheckboxComponent extends FormFieldBase {}
