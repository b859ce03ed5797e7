import { Component, DestroyRef, inject, viewChild } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { first, map, merge, timer } from 'rxjs';
import { FeedbackModalComponent } from '../../account/dialogs/feedback-modal.component';
import { CouponService } from '../../betting/receipts/receipt-queue.service';
import { DeviceTypeService } from '../../core/device/device-type.service';
import { MainSiteContainerService } from '../../core/page/main-site-container.service';
import { terminalHost } from '../../native/terminal-host';
import { Device } from '../../records/app.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { commands, unknownOutcomeMessage } from '../../session/commands';
import { DeviceKeyService } from '../../session/device-key.service';
import { FakeTerminalApiService } from '../terminal-host/fake-terminal-api.service';
import { getErrorMessage } from './error-message';
import { TerminalAuthStatusComponent } from './terminal-auth-status.component';
import { TerminalLoginStatusComponent } from './terminal-login-status.component';

/**
 * Milliseconds to wait for the result of the device's login. Some devices don't log in automatically, so there may be
 * no result.
 */
const TIMEOUT = 1000;
const UNKNOWN = unknownOutcomeMessage('Urządzenie może być już zmapowane. Spróbuj ponownie, aby to sprawdzić.');

/** The page that registers a device with the operator, by its name and its public key. */
@Component({
  selector: 'mapping-settings',
  imports: [FeedbackModalComponent, ReactiveFormsModule, TerminalAuthStatusComponent, TerminalLoginStatusComponent],
  templateUrl: './mapping-settings.component.html',
  styles: `
    form {
      display: grid;
      gap: var(--qv-4);
      max-width: 30rem;
      padding: var(--qv-4);
    }
  `,
})
export class MappingSettingsComponent {
  private readonly session = inject(AuthorizationService);
  private readonly couponService = inject(CouponService);
  private readonly deviceTypeService = inject(DeviceTypeService);
  private readonly deviceKeyService = inject(DeviceKeyService);
  private readonly imitation = inject(FakeTerminalApiService);
  private readonly feedback = viewChild.required(FeedbackModalComponent);

  protected readonly terminalMapperFormGroup = new FormGroup({
    terminalName: new FormControl<string | null>(null),
    publicKey: new FormControl<string | null>(null),
  });
  protected readonly merchantLoginFormGroup = new FormGroup({
    terminalName: new FormControl<string | null>(null),
    privateKey: new FormControl<string | null>(null),
  });
  /**
   * Whether the device has logged in, failed to log in or taken too long. The form appears only then, so that the
   * status message above it doesn't push it down.
   */
  protected readonly isLoginSettled = toSignal(
    merge(this.session.terminalAuthResponse$, this.session.terminalAuthErrorResponse$, timer(TIMEOUT)).pipe(
      first((state) => state !== undefined),
      map(() => true),
    ),
    { initialValue: false },
  );
  private readonly commands = commands();
  protected readonly isBusy = this.commands.isSending;

  constructor() {
    const { hideColumns } = inject(MainSiteContainerService);
    hideColumns.next(true);
    inject(DestroyRef).onDestroy(() => hideColumns.next(false));
    void this.setForms();
  }

  async setForms(): Promise<void> {
    const isPhoneApp = this.deviceTypeService.device === Device.mobileApp;
    const terminalName = isPhoneApp
      ? this.deviceTypeService.mobileDeviceId
      : (terminalHost.TerminalSerialNumber?.() ?? this.imitation.getTerminalName());
    this.terminalMapperFormGroup.patchValue({ terminalName });
    this.merchantLoginFormGroup.patchValue({ terminalName });
    // Only a terminal's host provides a public key for this form. Phones register their own key automatically.
    const publicKey = (await terminalHost.TerminalGetMoneyDepositPublicKey?.()) ?? null;
    this.terminalMapperFormGroup.patchValue({ publicKey });
  }

  protected async onSubmitTerminalMapper(): Promise<void> {
    const { terminalName, publicKey } = this.terminalMapperFormGroup.getRawValue();
    const result = await this.commands.send(this.session.mapNewTerminal(terminalName, publicKey), {
      unknown: UNKNOWN,
      // This runs even if the user has left the page, because the device's new state must be stored and the receipt
      // printed.
      onSuccess: (terminalMapResponse) => {
        if (!terminalMapResponse) return;
        this.deviceKeyService.confirmMapping();
        this.session.refreshSession(true);
        this.couponService.addCouponDataToQueue({ type: 'terminalMapperConfirmation', terminalMapResponse });
      },
    });
    if (!result) return;
    if (result.state !== 'done') {
      const detail = result.state === 'refused' && result.refusal.detail;
      return this.show(false, detail ? getErrorMessage(detail) : result.message);
    }
    if (!result.answer) return this.show(false, 'Tego urządzenia nie można mapować');
    this.merchantLoginFormGroup.patchValue({ terminalName });
    this.show(true, 'terminal mapowany');
  }

  async onSubmitKeysGenerator(): Promise<void> {
    const { publicKey, privateKey } = await this.imitation.generateRSAKeyPair();
    this.terminalMapperFormGroup.patchValue({ publicKey });
    this.merchantLoginFormGroup.patchValue({ privateKey });
  }

  onSubmitTerminalAuth(): void {
    const { terminalName, privateKey } = this.merchantLoginFormGroup.getRawValue();
    this.imitation.keepTerminalDataInLocalStorage(terminalName ?? '', privateKey ?? '');
    this.show(true, 'Zmiana autoryzacji sprzedawcy');
  }

  private show(isDone: boolean, message: string): void {
    this.feedback().show({ isError: !isDone, lines: [message] });
  }
}
