import { Component, inject, input, output, signal, viewChild } from '@angular/core';
import { RegistrationStatus } from '../../records/account.enums';
import type { Registered, RegistrationOptions } from '../../records/registration.model';
import { UNKNOWN_CHANGE } from '../../session/commands';
import { NavigationService } from '../../session/navigation/navigation.service';
import { ModalService } from '../../ui/dialogs/modal.service';
import { FailureDialogComponent } from '../dialogs/failure-dialog.component';
import { OwnRegistration } from './own-registration.service';
import { RegistrationSmsVerificationComponent, fullName } from './registration-sms-verification.component';
import { WaitingRegistrationComponent } from './waiting-registration.component';

/**
 * The dialogs around a registration's own form: one asks whether to finish an earlier registration, one asks for the
 * code that confirms the telephone, and one shows errors.
 */
@Component({
  selector: 'registration-confirmation',
  imports: [FailureDialogComponent, RegistrationSmsVerificationComponent, WaitingRegistrationComponent],
  template: `
    <waiting-registration (begun)="begun.emit()" (continued)="onContinued($event)" />
    <registration-sms-verification
      [changePhoneNumberViaRegistrationForm]="changePhoneNumberViaRegistrationForm()"
      (verificationCompleted)="onSmsVerificationCompleted($event)"
      (verificationError)="fail($event)"
      (changePhoneNumber)="onChangePhoneNumber()"
    />
    <failure-dialog [heading]="isUnknown() ? 'Rejestracja' : 'Błąd przy rejestracji'" (closed)="onErrorModalClose()" />
  `,
})
export class RegistrationConfirmationComponent {
  private readonly navigationService = inject(NavigationService);
  private readonly modalService = inject(ModalService);
  private readonly registration = inject(OwnRegistration);
  private readonly waiting = viewChild.required(WaitingRegistrationComponent);
  private readonly smsVerification = viewChild.required(RegistrationSmsVerificationComponent);
  private readonly errorModal = viewChild.required(FailureDialogComponent);

  readonly changePhoneNumberViaRegistrationForm = input(false);
  /** The player wants to begin a new registration. */
  readonly begun = output<void>();
  readonly changePhoneNumber = output<void>();
  /** Nothing of the registration is left to be done on this device. */
  readonly completed = output<void>();

  /** Whether the telephone is confirmed and the account open; otherwise a link in an e-mail opens it. */
  readonly smsVerificationEnabled = signal(false);
  readonly username = signal('');
  /** Nobody knows whether the request was taken, so the message's heading doesn't speak of an error. */
  protected readonly isUnknown = signal(false);
  readonly isAsking = () => this.waiting().isVisible();

  ask(options: Partial<RegistrationOptions>): void {
    this.waiting().ask(options);
  }

  /** The server has taken the form. Asks for the code from the SMS where the telephone has to be confirmed. */
  confirm({ smsVerification, user }: Registered): void {
    if (smsVerification) void this.smsVerification().openModal();
    else this.complete(fullName(user));
  }

  fail(message?: string): void {
    this.isUnknown.set(message === UNKNOWN_CHANGE);
    this.errorModal().open(message);
  }

  /** Continues an unfinished registration at this step. */
  protected onContinued(status: RegistrationStatus): void {
    if (status === RegistrationStatus.smsVerification) void this.smsVerification().openModal(true);
    else this.complete('');
  }

  protected onSmsVerificationCompleted(name: string): void {
    this.smsVerificationEnabled.set(true);
    this.complete(name);
  }

  protected onChangePhoneNumber(): void {
    this.smsVerification().hideModal();
    this.changePhoneNumber.emit();
  }

  protected onErrorModalClose(): void {
    // An empty dialog route would swallow the next tap on "Rejestracja".
    if (!this.modalService.shown().length) void this.navigationService.navigateToClosedModal();
  }

  private complete(name: string): void {
    this.registration.finish();
    this.username.set(name);
    this.completed.emit();
  }
}
