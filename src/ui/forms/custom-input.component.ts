import { Component, input } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { FieldMessageComponent } from './field-message.component';
import { FormFieldBase } from './form-field';
import { PatternRestrictDirective } from './pattern-restrict.directive';

/** A form's field for a line of text, with its label above and the server's message below. */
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
  /** Changes that break this pattern are undone while typing. */
  readonly pattern = input<RegExp>();
  readonly placeholder = input('');
  readonly unit = input('');
  readonly autocomplete = input('off');
  readonly inputMode = input<string>();
  readonly autocapitalize = input('off');
  /** Text that the first tap on the empty field inserts. */
  readonly prefix = input('');
  /**
   * Any tap puts the cursor at the end: for fields that already contain the beginning of their text, such as the "PL"
   * of an account number.
   */
  readonly isContinued = input(false);

  protected onTap(field: HTMLInputElement): void {
    if (!field.value && this.prefix()) this.control().setValue(this.prefix());
    else if (!this.isContinued()) return;
    field.setSelectionRange(field.value.length, field.value.length);
  }
}
