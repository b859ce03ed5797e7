import { Component, inject, signal, viewChild } from '@angular/core';
import { TEMPORARY_PROBLEM, loginFailure } from '../../account/login/login-failure';
import { LoginService } from '../../session/login.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { getDecodedMerchantData } from './login-code';
import { isPin } from './pin';

const WRONG_LENGTH = 'PIN musi zawierać dokładnie 4 cyfry';
const WRONG_PIN = 'Nieprawidłowy PIN lub źle wygenerowany kod QR. Spróbuj ponownie';

/** Asks for the PIN, and logs in the cashier whose printed code was scanned. */
@Component({
  selector: 'qrcode-login-modal',
  imports: [ModalComponent],
  template: `
    <app-modal>
      <span class="modal-header">Wprowadź pin</span>
      <form class="modal-context" (submit)="$event.preventDefault(); logInMerchant(pin)">
        @if (error(); as text) {
          <p class="qv-banner is-error" role="alert">{{ text }}</p>
        }
        <input
          #pin
          class="qv-input"
          type="password"
          inputmode="numeric"
          autocomplete="off"
          placeholder="Provide pin"
          aria-label="PIN"
        />
        <button class="qv-btn qv-btn-main" [disabled]="isBusy()" [attr.aria-busy]="isBusy()">Zaloguj się</button>
      </form>
    </app-modal>
  `,
  styleUrl: './login-dialog.css',
})
export class QrcodeLoginModalComponent {
  private readonly loginService = inject(LoginService);
  private readonly value = inject(NavigationService).getNavigationData<string>() ?? '';
  private readonly modal = viewChild.required(ModalComponent);
  protected readonly error = signal('');
  protected readonly isBusy = signal(false);

  protected async logInMerchant(field: HTMLInputElement): Promise<void> {
    if (this.isBusy()) return;
    const pin = field.value;
    // Clears the PIN at once. Otherwise, if the login fails and the cashier leaves, somebody else could log in by
    // pressing the button.
    field.value = '';
    this.error.set(isPin(pin) ? '' : WRONG_LENGTH);
    if (this.error()) return;
    this.isBusy.set(true);
    try {
      const data = await getDecodedMerchantData(this.value, pin);
      const result = data && (await this.loginService.logIn(data.login, data.password, this.modal().whileShown));
      if (result?.state === 'done') void this.modal().close();
      else this.error.set(result ? loginFailure(result) : WRONG_PIN);
    } catch {
      // The decryption library couldn't be loaded.
      this.error.set(TEMPORARY_PROBLEM);
    }
    this.isBusy.set(false);
  }
}
