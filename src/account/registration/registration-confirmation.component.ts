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
 * The dialogs around a registration form. They offer to continue an earlier registration, ask for the SMS code and show
 * errors.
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
  /** Emits when the player wants to start a new registration. */
  readonly begun = output<void>();
  readonly changePhoneNumber = output<void>();
  /**
   * Emits when the registration is finished on this device. The player may still have to open the link in his e-mail.
   */
  readonly completed = output<void>();

  /**
   * Whether the player has confirmed his telephone number by SMS. If not, the final message tells him to check his
   * e-mail.
   */
  readonly smsVerificationEnabled = signal(false);
  readonly username = signal('');
  /** Whether the outcome of the request is unknown. The message's heading then doesn't mention an error. */
  protected readonly isUnknown = signal(false);
  readonly isAsking = () => this.waiting().isVisible();

  ask(options: Partial<RegistrationOptions>): void {
    this.waiting().ask(options);
  }

  /**
   * Called when the server has accepted the form. Asks for the SMS code if the telephone number has to be confirmed.
   */
  confirm({ smsVerification, user }: Registered): void {
    if (smsVerification) void this.smsVerification().openModal();
    else this.complete(fullName(user));
  }

  fail(message?: string): void {
    this.isUnknown.set(message === UNKNOWN_CHANGE);
    this.errorModal().open(message);
  }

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
    // If the player closes the error message and no other dialog is visible, the address of the page must change. With
    // the old address, his next tap on "Rejestracja" would do nothing.
    if (!this.modalService.shown().length) void this.navigationService.navigateToClosedModal();
  }

  private complete(name: string): void {
    this.registration.finish();
    this.username.set(name);
    this.completed.emit();
  }
}
