import { Component, computed, input, output } from '@angular/core';
import type { PaymentMethod } from '../../records/payments.model';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';
import { PaymentLogoComponent, logoFile } from './payment-logo.component';

/** A payment method in the list, with its logo, its limits and the button that opens its form. */
@Component({
  selector: 'payment-method',
  imports: [PaymentLogoComponent, TapOnceDirective],
  template: `
    @let name = method().name;
    <div class="method">
      <payment-logo [name]="name" [file]="logoFile(name)" [isActive]="isOpen()" />
      <div>
        @for (limit of limits(); track limit.label) {
          <p>
            {{ limit.label }} : <span>{{ limit.amount }} {{ method().limits.currency_name }}</span>
          </p>
        }
      </div>
      <button
        type="button"
        appTapOnce
        class="qv-btn qv-btn-sm"
        [class.is-open]="isOpen()"
        [class.is-highlited]="isOpen()"
        [disabled]="isDisabled()"
        [attr.aria-expanded]="isOpen()"
        [attr.aria-busy]="isBusy()"
        [attr.aria-label]="action() + ' ' + name"
        (click)="picked.emit()"
      >
        {{ action() }}
      </button>
    </div>
  `,
  styleUrl: './payment-methods.css',
})
export class PaymentMethodComponent {
  readonly method = input.required<PaymentMethod>();
  readonly action = input.required<string>();
  readonly isOpen = input.required<boolean>();
  readonly isBusy = input(false);
  readonly isDisabled = input(false);
  /** Whether to show a minimum or maximum amount of 0. */
  readonly hasZeroLimits = input(true);
  readonly picked = output<void>();

  protected readonly logoFile = logoFile;
  protected readonly limits = computed(() => {
    const { minimum, maximum } = this.method().limits;
    const limits = [
      { label: 'Min', amount: minimum },
      { label: 'Max', amount: maximum },
    ];
    return this.hasZeroLimits() ? limits : limits.filter(({ amount }) => Number(amount));
  });
}
