/*
 * Drives the phone login and the two-factor dialog through their rendered pages, with FakeSession
 * in place of the server-backed session. A test sets session.answer, shows a component, types and
 * submits, then looks at the alert text, the stored record and the calls to changePage and close.
 * Logging in and being known as a player are separate steps here: an answer does the first,
 * identify() the second. Time is faked, so nothing on the page moves on until a helper advances
 * the clock.
 */
import { HttpErrorResponse } from '@angular/common/http';
import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { BehaviorSubject, Observable, of, throwError } from 'rxjs';
import { LocalStorageService } from '../../../core/device/local-storage.service';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { AuthorizationService } from '../../../session/authorization.service';
import type { UserInfo } from '../../../records/session.model';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { TwoFactorAuthenticationComponent } from '../two-factor-authentication/two-factor-authentication.component';
import { LoginMobileComponent } from './_mobile/login-mobile.component';

/**
 * The factory makes a new error response for each subscription, as HttpClient would deliver it.
 */
const refusal = (status: number, error: unknown) => throwError(() => new HttpErrorResponse({ status, error }));

/** Answers like the session, without a server. */
class FakeSession {
  lastLoginStatus?: string;
  /**
   * Read when a request is subscribed to, so a test may swap it between two submits of the same
   * dialog.
   */
  answer: () => Observable<string> = () => of('success');
  isIdentified = false;
  /**
   * Starts as undefined, meaning no user info yet; only identify() puts a record in.
   */
  readonly infoResponseSubject$ = new BehaviorSubject<Partial<UserInfo> | undefined>(undefined);
  readonly setUpPinAfterLogin = vi.fn();
  readonly logIn = vi.fn(() => this.take());
  readonly sendAuthorizationToken = vi.fn(() => this.take());
  /**
   * Answers without touching infoResponseSubject$, so asking for the info does not make the player
   * known.
   */
  getInfo = () => of({});
  isLoggedInAsPlayer = () => this.isIdentified;
  isLoggedInAsMerchant = () => false;

  /**
   * Turns a status into the boolean that a login emits: 'success' gives true, while 'blocked' or
   * 'ask_for_email_token' gives false without an error.
   */
  private take(): Observable<boolean> {
    return new Observable((subscriber) =>
      this.answer().subscribe({
        next: (status) => {
          // Set before the boolean goes out, so that a subscriber reading lastLoginStatus finds
          // the status of this very answer.
          this.lastLoginStatus = status;
          subscriber.next(status === 'success');
          subscriber.complete();
        },
        error: (error) => subscriber.error(error),
      }),
    );
  }
}

describe('logging in', () => {
  let session: FakeSession;
  const changePage = vi.fn();
  const close = vi.fn();

  // The clock is faked before any component exists, so their timers are fake from the start.
  // changePage and close are shared by all tests and must be cleared, or the exactly-once checks
  // would count calls of earlier tests; the session is simply made anew.
  beforeEach(() => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    session = new FakeSession();
    // The url 'own' is the name that the tests later expect in close('own').
    const outlet = { outlet: 'modal', url: [{ path: 'own' }] };
    const route = {
      queryParams: new BehaviorSubject({ redirect: '/pl/ustawienia' }),
      paramMap: new BehaviorSubject(convertToParamMap({ type: '2' })),
      snapshot: { pathFromRoot: [outlet] },
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: AuthorizationService, useValue: session },
        { provide: NavigationService, useValue: {} },
        { provide: DialogOutletService, useValue: { changePage, close } },
        { provide: ActivatedRoute, useValue: route },
      ],
    });
  });
  afterEach(() => vi.useRealTimers());

  // Nothing calls detectChanges; advancing the clock by 200 ms lets scheduled rendering and
  // pending promises finish before the page is read.
  const show = async <T>(component: Type<T>) => {
    const view = TestBed.createComponent(component);
    const settle = () => vi.advanceTimersByTimeAsync(200);
    await settle();
    const page = view.nativeElement as HTMLElement;
    return {
      page,
      // Gives undefined when no alert element is there and an empty string when there is one
      // without text. The tests tell these two apart.
      alert: () => page.querySelector('[role=alert]')?.textContent?.trim(),
      destroy: () => view.destroy(),
      type: (selector: string, text: string) => {
        const field = page.querySelector<HTMLInputElement>(selector)!;
        // Setting the value alone would not reach the form control; Angular's forms listen for the
        // input event.
        field.value = text;
        field.dispatchEvent(new Event('input'));
      },
      submit: async () => {
        page.querySelector('form')!.dispatchEvent(new Event('submit'));
        await settle();
      },
      pin: async (digits: string) => {
        // Digits go to the document as key presses, all of them before the clock moves: '1234'
        // makes four events in a row.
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
    // The flag comes first, so whoever asks isLoggedInAsPlayer on hearing of the info already gets
    // true.
    session.isIdentified = true;
    session.infoResponseSubject$.next({});
    await vi.advanceTimersByTimeAsync(0);
  };

  // Only 'success' makes the fake emit true. The other three all emit false and differ just in
  // lastLoginStatus, so that status has to decide whether the account is kept.
  it.each([
    ['success', true, false],
    ['ask_for_email_token', true, true],
    ['register_personal', true, true],
    ['blocked', false, false],
  ])('after "%s" keeps the account: %s, asks for a PIN later: %s', async (status, isKept, isAskedLater) => {
    session.answer = () => of(status);
    await sendPassword();
    expect(store()).toEqual(isKept ? { login: 'gracz', password: 'Gracz+2027' } : {});
    expect(session.setUpPinAfterLogin).toHaveBeenCalledTimes(isAskedLater ? 1 : 0);
  });

  // Only 406 may speak in the server's words. The 500 carries an error_message too, but
  // 'Traceback' must not reach the player, and status 0 stands for a request without any answer.
  it.each([
    [406, { error_message: 'Konto zablokowane' }, 'Konto zablokowane'],
    [500, { error_message: 'Traceback' }, 'Wystąpiły przejściowe problemy, spróbuj zalogować się za kilka minut'],
    [0, new ProgressEvent('error'), 'Wystąpiły przejściowe problemy, spróbuj zalogować się za kilka minut'],
  ])('tells a refusal with status %d', async (status, body, text) => {
    session.answer = () => refusal(status, body);
    const dialog = await sendPassword();
    expect(dialog.alert()).toBe(text);
    expect(store()).toEqual({});
  });

  it('opens the page asked for once the PIN is set and the player is known', async () => {
    const dialog = await sendPassword();
    expect(dialog.page.querySelector('h2')?.textContent?.trim()).toBe('Ustaw pin');
    await dialog.pin('1234');
    expect(store()).toMatchObject({ pin: '1234' });
    expect(close).toHaveBeenCalledExactlyOnceWith('own');
    // The dialog is closed by now, yet the page has to wait until identify() makes the player
    // known.
    expect(changePage).not.toHaveBeenCalled();
    await identify();
    expect(changePage).toHaveBeenCalledExactlyOnceWith('/pl/ustawienia');
  });

  it('forgets the account at the third wrong PIN in a row, whatever was closed in between', async () => {
    const storage = TestBed.inject(LocalStorageService);
    storage.initialize('login-mobile');
    // Written before a dialog is shown, because LoginMobileComponent reads login and PIN into
    // signals while it is being built.
    storage.updateLocalStorage('login-mobile', { login: 'gracz', password: 'x', pin: '1234' });
    // Every try gets a new dialog that is destroyed afterwards, so the count can only survive in
    // the storage.
    const tryPin = async (pin: string) => {
      const dialog = await show(LoginMobileComponent);
      await dialog.pin(pin);
      const text = dialog.alert();
      dialog.destroy();
      return text;
    };
    expect(await tryPin('0000')).toBe('Zły kod pin.');
    // The right PIN sets the count back to 0. The three wrong ones after it count 1, 2 and 3, and
    // at 3 checkPin clears the store; the earlier '0000' does not add to them.
    expect(await tryPin('1234')).toBeUndefined();
    expect(session.logIn).toHaveBeenCalledExactlyOnceWith('gracz', 'x');
    expect(await tryPin('0001')).toBe('Zły kod pin.');
    expect(await tryPin('0002')).toBe('Zły kod pin.');
    expect(await tryPin('0003')).toBeUndefined();
    expect(store()).toEqual({});
  });

  it('asks again for a token, then leads on to the page', async () => {
    session.answer = () => of('ask_for_email_token');
    (await sendPassword()).destroy();
    const dialog = await show(TwoFactorAuthenticationComponent);
    // Types the token anew each time, as being asked again empties the field.
    const send = async (answer: () => Observable<string>) => {
      session.answer = answer;
      dialog.type('#token', '123456');
      await dialog.submit();
    };
    await dialog.submit();
    expect(dialog.alert()).toBe('Wymagane');
    expect(session.sendAuthorizationToken).not.toHaveBeenCalled();

    // Two messages come for the field; the second is the one expected on the page.
    await send(() => refusal(400, { errors: { email_token: ['Błąd', 'Nieprawidłowy kod.'] } }));
    expect(dialog.alert()).toBe('Nieprawidłowy kod.');
    await send(() => refusal(502, 'Bad gateway'));
    expect(dialog.alert()).toMatch(/^Wystąpiły przejściowe problemy/);

    // No error this time, only another request for a token: the alert and the field are emptied
    // and the dialog stays open.
    await send(() => of('ask_for_email_token'));
    expect(dialog.alert()).toBe('');
    expect(dialog.page.querySelector<HTMLInputElement>('#token')!.value).toBe('');
    expect(close).not.toHaveBeenCalled();

    await send(() => of('success'));
    await identify();
    expect(close).toHaveBeenCalledExactlyOnceWith('own');
    expect(changePage).toHaveBeenCalledExactlyOnceWith('/pl/ustawienia');
  });
});
