import { Component, input } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { FieldMessageComponent } from './field-message.component';
import { FormFieldBase } from './form-field';
import { PatternRestrictDirective } from './pattern-restrict.directive';

/** A form field for a line of text. */
@Component({
  selector: 'registration-five-steps-custom-input',
  imports: [ReactiveFormsModule, FieldMessageComponent, PatternRestrictDirective],
  template: `
    <div class="qv-field" [class.is-alerted]="isAlerted()">
      <label [for]="id">
        <span
          ><span class="qv-cap"><ng-content /></span>:</span
        >
        @if (isAlerted()) {
          <img class="alert" src="img/icons/alert-round-red.svg" alt="" />
        }
      </label>
      <div class="box">
        <input
          #field
          class="qv-input"
          [class.with-unit]="unit()"
          [id]="id"
          [type]="type()"
          [formControl]="control()"
          [a-pattern-restrict]="pattern()"
          [placeholder]="placeholder()"
          [attr.name]="name()"
          [attr.autocomplete]="autocomplete()"
          [attr.inputmode]="inputMode()"
          [attr.autocapitalize]="autocapitalize()"
          autocorrect="off"
          spellcheck="false"
          [attr.aria-invalid]="isAlerted()"
          [attr.aria-describedby]="messageId"
          (click)="onTap(field)"
        />
        @if (unit()) {
          <span class="unit">{{ unit() }}</span>
        }
      </div>
      <field-message [id]="messageId" [control]="control()" />
    </div>
  `,
  styles: `
    .alert {
      width: 1rem;
      height: 1rem;
    }
    .box {
      position: relative;
    }
    .with-unit {
      padding-right: 3.5rem;
    }
    .unit {
      position: absolute;
      inset: 0 var(--qv-3) 0 auto;
      display: grid;
      place-items: center;
      color: var(--qv-ink-3);
      pointer-events: none;
    }
  `,
})
export class RegistrationFiveStepsCustomInputComponent extends FormFieldBase {
  readonly type = input<'text' | 'password' | 'tel'>('text');
  /** Pattern for the text. Input that doesn't match is undone at once. */
  readonly pattern = input<RegExp>();
  readonly placeholder = input('');
  readonly unit = input('');
  readonly autocomplete = input('off');
  readonly inputMode = input<string>();
  readonly autocapitalize = input('off');
  /** Text that is inserted when the user taps the empty field. */
  readonly prefix = input('');
  /**
   * Whether a tap always puts the cursor at the end. For fields that already contain the first characters, such as "PL"
   * in an account number.
   */
  readonly cursorAtEnd = input(false);

  protected onTap(field: HTMLInputElement): void {
    if (!field.value && this.prefix()) this.control().setValue(this.prefix());
    else if (!this.cursorAtEnd()) return;
    field.setSelectionRange(field.value.length, field.value.length);
  }
}
