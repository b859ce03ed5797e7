/*
 * Takes a login, a password and a PIN from the form, encrypts them into a code and queues a
 * receipt that carries it. The PIN is checked first, since a wrong format would only be noticed
 * after printing. The dialog closes once the receipt is queued and stays open after a failure, so
 * the cashier can try again without retyping.
 */
import { Component, inject, signal, viewChild } from '@angular/core';
import { CouponService } from '../../betting/receipts/receipt-queue.service';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { createLoginQrValue } from './login-code';
import { isPin } from './pin';

/** The dialog that prints a cashier's login code. The entered password isn't stored. */
@Component({
  selector: 'qr-login-generator',
  imports: [ModalComponent],
  template: `
    <app-modal>
      <span class="modal-header qv-cap">wygeneruj login qr</span>
      <form
        class="modal-context"
        (submit)="$event.preventDefault(); generateLoginQr(login.value, password.value, pin.value)"
      >
        @if (hasPinError()) {
          <p class="qv-banner is-error" role="alert">PIN musi zawierać dokładnie 4 cyfry</p>
        }
        <div class="qv-field">
          <label for="qr-login">Login</label>
          <input #login id="qr-login" class="qv-input" autocomplete="off" autocapitalize="off" spellcheck="false" />
        </div>
        <div class="qv-field">
          <label for="qr-password">Hasło</label>
          <input #password id="qr-password" class="qv-input" type="password" autocomplete="off" />
        </div>
        <div class="qv-field">
          <label for="qr-pin">PIN</label>
          <input #pin id="qr-pin" class="qv-input" type="password" inputmode="numeric" autocomplete="off" />
        </div>
        <button class="qv-btn qv-btn-main" [disabled]="isBusy()" [attr.aria-busy]="isBusy()">Wygeneruj</button>
      </form>
    </app-modal>
  `,
  styleUrl: './login-dialog.css',
})
export class QrLoginGeneratorComponent {
  private readonly couponService = inject(CouponService);
  private readonly snackbar = inject(SnackbarService);
  private readonly modal = viewChild.required(ModalComponent);
  protected readonly hasPinError = signal(false);
  /**
   * Disables the button while the code is being made, which takes noticeable time because the key
   * derivation is slow on purpose.
   */
  protected readonly isBusy = signal(false);

  protected async generateLoginQr(login: string, password: string, pin: string): Promise<void> {
    // Set on each submission, so the message also disappears once a valid PIN is entered.
    this.hasPinError.set(!isPin(pin));
    // The busy check keeps a second submission from printing another code while the first is still
    // in progress.
    if (this.hasPinError() || this.isBusy()) return;
    this.isBusy.set(true);
    try {
      // The PIN isn't part of the encrypted data. It only serves to derive the key, so the cashier
      // has to remember it.
      const qrCodeValue = await createLoginQrValue({ login, password }, pin);
      this.couponService.addCouponDataToQueue({ type: 'merchant', qrCodeValue });
      void this.modal().close();
    } catch (error) {
      console.error(error);
      this.snackbar.show({ content: 'Nie udało się przygotować wydruku' });
    }
    // Reached after success and failure alike, because the catch block doesn't rethrow. Otherwise
    // the button would stay disabled after an error.
    this.isBusy.set(false);
  }
}
