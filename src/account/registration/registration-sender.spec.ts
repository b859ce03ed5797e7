import { HttpErrorResponse } from '@angular/common/http';
import { Component, inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject, of, take, throwError } from 'rxjs';
import { Command } from '../../core/requests/command';
import { AuthorizationService } from '../../session/authorization.service';
import { LoginService } from '../../session/login.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { formOf } from '../../ui/forms/form-fields.component';
import { CONFIRMATIONS, RegistrationSender } from './registration-sender';
import { RegistrationSmsVerificationComponent } from './registration-sms-verification.component';
import { RegistrationService } from './registration.service';

@Component({ template: '', providers: [RegistrationSender] })
class DialogComponent {
  readonly sender = inject(RegistrationSender);
}

const lost = () => throwError(() => new HttpErrorResponse({ status: 502, error: '<html>' }));

describe('a registration whose answer was lost', () => {
  const zofia = { firstName: 'Zofia', telephone: '48500600701' };
  const adam = { firstName: 'Adam', telephone: '48500600999' };
  const nothing = { status: 'open_basic' } as const;
  const waiting = (user: object) => ({ status: 'sms_verification', user }) as const;

  it.each([
    { name: 'was taken', before: nothing, after: waiting(zofia), ends: 'done' },
    { name: 'was not', before: nothing, after: nothing, ends: 'refused' },
    { name: "isn't the one that somebody else has left", before: waiting(adam), after: waiting(adam), ends: 'refused' },
    { name: 'replaced that one', before: waiting(adam), after: waiting(zofia), ends: 'done' },
    { name: 'looks like the one before', before: waiting(zofia), after: waiting(zofia), ends: 'unknown' },
  ])('$name', async ({ before, after, ends }) => {
    const { sender } = TestBed.createComponent(DialogComponent).componentInstance;
    const sent = new FormData();
    sent.set('first_name', 'Zofia ');
    sent.set('telephone', '500 600 701');
    sender.begin(before);
    const result = await sender.send(formOf([]), new Command(lost), {
      read: () => of(after),
      steps: CONFIRMATIONS,
      sent,
    });
    expect(result?.state).toBe(ends);
  });
});

it('goes out once for two presses', async () => {
  const { sender } = TestBed.createComponent(DialogComponent).componentInstance;
  const answer = new Subject<unknown>();
  const form = formOf([{ name: 'login', label: '' }]);
  const first = sender.send(form, new Command(() => answer));
  expect(await sender.send(form, new Command(() => answer))).toBeUndefined();
  expect([form.disabled, answer.observers.length]).toEqual([true, 1]);
  answer.next({});
  answer.complete();
  await first;
  expect([form.disabled, sender.isSending()]).toEqual([false, false]);
});

describe("a new player's code", () => {
  const answer = new Subject<unknown>();
  const made: string[] = [];
  const isLoggedInAsMerchant = vi.fn(() => false);

  const setUp = async () => {
    made.length = 0;
    const service = {
      fetchRegistrationSmsVerificationFormOptions: () => of({ user: { telephone: '48500600701' } }),
      smsVerificationSendCode: () => new Command(() => of(true)),
      smsVerification: () => new Command(() => answer.pipe(take(1))),
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: RegistrationService, useValue: service },
        { provide: AuthorizationService, useValue: { isLoggedInAsMerchant, enter: () => made.push('enter') } },
        { provide: LoginService, useValue: { logOut: async () => !!made.push('log out') } },
        { provide: NavigationService, useValue: { navigateToLogin: () => made.push('offer login') } },
      ],
    });
    const fixture = TestBed.createComponent(RegistrationSmsVerificationComponent);
    await fixture.whenStable();
    fixture.componentInstance.openModal();
    await fixture.whenStable();
    return fixture;
  };

  it.each([
    { name: 'logs him in', isCashiers: false, calls: ['enter'] },
    { name: "logs nobody in on a cashier's device", isCashiers: true, calls: ['log out', 'offer login'] },
  ])('$name, though the dialog has been closed', async ({ isCashiers, calls }) => {
    isLoggedInAsMerchant.mockReturnValue(isCashiers);
    const fixture = await setUp();
    (fixture.nativeElement as HTMLElement).querySelector('form')!.dispatchEvent(new Event('submit'));
    fixture.destroy();
    expect(made).toEqual([]);
    answer.next({ success: true });
    await new Promise((resolve) => setTimeout(resolve));
    expect(made).toEqual(calls);
  });

  it('can be asked for again after half a minute, and goes to no other number after five', async () => {
    vi.useFakeTimers({ shouldAdvanceTime: true });
    onTestFinished(() => void vi.useRealTimers());
    isLoggedInAsMerchant.mockReturnValue(false);
    const { nativeElement } = await setUp();
    const shown = () => (nativeElement as HTMLElement).querySelector('form')!.textContent;
    expect(shown()).not.toContain('Wyślij ponownie kod');
    await vi.advanceTimersByTimeAsync(30_100);
    expect(shown()).toMatch(/48500600701.*Zmiana numeru telefonu.*Wyślij ponownie kod/s);
    await vi.advanceTimersByTimeAsync(5 * 60_000);
    expect(shown()).not.toMatch(/500600|Zmiana/);
  });
});
