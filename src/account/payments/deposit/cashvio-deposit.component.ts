import { Component, inject, input, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { SafeUrlPipe } from '../../../ui/pipes/safe-url.pipe';
import { CashvioLoginComponent } from '../../user-manager/cashvio-login/cashvio-login.component';
import { PaymentService } from '../payment.service';

/** The cash provider's page for a deposit: by a scanned pay code, or as the next step of a deposit form. */
@Component({
  selector: 'cashvio-deposit',
  imports: [ModalComponent, SafeUrlPipe],
  templateUrl: '../../user-manager/cashvio-login/cashvio-login.component.html',
  styleUrl: '../../user-manager/cashvio-login/cashvio-login.component.css',
})
export class CashvioDepositComponent extends CashvioLoginComponent {
  /** The provider's page, where the payment has been sent already. */
  readonly iframeSrc = input<string>();
  /** The provider has ended the visit. */
  readonly ended = output<void>();

  private readonly paymentService = inject(PaymentService);
  protected override readonly tryToLogInAfterSuccess = false;

  override externalUserLeftSession(message: object): void {
    super.externalUserLeftSession(message);
    this.ended.emit();
  }

  protected override openProvider(): void {
    const page = this.iframeSrc();
    if (page) return this.showProvider(page);
    this.paymentService
      .postCashvioDepositMethod(this.navigationService.getNavigationData<string>())
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({
        next: (answer) => this.showProvider(answer?.options?.iframe_src),
        error: (error: unknown) => this.fail(error),
      });
  }
}
