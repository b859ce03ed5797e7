import { Component, input } from '@angular/core';

/** The name of a form's field, with a sign while something is wrong with it. */
@Component({
  selector: 'label[payment-caption]',
  template: `
    <ng-content />:
    @if (isAlerted()) {
      <img src="img/icons/alert-round-red.svg" alt="" />
    }
  `,
  styles: `
    img {
      width: 1rem;
    }
  `,
})
export class PaymentCaptionComponent {
  readonly isAlerted = input(false);
}
