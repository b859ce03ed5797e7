import { Component, DestroyRef, computed, inject, input, output, signal, viewChild } from '@angular/core';
import { type FormGroup, ReactiveFormsModule } from '@angular/forms';
import type { CamelCased, SmsCheckAnswer } from '../../records/registration.model';
import type { UserApiError } from '../../records/session.model';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { AuthorizationService } from '../../session/authorization.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { FormAlertComponent } from '../../ui/forms/form-alert.component';
import { controlSignal, pauseForm } from '../../ui/forms/form-field';
import { type FormField, FormFieldsComponent, formOf } from '../../ui/forms/form-fields.component';
import { allServerMessages, showServerMessages } from '../../ui/forms/server-messages';
import { OwnRegistration } from './own-registration.service';
import { textField } from './registration.fields';
import { shopDevice } from './shop-device';
import { lastDigits } from './waiting-registration.component';

const REQUIRED = 'To pole jest wymagane.';
const ENTER_CODE = 'Wprowadź swój kod';
/** Milliseconds until the player can request another SMS code. */
const RESEND_AFTER = 30_000;
/**
 * After this many milliseconds without a tap or key press, the player has probably left, and somebody else may see the
 * screen.
 */
const LEFT_AFTER = 5 * 60_000;
const LEFT_IN_SHOPS_AFTER = 2 * 60_000;

interface Sending {
  phone?: string;
  form?: FormGroup;
  /** Whether the dialog sends the code automatically, not at the player's request. */
  isByItself?: boolean;
}
type Name = NonNullable<CamelCased<SmsCheckAnswer>['user']>;

/** Confirms a new player's telephone number with an SMS code. */
@Component({
  selector: 'registration-sms-verification',
  imports: [ReactiveFormsModule, ModalComponent, FormFieldsComponent, FormAlertComponent],
  templateUrl: './registration-sms-verification.component.html',
  styleUrl: './registration-dialog.css',
  // Any of these events shows that the player is still there. The on-screen keyboard of a terminal triggers only
  // `input`, because it is outside this dialog.
  host: {
    '(pointerdown)': 'restartAbsenceTimer()',
    '(keydown)': 'restartAbsenceTimer()',
    '(input)': 'restartAbsenceTimer()',
  },
})
export class RegistrationSmsVerificationComponent {
  private readonly registration = inject(OwnRegistration);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly navigationService = inject(NavigationService);
  private readonly tapShield = inject(TapShieldService);
  private readonly destroyRef = inject(DestroyRef);

  /** Whether the player changes his number in the registration form. Otherwise, a small dialog opens for that. */
  readonly changePhoneNumberViaRegistrationForm = input(false);
  /** Emits the player's name when his telephone number is confirmed. */
  readonly verificationCompleted = output<string>();
  /** Emits when the telephone number couldn't be confirmed, with the server's message if there is one. */
  readonly verificationError = output<string>();
  readonly changePhoneNumber = output<void>();

  protected readonly codeFields: FormField[] = [
    { name: 'code', label: ENTER_CODE, autocomplete: 'one-time-code', inputMode: 'numeric' },
  ];
  protected readonly phoneFields: FormField[] = [textField('telephone', 'Telefon', { prefix: '+48 ' })];
  protected readonly smsVerificationForm = formOf(this.codeFields);
  protected readonly phoneNumberChangeForm = formOf(this.phoneFields);
  /**
   * Whether somebody else may have started this registration. The dialog then shows only the last digits of the
   * telephone number, and the number can't be changed.
   */
  protected readonly isFound = signal(false);
  protected readonly shownPhone = computed(() => {
    const phone = this.registration.telephone();
    return this.isFound() ? `…${lastDigits(phone)}` : phone;
  });
  /** Whether the service refuses to send codes to the player's number. */
  protected readonly isNumberRefused = signal(false);
  protected readonly resendCodeEnabled = signal(false);
  protected readonly isChecking = signal(false);
  protected readonly isSendingCode = signal(false);
  protected readonly isCodeIncomplete = isIncomplete(this.smsVerificationForm);
  protected readonly isPhoneIncomplete = isIncomplete(this.phoneNumberChangeForm);

  private readonly smsVerificationModal = viewChild.required<ModalComponent>('code');
  private readonly phoneNumberChangeModal = viewChild.required<ModalComponent>('phone');
  private readonly resendCodeSuccessModal = viewChild.required<ModalComponent>('notice');
  private readonly isShopDevice = shopDevice();
  private name?: Partial<Name>;
  private resendTimer?: ReturnType<typeof setTimeout>;
  private absence?: ReturnType<typeof setTimeout>;

  constructor() {
    this.destroyRef.onDestroy(() => this.stopWaiting());
  }

  async openModal(isFound = false): Promise<void> {
    this.isFound.set(isFound);
    const result = await this.registration.readCodeStep();
    if (result?.state !== 'done') return result && this.handleSmsVerificationError(result.message);
    this.name = result.answer.user;
    this.smsVerificationModal().show();
    await this.sendCode({ isByItself: true });
  }

  hideModal(): void {
    this.smsVerificationForm.reset();
    this.smsVerificationModal().hide();
    this.stopWaiting();
    this.resendCodeEnabled.set(false);
  }

  protected async onSmsVerificationFormSubmit(): Promise<void> {
    if (this.isChecking()) return;
    const code = String(this.smsVerificationForm.value['code'] ?? '').trim();
    const open = pauseForm(this.smsVerificationForm);
    const isCashiers = this.authorizationService.isLoggedInAsMerchant();
    this.isChecking.set(true);
    const result = await this.registration.checkCode(code, this.smsVerificationModal().whileShown);
    this.isChecking.set(false);
    open();
    if (!result) return;
    if (result.state === 'done' && result.answer.success) {
      if (isCashiers) this.offerLoginAfterwards();
      const named = result.answer.user;
      return this.complete(named ? { firstName: named.first_name, lastName: named.last_name } : this.name);
    }
    this.smsVerificationForm.markAllAsDirty();
    // Clears the code on shop devices. Otherwise, the next customer could get into this player's account just by
    // pressing the button.
    if (this.isShopDevice()) this.smsVerificationForm.reset();
    if (result.state === 'done') return this.verificationError.emit('');
    this.offerAnotherCode();
    const refusal = result.state === 'refused' ? result.refusal : undefined;
    const { rest } = showServerMessages(this.smsVerificationForm, refusal, { choose: beforeLink });
    const isShown = this.smsVerificationForm.controls['code']!.hasError('serverSide');
    if (!isShown) this.verificationError.emit(code ? (rest ?? result.message) : ENTER_CODE);
  }

  protected async onResendCode(): Promise<void> {
    if (this.isSendingCode()) return;
    const isSent = await this.sendCode();
    if (isSent === false) this.verificationError.emit('');
    if (!isSent) return;
    this.smsVerificationForm.reset();
    this.resendCodeSuccessModal().show();
  }

  protected onChangePhoneNumber(): void {
    if (this.changePhoneNumberViaRegistrationForm()) return this.changePhoneNumber.emit();
    this.smsVerificationModal().hide();
    this.phoneNumberChangeModal().show();
  }

  protected async onPhoneChangeFormSubmit(): Promise<void> {
    if (this.isSendingCode()) return;
    const form = this.phoneNumberChangeForm;
    const phone = String(form.value['telephone'] ?? '').trim();
    form.markAllAsDirty();
    if (!phone) return void showServerMessages(form, { errors: { telephone: [REQUIRED] } });
    const isSent = await this.sendCode({ phone, form });
    if (isSent === false) this.verificationError.emit('');
    if (!isSent) return;
    this.smsVerificationForm.reset();
    this.onBackToSmsVerification();
    this.resendCodeSuccessModal().show();
  }

  protected onBackToSmsVerification(): void {
    this.phoneNumberChangeForm.reset();
    this.phoneNumberChangeModal().hide();
    this.smsVerificationModal().show();
  }

  protected restartAbsenceTimer(): void {
    clearTimeout(this.absence);
    this.absence = setTimeout(() => this.hidePhone(), this.isShopDevice() ? LEFT_IN_SHOPS_AFTER : LEFT_AFTER);
  }

  /**
   * Sends a code and returns whether it was sent. If `form` is given, it shows any error about the telephone number.
   */
  private async sendCode({ phone, form, isByItself }: Sending = {}): Promise<boolean | undefined> {
    this.stopWaiting();
    this.restartAbsenceTimer();
    const open = form && pauseForm(form);
    this.isSendingCode.set(true);
    const result = await this.registration.sendCode(phone);
    this.isSendingCode.set(false);
    open?.();
    if (this.destroyRef.destroyed) return undefined;
    // Each code restarts the time until the player can request another one, because the service also counts from the
    // last code.
    this.resendTimer = setTimeout(() => this.offerAnotherCode(), RESEND_AFTER);
    if (!result) return undefined;
    const refusal = result.state === 'refused' ? result.refusal : undefined;
    const isNumberRefused = !!(refusal as UserApiError | undefined)?.errors?.['telephone'];
    if (!form || result.state === 'done') this.isNumberRefused.set(isNumberRefused);
    if (result.state === 'done') return result.answer;
    // When the dialog is reopened, an earlier code may still be on its way. The service then refuses to send another
    // one, which the player needn't know.
    if (isByItself && result.state === 'refused' && result.status && !isNumberRefused) return undefined;
    if (form) showServerMessages(form, refusal);
    if (!form?.controls['telephone']!.hasError('serverSide'))
      this.handleSmsVerificationError(allServerMessages(refusal) ?? result.message);
    return undefined;
  }

  private handleSmsVerificationError(message: string): void {
    this.offerAnotherCode();
    this.verificationError.emit(message);
  }

  private stopWaiting(): void {
    clearTimeout(this.resendTimer);
    clearTimeout(this.absence);
  }

  /**
   * Hides the telephone number and the button for changing it when the player seems to have left. Otherwise, the next
   * person could have the code sent to his own phone.
   */
  private hidePhone(): void {
    if (this.phoneNumberChangeModal().visible()) this.onBackToSmsVerification();
    this.isFound.set(true);
  }

  private offerAnotherCode(): void {
    if (this.resendCodeEnabled()) return;
    // The button for a new code appears where the player may be about to tap another button.
    this.tapShield.guard();
    this.resendCodeEnabled.set(true);
  }

  /**
   * Opening an account for a customer logs the cashier out. So when this dialog closes, the login dialog opens for the
   * cashier.
   */
  private offerLoginAfterwards(): void {
    this.destroyRef.onDestroy(
      () => void this.navigationService.navigateToLogin({ queryParams: { autoLoggedOut: true } }),
    );
  }

  private complete(user?: Partial<Name>): void {
    this.smsVerificationModal().hide();
    this.verificationCompleted.emit(fullName(user));
  }
}

export const fullName = ({ firstName, lastName }: Partial<Name> = {}): string =>
  [firstName, lastName].filter(Boolean).join(' ');

/** Whether the player has submitted the form with missing values. */
function isIncomplete(form: FormGroup) {
  return controlSignal(signal(form), () => form.invalid && form.dirty);
}

/** Removes the link to a help page from the end of the server's message. */
const beforeLink = ([text]: string[]): string | undefined => text?.split('<a')[0]?.trim();
