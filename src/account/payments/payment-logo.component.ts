import { Component, computed, input } from '@angular/core';

/**
 * File name of a payment method's logo. Only the first space becomes an underscore, as in the operator's file names.
 * `npm run icons` creates the files.
 */
export const logoFile = (name: string): string => name.replace(' ', '_');

/** Like `logoFile`, but for the list that guests see. Its names contain slashes, such as "BLIK / Przelewy24". */
export const guestLogoFile = (name: string): string => logoFile(name.trim().replace(/\s+\/\s+/g, '_'));

@Component({
  selector: 'payment-logo',
  template: `<img [src]="address()" [alt]="name()" />`,
  styles: `
    img {
      width: 100%;
      height: 2.75rem;
      border-radius: var(--qv-r);
      box-shadow: inset 0 0 0 1px var(--qv-line-firm);
      overflow: hidden;
      font-size: var(--qv-text-xs);
      font-weight: var(--qv-bold);
    }
  `,
})
export class PaymentLogoComponent {
  readonly name = input.required<string>();
  readonly file = input.required<string>();
  /** Whether the payment form below this logo is open. */
  readonly isActive = input(false);
  protected readonly address = computed(
    () => `img/payments/${encodeURIComponent(this.file())}${this.isActive() ? '-YELLOW' : ''}.svg`,
  );
}
