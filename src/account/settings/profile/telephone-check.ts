import { Service, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { FormControl } from '@angular/forms';
import { Subject, map, switchMap } from 'rxjs';
import { AuthorizationService } from '../../../session/authorization.service';
import { SERVER_SIDE } from '../../../ui/forms/server-messages';

/** Sends codes to a changed telephone, where the operator wants them. Each page provides its own. */
@Service({ autoProvided: false })
export class TelephoneCheck {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly wishes = new Subject<string>();

  readonly smsCodeInputVisible = signal(false);
  /** The server's name for the last code. */
  clientReference?: string;
  private field?: FormControl;
  private smsVerificationEnabled = false;
  private originPhoneNumber = '';
  /** Where the last code went, or is on its way to. */
  private currentPhoneNumber = '';

  constructor() {
    this.wishes
      .pipe(
        // The number typed last wins.
        switchMap((phone) =>
          this.authorizationService.sendSmsVerificationCode(phone).pipe(map((answer) => ({ phone, answer }))),
        ),
        takeUntilDestroyed(),
      )
      .subscribe(({ phone, answer }) => {
        const isStillWanted = this.field?.value === phone;
        if (answer?.clientRef) {
          this.clientReference = answer.clientRef;
          this.smsCodeInputVisible.set(isStillWanted);
          return;
        }
        this.currentPhoneNumber = this.originPhoneNumber;
        if (isStillWanted) this.field?.setErrors({ [SERVER_SIDE]: 'Nie udało się wysłać kodu na ten numer.' });
      });
  }

  start(field: FormControl, smsVerificationEnabled: boolean): void {
    this.field = field;
    this.smsVerificationEnabled = smsVerificationEnabled;
    this.keep();
  }

  /** The account has the number that the field shows. */
  keep(): void {
    this.originPhoneNumber = this.currentPhoneNumber = this.field?.value as string;
    this.smsCodeInputVisible.set(false);
  }

  /** The player has left the field. */
  onPhoneInputChange(): void {
    if (!this.smsVerificationEnabled) return;
    const phone = this.field?.value as string;
    const isNew = !!phone && phone !== this.originPhoneNumber;
    if (isNew && phone !== this.currentPhoneNumber) {
      this.currentPhoneNumber = phone;
      this.wishes.next(phone);
    } else if (!isNew) this.smsCodeInputVisible.set(false);
  }
}
