import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { UNKNOWN_OUTCOME } from './payment-outcome';

/** Says that the outcome of a payment is unknown, and links to a list where the player can check it. */
@Component({
  selector: 'unknown-payment',
  imports: [RouterLink],
  host: { class: 'qv-banner', role: 'alert' },
  template: `
    <p>
      {{ text }}
      <a class="qv-link" [routerLink]="page()"><ng-content /></a>
    </p>
  `,
  styles: `
    .qv-link {
      display: flex;
    }
  `,
})
export class UnknownPaymentComponent {
  readonly page = input.required<string>();
  protected readonly text = UNKNOWN_OUTCOME;
}
