import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { EMPTY } from 'rxjs';
import { withoutKeys } from '../core/requests/command.fixture';
import { COMMAND_TIMEOUT } from '../core/requests/command';
import { userApiUrls } from '../core/requests/user-api-urls';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { WebsocketService } from '../core/live/websocket.service';
import { AuthorizationService } from './authorization.service';
import { Door } from './door/door.service';
import { waitAtDoor } from './door/wait-at-door.interceptor';
import { LoginService } from './login.service';
import { MobileAppAuthorizationService } from './mobile-app-authorization.service';

const nobody = { status: 'not_logged', login: '', user_type: 'p' };
const playerNamed = (login: string) => ({ status: 'logged', session: login, login, user_type: 'p' });
const terminal = { ...playerNamed('terminal-1'), user_type: 't' };

type Reply = [status: number, body: unknown];
const refusal: Reply = [406, { error_message: 'Nieprawidłowy login lub hasło.' }];

describe('who is logged in', () => {
  let login: LoginService;
  let session: AuthorizationService;
  let backend: HttpTestingController;
  const open = vi.fn();

  let door: Door;
  let dialog: AbortController;

  const start = () => {
    login = TestBed.inject(LoginService);
    session = TestBed.inject(AuthorizationService);
    door = TestBed.inject(Door);
    backend = TestBed.inject(HttpTestingController);
    vi.spyOn(login, 'getDeviceFingerPrintHash').mockResolvedValue('f');
  };

  beforeEach(() => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    withoutKeys();
    dialog = new AbortController();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(withInterceptors([waitAtDoor])),
        provideHttpClientTesting(),
        { provide: AuthorizationService, useExisting: MobileAppAuthorizationService },
        { provide: DialogOutletService, useValue: { open } },
        { provide: WebsocketService, useValue: { subscribe: vi.fn(), unsubscribe: vi.fn(), opened$: EMPTY } },
        { provide: Router, useValue: { events: EMPTY } },
      ],
    });
  });
  afterEach(() => vi.useRealTimers());

  const pass = (time = 0) => vi.advanceTimersByTimeAsync(time);
  const asked = (url: string) => backend.match(url).filter(({ cancelled }) => !cancelled);
  const reply = async (url: string, [status, body]: Reply) => {
    await pass();
    const requests = asked(url);
    expect(requests, url).toHaveLength(1);
    requests[0]!.flush(body as object, { status, statusText: 'so' });
    await pass();
  };
  const tell = (info: object) => reply(userApiUrls.infoUrl, [200, info]);
  const screen = () => session.username ?? 'nobody';
  const startWith = (info: object) => {
    start();
    return tell(info);
  };
  const logsOut = async (info: object) => {
    await tell(info);
    await reply(userApiUrls.logout, [200, {}]);
    await tell(nobody);
  };
  const otherTab = (transition: object | null, heartbeat = Date.now()) => {
    localStorage.setItem('door-pulse', String(heartbeat));
    if (transition) localStorage.setItem('door', JSON.stringify({ id: 'other', ...transition }));
    else localStorage.removeItem('door');
    dispatchEvent(new StorageEvent('storage', { key: 'door' }));
  };

  it.each<{ name: string; answer: Reply; there: object; ends?: boolean; result: object; shown?: string }>([
    { name: 'a wrong password', answer: refusal, there: nobody, result: { state: 'refused', status: 406 } },
    { name: 'a wrong password on a terminal', answer: refusal, there: terminal, result: { state: 'refused' } },
    ...(
      [
        [200, {}],
        [200, null],
        [429, 'slow down'],
        [403, null],
        [502, null],
      ] satisfies Reply[]
    ).map((answer) => ({
      name: `the odd answer ${answer[0]} ${JSON.stringify(answer[1])} to a login that got through`,
      answer,
      there: playerNamed('Gracz'),
      result: { state: 'done', answer: 'found' },
      shown: 'Gracz',
    })),
    { name: 'a login that the server never saw', answer: [502, null], there: nobody, result: { state: 'unknown' } },
    {
      name: 'a failed login while another account is open',
      answer: [502, null],
      there: playerNamed('premia'),
      ends: true,
      result: { state: 'unknown' },
    },
  ])('is settled after $name', async ({ answer, there, ends, result, shown = 'nobody' }) => {
    await startWith(nobody);
    const outcome = login.logIn(' gracz', 'x', dialog.signal);
    await tell(nobody);
    await reply(userApiUrls.login, answer);
    await pass(500);
    await tell(there);
    expect(await outcome).toMatchObject(result);
    await pass(500);
    if (ends) await logsOut(there);
    expect([screen(), door.isBusy]).toEqual([shown, false]);
    backend.expectNone(userApiUrls.logout);
  });

  it('is nobody when the next login begins: a player whom no screen shows is logged out first', async () => {
    await startWith(nobody);
    const outcome = login.logIn('gracz', 'wrong', dialog.signal);
    await logsOut(playerNamed('gracz'));
    await reply(userApiUrls.login, refusal);
    await tell(nobody);
    expect(await outcome).toMatchObject({ state: 'refused' });
    expect(screen()).toBe('nobody');
  });

  it.each<[object, unknown[] | undefined]>([
    [{ status: 'success', user: 'gracz' }, undefined],
    [{ status: 'register_personal' }, ['register-two-steps', { params: { hasLoggedIn: 'true' } }]],
    [{ status: 'ask_for_email_token', channel: 2 }, ['two-factor-authentication', { params: { type: '2' } }]],
  ])('is decided by the answer to the second step: %o', async (answer, opened) => {
    await startWith(nobody);
    const outcome = login.sendAuthorizationToken('12+3', dialog.signal);
    await tell(nobody);
    const sent = backend.expectOne(userApiUrls.checkTwoFactorAuthentication);
    expect(sent.request.body).toBe('email_token=12%2B3');
    sent.flush(answer);
    expect(await outcome).toEqual({ state: 'done', answer: (answer as { status: string }).status });
    expect(open.mock.calls).toEqual(opened ? [opened] : []);
    expect(!!session.isLoggedIn.value).toBe(!opened);
  });

  it.each<[string, (dialog: AbortSignal) => Promise<unknown>]>([
    [userApiUrls.login, (shown) => login.logIn('gracz', 'x', shown)],
    [userApiUrls.checkTwoFactorAuthentication, (shown) => login.sendAuthorizationToken('1', shown)],
    [userApiUrls.cashvioLoginUrl, (shown) => login.cashvioLogIn({}, shown)],
    [userApiUrls.remindPasswordUrl, (shown) => login.logInByReminderCode('1', shown)],
    [userApiUrls.smsVerification, (shown) => login.logInByRegistrationCode({ code: '1', telephone: '2' }, shown)],
  ])('is nobody after a login dialog was closed during %s, though the cookie has come', async (url, logIn) => {
    await startWith(nobody);
    const outcome = logIn(dialog.signal);
    await tell(nobody);
    const sent = backend.expectOne(url);
    dialog.abort();
    expect([await outcome, sent.cancelled]).toEqual([undefined, true]);

    session.refreshSession();
    await pass(499);
    expect(asked(userApiUrls.infoUrl)).toEqual([]);
    await pass(1);
    await logsOut(playerNamed('gracz'));
    await tell(nobody);
    expect([screen(), localStorage.getItem('door')]).toEqual(['nobody', null]);
  });

  it('is decided by the other tab if its login is the newer one', async () => {
    await startWith(nobody);
    const outcome = login.logIn('gracz', 'x', dialog.signal);
    await tell(nobody);
    const sent = backend.expectOne(userApiUrls.login);
    otherTab({ kind: 'in' });
    expect([await outcome, sent.cancelled]).toEqual([{ state: 'unknown' }, true]);
    dialog.abort();
    await pass(2_000);
    expect(asked(userApiUrls.infoUrl)).toEqual([]);
    otherTab(null);
    await tell(playerNamed('premia'));
    expect(screen()).toBe('premia');
  });

  it.each([
    { name: 'a reload', heartbeat: () => 0, after: 0 },
    { name: 'a crash', heartbeat: () => Date.now(), after: 5_000 },
  ])('is nobody after a login was interrupted by $name', async ({ heartbeat, after }) => {
    otherTab({ kind: 'in' }, heartbeat());
    start();
    await pass(after + 490);
    expect(asked(userApiUrls.infoUrl)).toEqual([]);
    await pass(20);
    await logsOut(playerNamed('gracz'));
    await tell(nobody);
    expect(screen()).toBe('nobody');
  });

  it('is still the cashier after a customer has cancelled his login, and what the cashier submitted meanwhile is then sent', async () => {
    await startWith(playerNamed('kasjer'));
    void login.logIn('gracz', 'x', dialog.signal);
    await tell(playerNamed('kasjer'));
    dialog.abort();
    TestBed.inject(HttpClient).post('/bet', {}, { withCredentials: true }).subscribe();
    await pass(500);
    backend.expectNone('/bet');
    await tell(playerNamed('kasjer'));
    backend.expectOne('/bet');
    expect(screen()).toBe('kasjer');
  });

  describe('after "Wyloguj"', () => {
    beforeEach(() => startWith(playerNamed('gracz')));

    it('is nobody as soon as an answer comes, and the logout is repeated if only a gateway has answered', async () => {
      const outcome = door.logOut();
      await reply(userApiUrls.logout, [200, {}]);
      expect([await outcome, session.isLoggedIn.value, door.isLoggingOut()]).toEqual([true, false, false]);
      await logsOut(playerNamed('gracz'));
      expect(screen()).toBe('nobody');
    });

    it('is nobody at once on an earlier page that the browser restores', () => {
      const bringBack = () => dispatchEvent(Object.assign(new Event('pageshow'), { persisted: true }));
      bringBack();
      expect(screen()).toBe('gracz');
      localStorage.setItem('login-of-all-tabs', '-');
      bringBack();
      expect([screen(), session.isLoggedIn.value]).toEqual(['nobody', false]);
    });

    it('is nobody after a lost answer', async () => {
      const outcome = door.logOut();
      await reply(userApiUrls.logout, [502, null]);
      await tell(nobody);
      expect([await outcome, session.isLoggedIn.value]).toEqual([true, false]);
    });

    it('is still the player when all tries to log him out have failed, and his bets were not sent meanwhile', async () => {
      const outcome = door.logOut();
      const refused = vi.fn();
      TestBed.inject(HttpClient).post('/bet', {}, { withCredentials: true }).subscribe({ error: refused });
      await reply(userApiUrls.logout, [502, null]);
      await tell({ status: 'error' });
      await pass(1_000);
      await reply(userApiUrls.logout, [502, null]);
      await tell(playerNamed('gracz'));
      await pass(COMMAND_TIMEOUT);
      expect([await outcome, session.isLoggedIn.value, door.isLoggingOut()]).toEqual([false, true, false]);
      expect(refused).toHaveBeenCalledOnce();
      backend.expectNone('/bet');
    });

    it.each([
      { ends: { kind: 'tidy' }, isLoggedIn: false },
      { ends: { kind: 'stayed' }, isLoggedIn: true },
    ])('in another tab depends on how that logout ends: $ends.kind', ({ ends, isLoggedIn }) => {
      otherTab({ kind: 'out' });
      expect(door.isLoggingOut()).toBe(true);
      otherTab(ends);
      expect([door.isLoggingOut(), session.isLoggedIn.value]).toEqual([false, isLoggedIn]);
    });
  });
});
