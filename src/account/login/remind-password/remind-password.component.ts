import { Component, DestroyRef, afterNextRender, computed, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { AuthorizationService } from '../../../session/authorization.service';
import { commands } from '../../../session/commands';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { ANSWER_FAILED } from '../../../ui/forms/server-messages';

const RemindPasswordStatus = {
  SUCCESS: 'success',
  SMS_PASSWORD_RECOVERY: 'sms_password_recovery_step_2',
} as const;

const text = (...validators: (typeof Validators.required)[]) => new FormControl('', { nonNullable: true, validators });

/** Helps who has forgotten the password: by instructions in a mail, or by a code that logs in and leads to a new one. */
@Component({
  selector: 'remind-password',
  imports: [ModalComponent, ReactiveFormsModule],
  templateUrl: './remind-password.component.html',
  styleUrls: ['../../dialogs/account-dialog.css', './remind-password.component.css'],
})
export class RemindPasswordComponent {
  protected readonly navigationService = inject(NavigationService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly destroyRef = inject(DestroyRef);
  private readonly modal = viewChild.required<ModalComponent>('modal');
  private readonly codeModal = viewChild.required<ModalComponent>('codeModal');
  private readonly successModal = viewChild.required<ModalComponent>('successModal');

  protected readonly remindPasswordForm = new FormGroup({ mail: text(Validators.required), telephone: text() });
  protected readonly smsCodeForm = new FormGroup({ code: text(Validators.required) });
  protected readonly smsVerificationEnabled = signal(false);
  private readonly commands = commands();
  protected readonly isSending = this.commands.isSending;
  private readonly remindPasswordFormSubmitted = signal(false);
  private readonly smsCodeFormSubmitted = signal(false);

  private readonly typed = toSignal(this.remindPasswordForm.valueChanges, {
    initialValue: { mail: '', telephone: '' },
  });
  private readonly code = toSignal(this.smsCodeForm.valueChanges, { initialValue: { code: '' } });
  /** A telephone number does as well. */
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
    const result = await this.send(this.remindPasswordForm.getRawValue(), this.modal());
    if (result?.state !== 'done') return;
    const isCodeSent = result.answer?.status === RemindPasswordStatus.SMS_PASSWORD_RECOVERY;
    this.modal().hide();
    (isCodeSent && this.smsVerificationEnabled() ? this.codeModal() : this.successModal()).show();
  }

  /** A right code logs the session in; the user info then asks for the new password. */
  async onSubmitCode(): Promise<void> {
    this.smsCodeFormSubmitted.set(true);
    const result = await this.send(this.smsCodeForm.getRawValue(), this.codeModal());
    if (result?.state === 'done') void this.codeModal().close();
  }

  private async send(record: object, modal: ModalComponent) {
    modal.clearMessages();
    const result = await this.commands.send(this.authorizationService.remindPassword(record), {
      unknown: ANSWER_FAILED,
      // A code may have logged in: nobody may walk away from an open account that the screen doesn't show.
      always: () => this.authorizationService.refreshSession(),
    });
    if (result && result.state !== 'done') modal.errorMessage.set(result.message);
    return result;
  }
}
