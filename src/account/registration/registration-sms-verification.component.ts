import { Component, DestroyRef, computed, inject, input, output, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { type FormGroup, ReactiveFormsModule } from '@angular/forms';
import { type Observable, catchError, defaultIfEmpty, finalize, map, of } from 'rxjs';
import type { CamelCased, RegistrationOptions, SmsCheckAnswer } from '../../records/registration.model';
import { outcomeNow } from '../../core/requests/command';
import { AuthorizationService } from '../../session/authorization.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { FormAlertComponent } from '../../ui/forms/form-alert.component';
import { follow, pauseForm } from '../../ui/forms/form-field';
import { type FormField, FormFieldsComponent, formOf } from '../../ui/forms/form-fields.component';
import { serverMessage, showServerMessages } from '../../ui/forms/server-messages';
import { RegistrationService } from './registration.service';

const REQUIRED = 'To pole jest wymagane.';
const ENTER_CODE = 'Wprowadź swój kod';

/** Confirms a new player's telephone by the code that is sent to it. */
@Component({
  selector: 'registration-sms-verification',
  imports: [ReactiveFormsModule, ModalComponent, FormFieldsComponent, FormAlertComponent],
  templateUrl: './registration-sms-verification.component.html',
  styleUrl: './registration-dialog.css',
})
export class RegistrationSmsVerificationComponent {
  private readonly registrationService = inject(RegistrationService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly destroyRef = inject(DestroyRef);

  /** The host has a form of its own for another number. */
  readonly changePhoneNumberViaRegistrationForm = input(false);
  /** The player's name. */
  readonly verificationCompleted = output<string>();
  /** The server's words, if it had any. */
  readonly verificationError = output<string>();
  readonly changePhoneNumber = output<void>();

  protected readonly codeFields: FormField[] = [
    { name: 'code', label: ENTER_CODE, autocomplete: 'one-time-code', inputMode: 'numeric' },
  ];
  protected readonly phoneFields: FormField[] = [
    { name: 'telephone', label: 'Telefon', type: 'tel', autocomplete: 'tel', prefix: '+48 ' },
  ];
  protected readonly smsVerificationForm = formOf(this.codeFields);
  protected readonly phoneNumberChangeForm = formOf(this.phoneFields);
  protected readonly registrationOptions = signal<Partial<RegistrationOptions>>({});
  protected readonly resendCodeEnabled = signal(false);
  protected readonly isChecking = signal(false);
  protected readonly isSendingCode = signal(false);
  protected readonly isCodeIncomplete = isIncomplete(this.smsVerificationForm);
  protected readonly isPhoneIncomplete = isIncomplete(this.phoneNumberChangeForm);

  private readonly smsVerificationModal = viewChild.required<ModalComponent>('code');
  private readonly phoneNumberChangeModal = viewChild.required<ModalComponent>('phone');
  private readonly resendCodeSuccessModal = viewChild.required<ModalComponent>('notice');
  readonly isVisible = computed(() => this.smsVerificationModal().visible() || this.phoneNumberChangeModal().visible());

  private mayBeLoggedIn = false;

  constructor() {
    // However the dialog is left, the code may have logged the player in.
    this.destroyRef.onDestroy(() => this.mayBeLoggedIn && this.authorizationService.refreshSession());
  }

  openModal(): void {
    this.registrationService
      .fetchRegistrationSmsVerificationFormOptions()
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({
        next: (options) => {
          this.registrationOptions.set(options);
          this.smsVerificationModal().show();
          const phone = options.user?.telephone;
          if (phone) this.sendCode(phone).subscribe({ error: (error) => this.handleSmsVerificationError(error) });
        },
        error: (error) => this.handleSmsVerificationError(error),
      });
  }

  hideModal(): void {
    this.smsVerificationForm.reset();
    this.smsVerificationModal().hide();
    this.resendCodeEnabled.set(false);
  }

  protected onSmsVerificationFormSubmit(): void {
    const phone = this.registrationOptions().user?.telephone;
    if (!phone || this.isChecking()) return;
    const code = String(this.smsVerificationForm.value['code'] ?? '').trim();
    const open = pauseForm(this.smsVerificationForm);
    this.isChecking.set(true);
    this.registrationService
      // The service expects the number encoded once more than the form does.
      .smsVerification({ code, telephone: encodeURIComponent(phone) })
      .pipe(outcomeNow({ isDone: isCheckAnswer }))
      .subscribe((result) => {
        // Who has closed the dialog meanwhile may be logged in all the same.
        if (this.destroyRef.destroyed) return this.authorizationService.refreshSession();
        if (result.state === 'unknown') return this.askWhetherConfirmed(open);
        this.isChecking.set(false);
        if (result.state === 'done' && result.answer.success) return this.complete(result.answer.user);
        open();
        this.smsVerificationForm.markAllAsDirty();
        if (result.state === 'done') return this.verificationError.emit('');
        this.resendCodeEnabled.set(true);
        const { whole, others } = showServerMessages(this.smsVerificationForm, result.refusal, { choose: beforeLink });
        const isShown = this.smsVerificationForm.controls['code']!.hasError('serverSide');
        if (!isShown) this.verificationError.emit(code ? (whole ?? Object.values(others)[0] ?? '') : ENTER_CODE);
      });
  }

  protected onResendCode(): void {
    const phone = this.registrationOptions().user?.telephone;
    if (!phone) return;
    this.sendCode(phone).subscribe({
      next: (isSent) => {
        if (!isSent) return this.verificationError.emit('');
        this.smsVerificationForm.reset();
        this.resendCodeSuccessModal().show();
      },
      error: (error) => this.handleSmsVerificationError(error),
    });
  }

  protected onChangePhoneNumber(): void {
    if (this.changePhoneNumberViaRegistrationForm()) return this.changePhoneNumber.emit();
    this.smsVerificationModal().hide();
    this.phoneNumberChangeModal().show();
  }

  protected onPhoneChangeFormSubmit(): void {
    if (this.isSendingCode()) return;
    const form = this.phoneNumberChangeForm;
    const phone = String(form.value['telephone'] ?? '').trim();
    form.markAllAsDirty();
    if (!phone) return void showServerMessages(form, { errors: { telephone: [REQUIRED] } });
    const open = pauseForm(form);
    this.sendCode(phone).subscribe({
      next: (isSent) => {
        open();
        if (!isSent) return this.verificationError.emit('');
        this.registrationOptions.update((options) => ({
          ...options,
          user: { ...options.user, telephone: phone.replace(/[+\s]/g, '') },
        }));
        this.smsVerificationForm.reset();
        this.onBackToSmsVerification();
        this.resendCodeSuccessModal().show();
      },
      error: (error) => {
        open();
        showServerMessages(form, error);
        if (!form.controls['telephone']!.hasError('serverSide'))
          this.verificationError.emit(serverMessage(error) ?? '');
      },
    });
  }

  protected onBackToSmsVerification(): void {
    this.phoneNumberChangeForm.reset();
    this.phoneNumberChangeModal().hide();
    this.smsVerificationModal().show();
  }

  private sendCode(phone: string): Observable<boolean> {
    this.isSendingCode.set(true);
    return this.registrationService.smsVerificationSendCode(phone).pipe(
      finalize(() => this.isSendingCode.set(false)),
      takeUntilDestroyed(this.destroyRef),
    );
  }

  private handleSmsVerificationError(error: unknown): void {
    this.resendCodeEnabled.set(true);
    this.verificationError.emit(serverMessage(error) ?? '');
  }

  /** A right code logs the player in, so the session knows what the lost answer said. */
  private askWhetherConfirmed(open: () => void): void {
    this.mayBeLoggedIn = true;
    this.authorizationService
      .getInfo()
      .pipe(
        map(() => this.authorizationService.isLoggedInAsPlayer()),
        catchError(() => of(false)),
        defaultIfEmpty(false),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe((isConfirmed) => {
        this.isChecking.set(false);
        if (isConfirmed) return this.complete(this.registrationOptions().user);
        open();
        this.resendCodeEnabled.set(true);
        this.verificationError.emit('');
      });
  }

  private complete(user: Partial<CamelCased<SmsCheckAnswer>['user']>): void {
    this.mayBeLoggedIn = true;
    this.smsVerificationModal().hide();
    this.verificationCompleted.emit([user?.firstName, user?.lastName].filter(Boolean).join(' '));
  }
}

/** Whether a form that has been sent lacks something. */
function isIncomplete(form: FormGroup) {
  return follow(signal(form), () => form.invalid && form.dirty);
}

/** The server ends its words with a link to its own help page. */
const beforeLink = ([text]: string[]): string | undefined => text?.split('<a')[0]?.trim();

const isCheckAnswer = (body: unknown): body is CamelCased<SmsCheckAnswer> =>
  typeof body === 'object' && body !== null && 'success' in body;
