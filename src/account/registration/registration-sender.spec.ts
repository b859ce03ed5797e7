import { HttpErrorResponse } from '@angular/common/http';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NEVER, type Observable, Subject, of, throwError } from 'rxjs';
import { AuthorizationService } from '../../session/authorization.service';
import { formOf } from '../../ui/forms/form-fields.component';
import { RegistrationSender, isAnything } from './registration-sender';
import { RegistrationSmsVerificationComponent } from './registration-sms-verification.component';
import { RegistrationService } from './registration.service';

@Component({ template: '' })
class DialogComponent {
  readonly sender = new RegistrationSender();
}

const fail = (status: number, error: unknown) => throwError(() => new HttpErrorResponse({ status, error }));
const refused = fail(400, { errors: { login: ['Ten login jest już zajęty.'] } });
const lost = fail(0, new ProgressEvent('error'));

describe('a registration that is sent', () => {
  it.each([
    { name: 'is refused', answers: [refused], found: undefined, ends: ['refused'] },
    { name: 'was taken without an answer', answers: [lost], found: {}, ends: ['done'] },
    { name: 'may have been taken', answers: [lost, refused], found: undefined, ends: ['unknown', 'refused'] },
  ])('$name', ({ answers, found, ends }) => {
    const { sender } = TestBed.createComponent(DialogComponent).componentInstance;
    const states: string[] = [];
    for (const answer of answers)
      sender
        .send(formOf([]), answer, { isDone: isAnything, find: () => of(found) })
        .subscribe(({ state }) => states.push(state));
    expect(states).toEqual(ends);
  });

  it('is not refused for the login that its own lost answer took', () => {
    const { sender } = TestBed.createComponent(DialogComponent).componentInstance;
    const find = vi.fn((): Observable<object> => fail(503, null));
    const states: string[] = [];
    const send = (answer: Observable<unknown>) =>
      sender.send(formOf([]), answer, { isDone: isAnything, find }).subscribe(({ state }) => states.push(state));
    send(lost);
    find.mockReturnValue(of({}));
    send(refused);
    send(refused);
    expect(states, 'the next step has doubts of its own').toEqual(['unknown', 'done', 'refused']);
  });

  it('goes out once for two presses', () => {
    const { sender } = TestBed.createComponent(DialogComponent).componentInstance;
    const answer = new Subject<unknown>();
    const form = formOf([{ name: 'login', label: '' }]);
    const send = () => sender.send(form, answer, { isDone: isAnything, find: () => of(undefined) }).subscribe();
    send();
    send();
    expect([form.disabled, answer.observers.length]).toEqual([true, 1]);
    answer.next({});
    answer.complete();
    expect([form.disabled, sender.isSending()]).toEqual([false, false]);
  });
});

it.each([
  { name: 'a code that was right after its dialog had been closed', isAnswered: false },
  { name: 'a lost answer, when the dialog is closed before anybody knows', isAnswered: true },
])('tells the session of $name', async ({ isAnswered }) => {
  const answer = new Subject<unknown>();
  const refreshSession = vi.fn();
  const service = {
    fetchRegistrationSmsVerificationFormOptions: () => of({ user: { telephone: '48500600701' } }),
    smsVerificationSendCode: () => of(true),
    smsVerification: () => answer,
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: RegistrationService, useValue: service },
      { provide: AuthorizationService, useValue: { refreshSession, getInfo: () => NEVER } },
    ],
  });
  const fixture = TestBed.createComponent(RegistrationSmsVerificationComponent);
  await fixture.whenStable();
  fixture.componentInstance.openModal();
  await fixture.whenStable();
  (fixture.nativeElement as HTMLElement).querySelector('form')!.dispatchEvent(new Event('submit'));
  if (isAnswered) answer.error(new HttpErrorResponse({ status: 502 }));
  expect(refreshSession).not.toHaveBeenCalled();
  fixture.destroy();
  answer.next({ success: true });
  expect(refreshSession).toHaveBeenCalledOnce();
});
