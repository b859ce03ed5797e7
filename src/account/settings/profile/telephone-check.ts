import { Service, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { FormControl } from '@angular/forms';
import { Subject, map, switchMap, tap, timer } from 'rxjs';
import { outcome } from '../../../core/requests/command';
import { AuthorizationService } from '../../../session/authorization.service';
import { unknownWords } from '../../../session/commands';
import { SERVER_SIDE, allServerMessages } from '../../../ui/forms/server-messages';

/** Milliseconds after which most SMS codes have come: then the player can ask for another one. */
const SMS_TIME = 30_000;
const NOT_SENT = 'Nie udało się wysłać kodu na ten numer.';
/**
 * Shown when no answer comes to the request for a code. A code that comes all the same is of no use: its reference was
 * in the answer.
 */
const UNKNOWN = unknownWords('Wybierz „zapisz zmiany”, a wyślemy nowy kod.');

/** Sends a code to a changed telephone number, if the operator demands that. Each page has an instance of its own. */
@Service({ autoProvided: false })
export class TelephoneCheck {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly codeRequests = new Subject<string>();
  private readonly sent = new Subject<void>();

  readonly smsCodeInputVisible = signal(false);
  /** The telephone number that the last code was sent to, or is being sent to; empty while there is no code. */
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
          // Clears the server's message about an earlier try from the telephone's field.
          this.field?.updateValueAndValidity();
          if (phone !== this.currentPhoneNumber()) this.clientReference = undefined;
          this.currentPhoneNumber.set(phone);
          this.smsCodeInputVisible.set(true);
          this.canSendAgain.set(false);
        }),
        // The number typed last wins.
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
        // If the server refuses to send a new code, the one before still holds; if its answer is lost, nobody knows.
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

  /** The account has the number that the field shows, so no code is needed. */
  keep(): void {
    this.originPhoneNumber = this.field?.value as string;
    this.forget();
  }

  /**
   * Forgets the code that was sent last. When the telephone's field is next left or sent, its number gets a new code.
   */
  forget(): void {
    this.currentPhoneNumber.set('');
    this.clientReference = undefined;
    this.smsCodeInputVisible.set(false);
  }

  /** Called when the player has left the telephone's field. True if the number in it must be confirmed by a code. */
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

  /** Called when the server has refused the SMS code, or demands one though none was requested. */
  takeRefusal(): void {
    this.smsVerificationEnabled = true;
    if (this.currentPhoneNumber()) this.canSendAgain.set(true);
    else this.sendAgain();
  }
}
