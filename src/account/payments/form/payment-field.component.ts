import { Component, input } from '@angular/core';

/** A field of a payment form with its label. A warning icon is shown if the field has an error. */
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
  /** The field's label. Leave it out if the input has a label of its own. */
  readonly label = input<string>();
  readonly inputId = input.required<string>();
  readonly isAlerted = input.required<boolean>();
}
