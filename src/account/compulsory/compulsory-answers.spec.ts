import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { BehaviorSubject, defer, of, throwError } from 'rxjs';
import { environment } from '../../environments/environment';
import { LocalStorageService } from '../../core/device/local-storage.service';
import { MobileGuardService } from '../../core/device/mobile-guard.service';
import { Command } from '../../core/requests/command';
import { withoutKeys } from '../../core/requests/command.fixture';
import { AuthorizationService } from '../../session/authorization.service';
import { UNKNOWN_CHANGE } from '../../session/commands';
import { CompulsoryDialogs } from '../../session/compulsory-dialogs.service';
import { AcceptNewTermsComponent } from './accept-new-terms/accept-new-terms.component';
import { ConfirmLimitsModalComponent } from './confirm-limits/confirm-limits-modal.component';
import { ParallelLimitsModalComponent } from './parallel-limits-modal.component';
import { RestartPasswordComponent } from './restart-password/restart-password.component';

describe('answers to compulsory dialogs', () => {
  let stillDue = true;
  const answer = { now: () => of<unknown>({}) };
  const settled = vi.fn();
  const session = {
    username: 'nowy',
    isLoggedIn: new BehaviorSubject(true),
    confirmLimits: new BehaviorSubject([
      { pk: 15, type: 'Wpłaty', period: 'Dzień', value: 5 },
      { pk: 12, type: 'Stawki', period: 'Dzień', value: '7' },
    ]),
    getInfo: vi.fn(() => of({})),
    refreshSession: vi.fn(),
    setUpPinAfterLogin: vi.fn(),
    acceptNewTerms: () => new Command(() => defer(() => answer.now()), { isSentOnce: true }),
    parallelLimitsAccept: vi.fn(() => new Command(() => defer(() => answer.now()))),
    changePassword: vi.fn(() => new Command(() => defer(() => answer.now()))),
  };

  beforeEach(() => {
    vi.clearAllMocks();
    stillDue = true;
    answer.now = () => of({});
    TestBed.configureTestingModule({
      providers: [
        provideRouter([]),
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: AuthorizationService, useValue: session },
        { provide: CompulsoryDialogs, useValue: { markAnswered: settled, isDue: () => stillDue } },
        { provide: MobileGuardService, useValue: { isMobileApp: true } },
      ],
    });
  });

  const show = async <T>(component: Type<T>) => {
    const view = TestBed.createComponent(component);
    const page = view.nativeElement as HTMLElement;
    await view.whenStable();
    const press = async (name: string) => {
      [...page.querySelectorAll('button')].find((button) => button.textContent.trim() === name)!.click();
      await view.whenStable();
    };
    return { page, press, alert: () => page.querySelector('[role=alert]')?.textContent?.trim() };
  };
  const lost = () => throwError(() => new ProgressEvent('error'));

  it.each([
    { name: 'accepted', now: () => of({}), due: true, settles: 1, asks: 0, alert: undefined },
    { name: 'accepted, but the reply is lost', now: lost, due: false, settles: 1, asks: 1, alert: undefined },
    { name: 'lost on the way', now: lost, due: true, settles: 0, asks: 1, alert: UNKNOWN_CHANGE },
  ])('settle the dialog only once the server has them: $name', async ({ now, due, settles, asks, alert }) => {
    withoutKeys();
    answer.now = now;
    stillDue = due;
    const dialog = await show(ParallelLimitsModalComponent);
    await dialog.press('Rozumiem');
    expect([settled.mock.calls.length, session.getInfo.mock.calls.length, dialog.alert()]).toEqual([
      settles,
      asks,
      alert,
    ]);
  });

  it('lead a player who declines new terms to a second dialog, even if his "no" is lost', async () => {
    answer.now = lost;
    const dialog = await show(AcceptNewTermsComponent);
    await vi.waitFor(() => expect(dialog.page.textContent).toContain('ZAKTUALIZOWANA'));
    await dialog.press('Nie dziękuję, nie zgadzam się');
    await vi.waitFor(() => expect(dialog.page.textContent).toContain('Zabierz mnie na stronę wypłat'));
  });

  it('send confirmed and cancelled limit increases to the wallet service in a single request', async () => {
    const dialog = await show(ConfirmLimitsModalComponent);
    dialog.page.querySelector<HTMLInputElement>('[aria-label="Potwierdź: Stawki, Dzień"]')!.click();
    session.confirmLimits.next([{ pk: 99, type: 'Straty', period: 'Dzień', value: 5 }]);
    await dialog.press('Potwierdź');
    await dialog.press('Potwierdź');
    const sent = TestBed.inject(HttpTestingController).expectOne(
      `${environment.gatewaysUrl.walletApi}api/user/confirm-limit/`,
    );
    expect(decodeURIComponent(sent.request.body as string)).toBe('json={"confirm":[15],"cancel":[12]}');
  });

  it.each([
    { owner: 'nowy', kept: 'Nowe+2028' },
    { owner: 'gracz', kept: 'old' },
  ])('keep the PIN of $owner working after a new password', async ({ owner, kept }) => {
    const storage = TestBed.inject(LocalStorageService);
    storage.initialize('login-mobile');
    storage.updateLocalStorage('login-mobile', { login: owner, password: 'old', pin: '1234' });
    const dialog = await show(RestartPasswordComponent);
    await dialog.press('Reset');
    expect([...dialog.page.querySelectorAll('.qv-msg')].map((one) => one.textContent)).toEqual([
      'Wymagane',
      'Wymagane',
    ]);
    expect(session.changePassword).not.toHaveBeenCalled();
    for (const field of dialog.page.querySelectorAll('input')) {
      field.value = 'Nowe+2028';
      field.dispatchEvent(new Event('input'));
    }
    await dialog.press('Reset');
    expect(session.changePassword).toHaveBeenCalledExactlyOnceWith(
      { new_password: 'Nowe+2028', new_password_repeat: 'Nowe+2028' },
      true,
    );
    expect(storage.getLocalStorage('login-mobile')).toEqual({ login: owner, password: kept, pin: '1234' });
  });
});
