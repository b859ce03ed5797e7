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
/** Milliseconds after which the player may request another code, in case no SMS has come. */
const RESEND_AFTER = 30_000;
/**
 * Milliseconds without a tap or a key after which the player seems to have left, and somebody else may be here. In
 * shops it takes less: the next customer is waiting.
 */
const LEFT_AFTER = 5 * 60_000;
const LEFT_IN_SHOPS_AFTER = 2 * 60_000;

interface Sending {
  phone?: string;
  form?: FormGroup;
  /** The dialog sends this code by itself: the player hasn't asked for it. */
  isByItself?: boolean;
}
type Name = NonNullable<CamelCased<SmsCheckAnswer>['user']>;

/** Confirms a new player's telephone by the code that is sent to it. */
@Component({
  selector: 'registration-sms-verification',
  imports: [ReactiveFormsModule, ModalComponent, FormFieldsComponent, FormAlertComponent],
  templateUrl: './registration-sms-verification.component.html',
  styleUrl: './registration-dialog.css',
  // Each of these shows that the player is still here. `input` is for terminals: their on-screen keyboard is outside
  // this dialog and fires no key events.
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

  /** Whether the player corrects his number in the registration's own form, and not in a small dialog here. */
  readonly changePhoneNumberViaRegistrationForm = input(false);
  /** The telephone is confirmed. Emits the player's name. */
  readonly verificationCompleted = output<string>();
  /** The telephone couldn't be confirmed. Emits the server's message, if it sent one. */
  readonly verificationError = output<string>();
  readonly changePhoneNumber = output<void>();

  protected readonly codeFields: FormField[] = [
    { name: 'code', label: ENTER_CODE, autocomplete: 'one-time-code', inputMode: 'numeric' },
  ];
  protected readonly phoneFields: FormField[] = [textField('telephone', 'Telefon', { prefix: '+48 ' })];
  protected readonly smsVerificationForm = formOf(this.codeFields);
  protected readonly phoneNumberChangeForm = formOf(this.phoneFields);
  /**
   * Whether somebody else may have left this registration here: only the end of his number is shown, and nobody can
   * change it.
   */
  protected readonly isFound = signal(false);
  protected readonly shownPhone = computed(() => {
    const phone = this.registration.telephone();
    return this.isFound() ? `…${lastDigits(phone)}` : phone;
  });
  /** The service sends no code to the player's number. */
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
    // On a shop's device the code is cleared: the next customer would only have to press the button to get into this
    // player's account.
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
   * Sends a code and returns whether that worked. A failure is shown here: on the form that the number was typed into,
   * if there is one.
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
    // The wait for another code restarts now: the service, too, counts from the last code.
    this.resendTimer = setTimeout(() => this.offerAnotherCode(), RESEND_AFTER);
    if (!result) return undefined;
    const refusal = result.state === 'refused' ? result.refusal : undefined;
    const isNumberRefused = !!(refusal as UserApiError | undefined)?.errors?.['telephone'];
    if (!form || result.state === 'done') this.isNumberRefused.set(isNumberRefused);
    if (result.state === 'done') return result.answer;
    // A dialog that opens again requests a code while the last one may still be on its way. The service refuses that,
    // and the player needn't know.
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
   * Hides the number once the player seems to have left: the next person could have the code sent to himself, and get
   * into this player's account.
   */
  private hidePhone(): void {
    if (this.phoneNumberChangeModal().visible()) this.onBackToSmsVerification();
    this.isFound.set(true);
  }

  private offerAnotherCode(): void {
    if (this.resendCodeEnabled()) return;
    // The new button takes up half the space of the button beside it, which the player may be about to tap.
    this.tapShield.guard();
    this.resendCodeEnabled.set(true);
  }

  /** Leads a cashier to the login when the dialog closes: his own login ended when the new account was opened. */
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

/** Whether a form that the player has sent lacks something. */
function isIncomplete(form: FormGroup) {
  return controlSignal(signal(form), () => form.invalid && form.dirty);
}

/** The server ends its message with a link to its own help page. */
const beforeLink = ([text]: string[]): string | undefined => text?.split('<a')[0]?.trim();
