import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { BehaviorSubject, of } from 'rxjs';
import { LocalStorageService } from '../../core/device/local-storage.service';
import { MobileGuardService } from '../../core/device/mobile-guard.service';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { AuthorizationService } from '../../session/authorization.service';
import { type LoginResult, LoginService, type LoginStep, isLoggedIn } from '../../session/login.service';
import { PlayerSession } from '../../session/player-session';
import type { UserInfo } from '../../records/session.model';
import { NavigationService } from '../../session/navigation/navigation.service';
import { TwoFactorAuthenticationComponent } from './two-factor-authentication/two-factor-authentication.component';
import { LoginButtonComponent } from './login.component';
import { LoginMobileComponent } from './mobile/login-mobile.component';

const refusal = (status: number, body: object): LoginResult => ({ state: 'refused', status, refusal: body });
const unknown: LoginResult = { state: 'unknown' };
const done = (answer: LoginStep): LoginResult => ({ state: 'done', answer });

class FakeSession {
  answer = done('success');
  isIdentified = false;
  readonly isLoggedIn = new BehaviorSubject<boolean | undefined>(undefined);
  readonly infoResponseSubject$ = new BehaviorSubject<Partial<UserInfo> | undefined>(undefined);
  readonly setUpPinAfterLogin = vi.fn();
  readonly logIn = vi.fn(() => this.take());
  readonly sendAuthorizationToken = vi.fn(() => this.take());
  getInfo = () => of({});
  isLoggedInAsPlayer = () => this.isIdentified;
  isLoggedInAsMerchant = () => false;
  isLoggedInAsTerminal = () => false;

  private async take(): Promise<LoginResult> {
    if (isLoggedIn(this.answer)) this.isLoggedIn.next(true);
    return this.answer;
  }
}

describe('logging in', () => {
  let session: FakeSession;
  let queryParams: BehaviorSubject<object>;
  const changePage = vi.fn();
  const close = vi.fn();

  beforeEach(() => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    session = new FakeSession();
    const outlet = { outlet: 'modal', url: [{ path: 'own' }] };
    queryParams = new BehaviorSubject<object>({ redirect: '/pl/ustawienia' });
    const route = {
      queryParams,
      paramMap: new BehaviorSubject(convertToParamMap({ type: '2' })),
      snapshot: { pathFromRoot: [outlet], queryParams: {} },
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: AuthorizationService, useValue: session },
        { provide: LoginService, useValue: session },
        { provide: NavigationService, useValue: {} },
        { provide: DialogOutletService, useValue: { changePage, close } },
        { provide: ActivatedRoute, useValue: route },
        { provide: MobileGuardService, useValue: { isMobileApp: true } },
      ],
    });
  });
  afterEach(() => vi.useRealTimers());

  const show = async <T>(component: Type<T>) => {
    const view = TestBed.createComponent(component);
    const settle = () => vi.advanceTimersByTimeAsync(200);
    await settle();
    const page = view.nativeElement as HTMLElement;
    return {
      page,
      alert: () => page.querySelector('[role=alert]')?.textContent?.trim(),
      destroy: () => view.destroy(),
      type: (selector: string, text: string) => {
        const field = page.querySelector<HTMLInputElement>(selector)!;
        field.value = text;
        field.dispatchEvent(new Event('input'));
      },
      submit: async () => {
        page.querySelector('form')!.dispatchEvent(new Event('submit'));
        await settle();
      },
      pin: async (digits: string) => {
        for (const key of digits) document.dispatchEvent(new KeyboardEvent('keydown', { key }));
        await settle();
      },
    };
  };
  const store = () => TestBed.inject(LocalStorageService).getLocalStorage('login-mobile');
  const sendPassword = async () => {
    const dialog = await show(LoginMobileComponent);
    dialog.type('[autocomplete=username]', 'gracz');
    dialog.type('[autocomplete=current-password]', 'Gracz+2027');
    await dialog.submit();
    return dialog;
  };
  const identify = async () => {
    session.isIdentified = true;
    session.infoResponseSubject$.next({});
    await vi.advanceTimersByTimeAsync(0);
  };

  type Dialog = { page: HTMLElement };
  const header = ({ page }: Dialog) => page.querySelector('h2')?.textContent?.trim();

  it.each<[LoginStep, number]>([
    ['success', 1],
    ['ask_for_email_token', 1],
    ['register_personal', 1],
    ['found', 0],
  ])('by password, answered with "%s", asks the session to offer a PIN: %d times', async (step, asked) => {
    session.answer = done(step);
    expect(header(await sendPassword())).toBe('Login');
    expect(session.setUpPinAfterLogin).toHaveBeenCalledTimes(asked);
    // Without a PIN, nothing about the account is stored on the device.
    expect(store()).toEqual({});
  });

  /** Logs in by password. The session then opens the form for choosing a PIN. */
  const sendPasswordForPin = async () => {
    const dialog = await sendPassword();
    queryParams.next({ setUpPin: 'true' });
    await vi.advanceTimersByTimeAsync(0);
    expect(header(dialog)).toBe('Ustaw pin');
    return dialog;
  };

  it.each([
    {
      name: 'who declined it',
      leave: ({ page }: Dialog) => page.querySelector<HTMLElement>('[aria-label=Zamknij]')!.click(),
    },
    { name: 'who has logged out', leave: () => session.isLoggedIn.next(false) },
  ])('lets nobody choose a PIN for a player $name', async ({ leave }) => {
    const dialog = await sendPasswordForPin();
    leave(dialog);
    dialog.destroy();
    const next = await show(LoginMobileComponent);
    expect(header(next)).toBe('Login');
    await next.pin('1234');
    expect(store()).toEqual({});
  });

  it.each([
    { comes: 'gracz', shown: 'Ustaw pin' },
    { comes: 'zofia', shown: 'Login' },
  ])('shows "$shown" when $comes logs in after gracz has left his own login unfinished', async (next) => {
    session.answer = done('register_personal');
    (await sendPassword()).destroy();
    TestBed.inject(PlayerSession).identified$.next(next.comes);
    session.isLoggedIn.next(true);
    queryParams.next({ setUpPin: 'true' });
    expect(header(await show(LoginMobileComponent))).toBe(next.shown);
  });

  it('can be tried again when the user info says that nobody is logged in', async () => {
    const dialog = await sendPassword();
    const isBusy = () => dialog.page.querySelector('[type=submit]')!.getAttribute('aria-busy');
    expect(isBusy()).toBe('true');
    session.isLoggedIn.next(false);
    await vi.advanceTimersByTimeAsync(0);
    expect([isBusy(), dialog.alert()]).toEqual(['false', expect.stringContaining('przejściowe problemy')]);
  });

  it('offers no PIN outside the phone app, where many people log in', async () => {
    TestBed.overrideProvider(MobileGuardService, { useValue: { isMobileApp: false } });
    await sendPassword();
    expect(close).toHaveBeenCalledExactlyOnceWith('own');
    expect(session.setUpPinAfterLogin).not.toHaveBeenCalled();
  });

  it.each<[LoginResult, string]>([
    [refusal(406, { error_message: 'Konto zablokowane' }), 'Konto zablokowane'],
    [refusal(403, { detail: 'no' }), 'Wystąpiły przejściowe problemy, spróbuj zalogować się za kilka minut'],
    [unknown, 'Wystąpiły przejściowe problemy, spróbuj zalogować się za kilka minut'],
  ])('shows why it has failed: %o', async (answer, text) => {
    session.answer = answer;
    const dialog = await sendPassword();
    expect(dialog.alert()).toBe(text);
    expect(store()).toEqual({});
  });

  it('offers a PIN again when another page has replaced the dialog', async () => {
    (await sendPasswordForPin()).destroy();
    expect(header(await show(LoginMobileComponent))).toBe('Ustaw pin');
  });

  it('opens the requested page once the PIN is set and the player is known', async () => {
    const dialog = await sendPasswordForPin();
    await dialog.pin('1234');
    expect(store()).toEqual({ login: 'gracz', password: 'Gracz+2027', pin: '1234' });
    expect(close).toHaveBeenCalledExactlyOnceWith('own');
    expect(changePage).not.toHaveBeenCalled();
    await identify();
    expect(changePage).toHaveBeenCalledExactlyOnceWith('/pl/ustawienia');
  });

  it('opens the requested page at once when a more important dialog replaces the offer of a PIN', async () => {
    const dialog = await sendPassword();
    await identify();
    dialog.destroy();
    await vi.advanceTimersByTimeAsync(0);
    expect(changePage).toHaveBeenCalledExactlyOnceWith('/pl/ustawienia');
  });

  it('forgets the account at the third wrong PIN in a row, even if the dialog was closed in between', async () => {
    const storage = TestBed.inject(LocalStorageService);
    storage.initialize('login-mobile');
    storage.updateLocalStorage('login-mobile', { login: 'gracz', password: 'x', pin: '1234' });
    const tryPin = async (pin: string) => {
      const dialog = await show(LoginMobileComponent);
      await dialog.pin(pin);
      const text = dialog.alert();
      dialog.destroy();
      return text;
    };
    expect(await tryPin('0000')).toBe('Zły kod pin.');
    expect(await tryPin('1234')).toBeUndefined();
    expect(session.logIn).toHaveBeenCalledExactlyOnceWith('gracz', 'x', expect.any(AbortSignal));
    expect(await tryPin('0001')).toBe('Zły kod pin.');
    expect(await tryPin('0002')).toBe('Zły kod pin.');
    expect(await tryPin('0003')).toBeUndefined();
    expect(store()).toEqual({});
  });

  it('by PIN can be tried again when the first try has failed', async () => {
    const storage = TestBed.inject(LocalStorageService);
    storage.initialize('login-mobile');
    storage.updateLocalStorage('login-mobile', { login: 'gracz', password: 'x', pin: '1234' });
    const dialog = await show(LoginMobileComponent);
    session.answer = unknown;
    await dialog.pin('1234');
    expect(dialog.alert()).toMatch(/^Wystąpiły przejściowe problemy/);
    session.answer = done('success');
    await dialog.pin('1234');
    expect(session.logIn).toHaveBeenCalledTimes(2);
    expect(close).toHaveBeenCalledExactlyOnceWith('own');
  });

  it.each([
    { name: 'gracz ', kept: { login: 'gracz', password: 'Gracz+2027', pin: '1234' }, asked: 0 },
    { name: 'zofia', kept: {}, asked: 1 },
  ])('keeps a PIN whose stored password was refused until "$name" has logged in by password', async (one) => {
    const account = { login: 'gracz', password: 'x', pin: '1234' };
    const storage = TestBed.inject(LocalStorageService);
    storage.initialize('login-mobile');
    storage.updateLocalStorage('login-mobile', account);
    const dialog = await show(LoginMobileComponent);
    session.answer = refusal(406, { error_message: 'Konto zablokowane' });
    await dialog.pin('1234');
    expect([dialog.alert(), store()]).toEqual(['Konto zablokowane', { ...account, wrongPins: 0 }]);
    expect(dialog.page.querySelector<HTMLInputElement>('[autocomplete=username]')!.value).toBe('gracz');

    session.answer = done('ask_for_email_token');
    dialog.type('[autocomplete=username]', one.name);
    dialog.type('[autocomplete=current-password]', 'Gracz+2027');
    await dialog.submit();
    dialog.destroy();
    await (await show(LoginMobileComponent)).pin('1234');
    expect(session.logIn).toHaveBeenLastCalledWith('gracz', store()['password'], expect.any(AbortSignal));
    expect(store()).toMatchObject({ pin: '1234' });
    TestBed.inject(PlayerSession).identified$.next(one.name.trim());
    expect(store()).toEqual(one.asked ? {} : { ...one.kept, wrongPins: 0 });
    expect(session.setUpPinAfterLogin).toHaveBeenCalledTimes(one.asked);
  });

  it.each([
    { app: AppType.terminal, keeps: false },
    { app: AppType.web, keeps: true },
  ])('keeps a refused password or token in its field, on "$app": $keeps', async ({ app, keeps }) => {
    const own = config.app;
    config.app = app;
    onTestFinished(() => void (config.app = own));
    session.answer = refusal(406, { error_message: 'Spróbuj ponownie za 60 s.' });
    for (const [component, field] of [
      [LoginButtonComponent, '#login-password'],
      [TwoFactorAuthenticationComponent, '#token'],
    ] as const) {
      const dialog = await show<object>(component);
      dialog.type(field, '123456');
      await dialog.submit();
      expect(dialog.alert()).toBe('Spróbuj ponownie za 60 s.');
      expect(dialog.page.querySelector<HTMLInputElement>(field)!.value).toBe(keeps ? '123456' : '');
    }
  });

  it('asks for the token again after a refusal, then opens the requested page', async () => {
    session.answer = done('ask_for_email_token');
    (await sendPassword()).destroy();
    const dialog = await show(TwoFactorAuthenticationComponent);
    const send = async (answer: LoginResult) => {
      session.answer = answer;
      dialog.type('#token', '123456');
      await dialog.submit();
    };
    await dialog.submit();
    expect(dialog.alert()).toBe('Wymagane');
    expect(session.sendAuthorizationToken).not.toHaveBeenCalled();

    await send(refusal(400, { errors: { email_token: ['Błąd', 'Nieprawidłowy kod.'] } }));
    expect(dialog.alert()).toBe('Nieprawidłowy kod.');
    await send(unknown);
    expect(dialog.alert()).toMatch(/^Wystąpiły przejściowe problemy/);

    await send(done('ask_for_email_token'));
    expect(dialog.alert()).toBe('');
    expect(dialog.page.querySelector<HTMLInputElement>('#token')!.value).toBe('');
    expect(close).not.toHaveBeenCalled();

    await send(done('success'));
    await identify();
    expect(close).toHaveBeenCalledExactlyOnceWith('own');
    expect(changePage).toHaveBeenCalledExactlyOnceWith('/pl/ustawienia');
  });
});
