import { Component, inject, signal, viewChild } from '@angular/core';
import { TEMPORARY_PROBLEM, loginFailure } from '../../account/login/login-failure';
import { LoginService } from '../../session/login.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { getDecodedMerchantData } from './login-code';
import { isPin } from './pin';

const WRONG_LENGTH = 'PIN musi zawierać dokładnie 4 cyfry';
const WRONG_PIN = 'Nieprawidłowy PIN lub źle wygenerowany kod QR. Spróbuj ponownie';

/** Logs in the cashier whose printed code has just been scanned. */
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
    // The PIN is cleared even if the login fails: the dialog still holds the cashier's code, and the next person would
    // only have to press the button.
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
      // The module that decodes the login couldn't be loaded.
      this.error.set(TEMPORARY_PROBLEM);
    }
    this.isBusy.set(false);
  }
}
