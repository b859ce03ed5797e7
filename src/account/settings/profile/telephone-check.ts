import { Service, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { FormControl } from '@angular/forms';
import { Subject, map, switchMap, tap, timer } from 'rxjs';
import { outcome } from '../../../core/requests/command';
import { AuthorizationService } from '../../../session/authorization.service';
import { unknownOutcomeMessage } from '../../../session/commands';
import { SERVER_SIDE, allServerMessages } from '../../../ui/forms/server-messages';

/** Milliseconds until the player can request another SMS code. Most codes have arrived by then. */
const SMS_TIME = 30_000;
const NOT_SENT = 'Nie udało się wysłać kodu na ten numer.';
/**
 * Shown when the request for an SMS code gets no response. Even if the code arrives, it can't be used, because its
 * reference was in the response.
 */
const UNKNOWN = unknownOutcomeMessage('Wybierz „zapisz zmiany”, a wyślemy nowy kod.');

/** Sends an SMS code to a changed telephone number if the operator requires it. Each page has its own instance. */
@Service({ autoProvided: false })
export class TelephoneCheck {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly codeRequests = new Subject<string>();
  private readonly sent = new Subject<void>();

  readonly smsCodeInputVisible = signal(false);
  /** Telephone number of the last code request; empty if there is none. */
  readonly currentPhoneNumber = signal('');
  readonly canSendAgain = signal(false);
  /** The server's reference for the last SMS code. */
  clientReference?: string;
  private field?: FormControl;
  private smsVerificationEnabled = false;
  private originPhoneNumber = '';

  constructor() {
    this.codeRequests
      .pipe(
        tap((phone) => {
          // Removes the server's message about the previous attempt from the telephone field.
          this.field?.updateValueAndValidity();
          if (phone !== this.currentPhoneNumber()) this.clientReference = undefined;
          this.currentPhoneNumber.set(phone);
          this.smsCodeInputVisible.set(true);
          this.canSendAgain.set(false);
        }),
        // If the player types another number, the response for the earlier one is ignored.
        switchMap((phone) =>
          outcome(this.authorizationService.sendSmsVerificationCode(phone)).pipe(map((result) => ({ phone, result }))),
        ),
        takeUntilDestroyed(),
      )
      .subscribe(({ phone, result }) => {
        if (result.state === 'done') {
          this.clientReference = result.answer;
          this.sent.next();
          return;
        }
        const words = result.state === 'unknown' ? UNKNOWN : (allServerMessages(result.refusal) ?? NOT_SENT);
        // If the server refuses to send a new SMS code, the player can request a code again or enter the previous code.
        if (result.state === 'refused' && this.clientReference) this.canSendAgain.set(true);
        else this.forget();
        if (this.field?.value === phone) this.field.setErrors({ [SERVER_SIDE]: words });
      });
    this.sent
      .pipe(
        switchMap(() => timer(SMS_TIME)),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.canSendAgain.set(true));
  }

  start(field: FormControl, smsVerificationEnabled: boolean): void {
    this.field = field;
    this.smsVerificationEnabled = smsVerificationEnabled;
    this.keep();
  }

  /** Called when the field contains the account's saved number. No code is needed then. */
  keep(): void {
    this.originPhoneNumber = this.field?.value as string;
    this.forget();
  }

  /**
   * Drops the last code. If the number was changed, a new code is sent when the player leaves the telephone field or
   * submits the form.
   */
  forget(): void {
    this.currentPhoneNumber.set('');
    this.clientReference = undefined;
    this.smsCodeInputVisible.set(false);
  }

  /**
   * Called when the player leaves the telephone field or submits the form. Returns whether the number has to be
   * confirmed by a code.
   */
  onPhoneInputChange(): boolean {
    if (!this.smsVerificationEnabled) return false;
    const phone = this.field?.value as string;
    const isNew = !!phone && phone !== this.originPhoneNumber;
    if (!isNew) this.forget();
    else if (phone !== this.currentPhoneNumber()) this.codeRequests.next(phone);
    return isNew;
  }

  sendAgain(): void {
    this.codeRequests.next(this.field?.value as string);
  }

  /** Called when the server has refused the SMS code, or wants a code although the app hasn't requested any. */
  handleRefusal(): void {
    this.smsVerificationEnabled = true;
    if (this.currentPhoneNumber()) this.canSendAgain.set(true);
    else this.sendAgain();
  }
}
