import { Component, DestroyRef, afterNextRender, computed, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { config } from '../../../environments/config';
import { AppType } from '../../../records/app.enums';
import { AuthorizationService } from '../../../session/authorization.service';
import { commands, unknownOutcomeMessage } from '../../../session/commands';
import { LoginService } from '../../../session/login.service';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { serverMessage } from '../../../ui/forms/server-messages';

const RemindPasswordStatus = {
  SUCCESS: 'success',
  SMS_PASSWORD_RECOVERY: 'sms_password_recovery_step_2',
} as const;

const MAY_BE_SENT = unknownOutcomeMessage('Jeśli wiadomość nie dotrze za chwilę, poproś o nową.');
const NEW_CODE_SENT = 'Wysłaliśmy nowy kod.';
/**
 * Shown when the login by SMS code fails and the server gives no reason. The code may be used up by then, so the text
 * also suggests a new one.
 */
const NOT_LOGGED_IN = 'Nie udało się zalogować. Spróbuj ponownie lub poproś o nowy kod.';

const text = (...validators: (typeof Validators.required)[]) => new FormControl('', { nonNullable: true, validators });

/**
 * Helps a player who has forgotten his password. He gets instructions by e-mail, or an SMS code that logs him in and
 * makes him choose a new password.
 */
@Component({
  selector: 'remind-password',
  imports: [ModalComponent, ReactiveFormsModule],
  templateUrl: './remind-password.component.html',
  styleUrls: ['../../dialogs/account-dialog.css', './remind-password.component.css'],
})
export class RemindPasswordComponent {
  protected readonly navigationService = inject(NavigationService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly loginService = inject(LoginService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly modal = viewChild.required<ModalComponent>('modal');
  private readonly codeModal = viewChild.required<ModalComponent>('codeModal');
  private readonly successModal = viewChild.required<ModalComponent>('successModal');

  protected readonly remindPasswordForm = new FormGroup({ mail: text(Validators.required), telephone: text() });
  protected readonly smsCodeForm = new FormGroup({ code: text(Validators.required) });
  protected readonly smsVerificationEnabled = signal(false);
  private readonly commands = commands();
  protected readonly isSending = this.commands.isSending;
  protected readonly isChecking = signal(false);
  private readonly remindPasswordFormSubmitted = signal(false);
  private readonly smsCodeFormSubmitted = signal(false);

  private readonly typed = toSignal(this.remindPasswordForm.valueChanges, {
    initialValue: { mail: '', telephone: '' },
  });
  private readonly code = toSignal(this.smsCodeForm.valueChanges, { initialValue: { code: '' } });
  /** Whether to mark the e-mail address as missing. It may stay empty if the player has typed a telephone number. */
  protected readonly isMailMissing = computed(() => {
    const { mail, telephone } = this.typed();
    return !mail && !telephone && (this.remindPasswordFormSubmitted() || this.remindPasswordForm.controls.mail.dirty);
  });
  protected readonly isCodeMissing = computed(() => !this.code().code && this.smsCodeFormSubmitted());

  constructor() {
    afterNextRender(() =>
      this.authorizationService
        .isSmsVerificationEnabled()
        .pipe(takeUntilDestroyed(this.destroyRef))
        .subscribe((isEnabled) => {
          this.smsVerificationEnabled.set(isEnabled);
          this.modal().show();
        }),
    );
  }

  async onSubmit(): Promise<void> {
    this.remindPasswordFormSubmitted.set(true);
    const result = await this.ask(this.modal());
    if (!result || result.state === 'refused') return;
    const isByCode =
      result.state === 'done'
        ? result.answer?.status === RemindPasswordStatus.SMS_PASSWORD_RECOVERY
        : !!this.typed().telephone;
    if (isByCode && this.smsVerificationEnabled()) {
      this.openCode();
      if (result.state === 'unknown') this.codeModal().errorMessage.set(result.message);
    } else if (result.state === 'done') {
      this.modal().hide();
      this.successModal().show();
    }
  }

  protected openCode(): void {
    this.modal().hide();
    this.codeModal().show();
  }

  /** Logs the player in with the SMS code. The user info then makes the app ask for a new password. */
  async onSubmitCode(): Promise<void> {
    this.smsCodeFormSubmitted.set(true);
    if (this.isCodeMissing() || this.isChecking() || this.isSending()) return;
    const modal = this.codeModal();
    modal.clearMessages();
    this.isChecking.set(true);
    const result = await this.loginService.logInByReminderCode(this.smsCodeForm.getRawValue().code, modal.whileShown);
    this.isChecking.set(false);
    if (!result) return;
    if (result.state === 'done') return void modal.close();
    modal.errorMessage.set((result.state === 'refused' && serverMessage(result.refusal)) || NOT_LOGGED_IN);
    // The code may still be valid, for example after a lost connection. At a terminal, the next customer could log in
    // with it, so it is cleared.
    if (config.app === AppType.terminal) this.clearCode();
  }

  protected async askForNewCode(): Promise<void> {
    if (this.isChecking()) return;
    const result = await this.ask(this.codeModal());
    if (result?.state !== 'done') return;
    this.clearCode();
    this.codeModal().successMessage.set(NEW_CODE_SENT);
  }

  private clearCode(): void {
    this.smsCodeForm.reset();
    this.smsCodeFormSubmitted.set(false);
  }

  private async ask(modal: ModalComponent) {
    modal.clearMessages();
    const result = await this.commands.send(
      this.authorizationService.remindPassword(this.remindPasswordForm.getRawValue()),
      { unknown: MAY_BE_SENT },
    );
    if (result && result.state !== 'done') modal.errorMessage.set(result.message);
    return result;
  }
}
