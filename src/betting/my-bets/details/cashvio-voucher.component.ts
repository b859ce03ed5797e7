import { Component, afterNextRender, inject, input, signal } from '@angular/core';
import { TapShieldService } from '../../../core/page/tap-shield.service';
import { terminalHost } from '../../../native/terminal-host';
import type { MyBet } from '../../../records/my-bet.model';
import { printVoucherImage } from '../../coupon/print-voucher-image';

/** The voucher that a coupon was paid out with: printed at once, and on screen, for it is the customer's money. */
@Component({
  selector: 'cashvio-voucher',
  template: `
    @let address = payedOut().cashvioVoucher?.url;
    @if (hasFailed()) {
      <p class="qv-banner is-error" role="alert">
        Kupon numer {{ payedOut().id }} został wypłacony, ale voucher nie został wydrukowany
      </p>
    }
    @if (address) {
      <img [src]="address" alt="Voucher cashvio" />
      <button type="button" class="qv-btn" [disabled]="isPrinting()" (click)="print()">Wydrukuj ponownie</button>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--qv-3);
    }
    img {
      max-width: 100%;
      justify-self: center;
    }
  `,
})
export class CashvioVoucherComponent {
  readonly payedOut = input.required<MyBet>();
  protected readonly isPrinting = signal(false);
  protected readonly hasFailed = signal(false);
  private readonly tapShield = inject(TapShieldService);

  constructor() {
    afterNextRender(() => void this.print());
  }

  protected async print(): Promise<void> {
    this.isPrinting.set(true);
    // The key has come where another one was, and one tap means one print.
    this.tapShield.raise();
    const address = this.payedOut().cashvioVoucher?.url;
    const printing = address ? printVoucherImage(terminalHost, address) : Promise.reject(new Error('No voucher came'));
    this.hasFailed.set(
      await printing.then(
        () => false,
        () => true,
      ),
    );
    this.isPrinting.set(false);
  }
}
