/*
 * Leads through up to three modals that share one component: the form for mail or telephone, the
 * form for an SMS code, and the success notice. The first opens once the server has told whether
 * SMS verification is on; its answer then decides which of the other two follows. Both forms go
 * through send, which allows one request at a time and puts errors on the modal that asked.
 */
import { Component, DestroyRef, afterNextRender, computed, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { type Observable, finalize } from 'rxjs';
import { AuthorizationService } from '../../../session/authorization.service';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { ANSWER_FAILED, serverMessage } from '../../../ui/forms/server-messages';

export const RemindPasswordStatus = {
  SUCCESS: 'success',
  SMS_PASSWORD_RECOVERY: 'sms_password_recovery_step_2',
} as const;

/**
 * nonNullable keeps the value a string, also after a reset, so the checks for empty text need no
 * null case.
 */
const text = (...validators: (typeof Validators.required)[]) => new FormControl('', { nonNullable: true, validators });

/** Helps who has forgotten the password: by instructions in a mail, or by a code that logs in and leads to a new one. */
@Component({
  selector: 'remind-password',
  imports: [ModalComponent, ReactiveFormsModule],
  templateUrl: './remind-password.component.html',
  styleUrls: ['../compulsory-dialog.css', './remind-password.component.css'],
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
  protected readonly isSending = signal(false);
  private readonly remindPasswordFormSubmitted = signal(false);
  private readonly smsCodeFormSubmitted = signal(false);

  /**
   * Turns the form's changes into a signal, so that the computed checks below run again with each
   * change.
   */
  private readonly typed = toSignal(this.remindPasswordForm.valueChanges, {
    initialValue: { mail: '', telephone: '' },
  });
  private readonly code = toSignal(this.smsCodeForm.valueChanges, { initialValue: { code: '' } });
  /** A telephone number does as well. */
  protected readonly isMailMissing = computed(() => {
    const { mail, telephone } = this.typed();
    // With both fields empty this shows after a submit or once the mail field has been edited; a
    // telephone number alone clears it. dirty is a plain property, not a signal, so it is only
    // read again when a signal used here changes.
    return !mail && !telephone && (this.remindPasswordFormSubmitted() || this.remindPasswordForm.controls.mail.dirty);
  });
  protected readonly isCodeMissing = computed(() => !this.code().code && this.smsCodeFormSubmitted());

  constructor() {
    // The modals are required view children and cannot be read before the view exists, hence the
    // wait for the first render.
    afterNextRender(() =>
      this.authorizationService
        .isSmsVerificationEnabled()
        .pipe(takeUntilDestroyed(this.destroyRef))
        .subscribe((isEnabled) => {
          // Set before the modal opens, so the form appears with the right choice from the start.
          this.smsVerificationEnabled.set(isEnabled);
          this.modal().show();
        }),
    );
  }

  onSubmit(): void {
    this.remindPasswordFormSubmitted.set(true);
    const request = this.authorizationService.remindPassword<{ status?: string } | null>(
      this.remindPasswordForm.getRawValue(),
    );
    this.send(request, this.modal(), (answer) => {
      // Both conditions have to hold. A null answer, another status, or the SMS status with
      // verification off leads to the success notice.
      const isCodeSent = answer?.status === RemindPasswordStatus.SMS_PASSWORD_RECOVERY && this.smsVerificationEnabled();
      this.modal().hide();
      (isCodeSent ? this.codeModal() : this.successModal()).show();
    });
  }

  /** A right code logs the session in; the user info then asks for the new password. */
  onSubmitCode(): void {
    this.smsCodeFormSubmitted.set(true);
    this.send(this.authorizationService.remindPassword(this.smsCodeForm.getRawValue()), this.codeModal(), () => {
      void this.codeModal().close();
      this.authorizationService.refreshSession();
    });
  }

  private send<Answer>(request: Observable<Answer>, modal: ModalComponent, next: (answer: Answer) => void): void {
    // isSending is shared by both forms, so neither can send while the other waits.
    if (this.isSending()) return;
    this.isSending.set(true);
    modal.clearMessages();
    // finalize lowers the flag after completion, after an error and when the component is
    // destroyed, so no outcome leaves the forms blocked.
    request
      .pipe(
        finalize(() => this.isSending.set(false)),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe({
        next,
        error: (error: unknown) => {
          // With a message from the server the refusal is certain, and showing it is enough.
          // Without one the outcome is unknown, so the general text appears and the session is
          // asked as well.
          const refusal = serverMessage(error);
          modal.errorMessage.set(refusal ?? ANSWER_FAILED);
          // The code may have logged in although its answer was lost.
          if (!refusal) this.authorizationService.refreshSession();
        },
      });
  }
}
