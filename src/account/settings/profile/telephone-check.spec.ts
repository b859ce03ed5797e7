import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { FormControl } from '@angular/forms';
import { of, throwError } from 'rxjs';
import { Command } from '../../../core/requests/command';
import { AuthorizationService } from '../../../session/authorization.service';
import { TelephoneCheck } from './telephone-check';

const WORDS = 'Poczekaj minutę.';

it.each([
  { name: 'to the same number, the first code still holds', phone: '600700801', reference: 'r', isAsked: true },
  { name: 'to another number, no code is asked for', phone: '600700802', reference: undefined, isAsked: false },
])('after a refused second code $name', ({ phone, reference, isAsked }) => {
  const answers = [of('r'), throwError(() => new HttpErrorResponse({ status: 400, error: { error_message: WORDS } }))];
  const sendSmsVerificationCode = () => new Command(() => answers.shift()!);
  TestBed.configureTestingModule({
    providers: [TelephoneCheck, { provide: AuthorizationService, useValue: { sendSmsVerificationCode } }],
  });
  const check = TestBed.inject(TelephoneCheck);
  const field = new FormControl('500100200');
  check.start(field, true);
  field.setValue('600700801');
  check.onPhoneInputChange();
  field.setValue(phone);
  check.sendAgain();
  expect([check.clientReference, check.smsCodeInputVisible(), Object.values(field.errors!)]).toEqual([
    reference,
    isAsked,
    [WORDS],
  ]);
});
