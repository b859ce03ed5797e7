import { Component, input } from '@angular/core';

/** A field of a payment's form below its name, with a sign while something is wrong with it. */
@Component({
  selector: 'payment-field',
  host: { class: 'qv-field', '[class.is-alerted]': 'isAlerted()' },
  template: `
    @if (label(); as label) {
      <label [attr.for]="inputId()">
        {{ label }}:
        @if (isAlerted()) {
          <img src="img/icons/alert-round-red.svg" alt="" />
        }
      </label>
    }
    <ng-content />
  `,
  styles: `
    img {
      width: 1rem;
    }
  `,
})
export class PaymentFieldComponent {
  /** The field's caption; none where the input has its words beside it. */
  readonly label = input<string>();
  readonly inputId = input.required<string>();
  readonly isAlerted = input.required<boolean>();
}
