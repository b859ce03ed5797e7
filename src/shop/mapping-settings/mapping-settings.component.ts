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
import { commands, unknownWords } from '../../session/commands';
import { DeviceKeyService } from '../../session/device-key.service';
import { FakeTerminalApiService } from '../terminal-host/fake-terminal-api.service';
import { getErrorMessage } from './error-message';
import { TerminalAuthStatusComponent } from './terminal-auth-status.component';
import { TerminalLoginStatusComponent } from './terminal-login-status.component';

/** Milliseconds that the form waits for the result of the device's login: not every device logs in by itself. */
const TIMEOUT = 1000;
const UNKNOWN = unknownWords('Urządzenie może być już zmapowane. Spróbuj ponownie, aby to sprawdzić.');

/** Registers a device with the operator: its name, and the public key that its signatures are checked with. */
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
  /** The name and the key that a terminal's imitated host is to sign with. */
  protected readonly merchantLoginFormGroup = new FormGroup({
    terminalName: new FormControl<string | null>(null),
    privateKey: new FormControl<string | null>(null),
  });
  /**
   * Whether the page knows the result of the device's login, or has waited long enough for it. The form is shown only
   * then, so that the message above doesn't push it down.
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
    // Only a terminal's host has a public key for this form: a phone registers its own key by itself.
    const publicKey = (await terminalHost.TerminalGetMoneyDepositPublicKey?.()) ?? null;
    this.terminalMapperFormGroup.patchValue({ publicKey });
  }

  protected async onSubmitTerminalMapper(): Promise<void> {
    const { terminalName, publicKey } = this.terminalMapperFormGroup.getRawValue();
    const result = await this.commands.send(this.session.mapNewTerminal(terminalName, publicKey), {
      unknown: UNKNOWN,
      // Runs even when the page has been left: the device has to learn that it is mapped, and the receipt has to be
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
