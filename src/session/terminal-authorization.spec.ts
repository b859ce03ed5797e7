import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { EMPTY, of } from 'rxjs';
import { config } from '../environments/config';
import { environment } from '../environments/environment';
import { terminalHost } from '../native/terminal-host';
import { AppType } from '../records/app.enums';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { WebsocketService } from '../core/live/websocket.service';
import { SnackbarService } from '../core/messages/snackbar.service';
import { Command } from '../core/requests/command';
import { withoutKeys } from '../core/requests/command.fixture';
import { userApiUrls } from '../core/requests/user-api-urls';
import { SettingsService } from '../core/sportsbook/settings.service';
import { Door } from './door/door.service';
import { PlayerSession } from './player-session';
import { DisplayLink } from './ports';
import { TerminalAuthorizationService } from './terminal-authorization.service';

const { userApi, sportsBookApi } = environment.gatewaysUrl;
const AUTH = `${sportsBookApi}_api/v1/auth/terminal/`;

describe('shop terminal', () => {
  const send = vi.fn();
  let backend: HttpTestingController;

  const start = (terminalSerialNumber: string, autoAuthentication = true) => {
    const settings = { terminalSerialNumber, getSettings: async () => ({ terminal: { autoAuthentication } }) };
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: SettingsService, useValue: settings },
        { provide: DisplayLink, useValue: { send } },
        { provide: DialogOutletService, useValue: { open: vi.fn() } },
        { provide: WebsocketService, useValue: { subscribe: vi.fn(), unsubscribe: vi.fn(), opened$: EMPTY } },
        { provide: Router, useValue: { events: EMPTY } },
      ],
    });
    backend = TestBed.inject(HttpTestingController);
    return TestBed.inject(TerminalAuthorizationService);
  };
  const settle = () => new Promise((resolve) => setTimeout(resolve));
  const answerInfo = async (info: object) => {
    const [asked] = backend.match(userApiUrls.infoUrl).filter(({ cancelled }) => !cancelled);
    asked!.flush({ session: 's', ...info });
    await settle();
  };
  const answerAuth = async () => {
    backend.expectOne(`${AUTH}generate-token/`).flush('"token"');
    await settle();
    backend.expectOne(AUTH).flush({ type: 'terminal' });
  };

  const logIn = () => {
    const onAnswer = () => (TestBed.inject(TerminalAuthorizationService).enter('premia'), true);
    const way = { command: new Command(() => of({})), found: () => undefined, onAnswer };
    return TestBed.inject(Door).logIn(way, new AbortController().signal);
  };

  beforeEach(() => {
    send.mockClear();
    terminalHost.TerminalSignedId = (token: string) => ({ signed_data: token, signature: 'ab' });
  });
  afterEach(() => {
    delete terminalHost.TerminalSignedId;
    vi.useRealTimers();
  });

  it.each([
    ['terminal-1', true, 1],
    ['terminal-1', false, 0],
    ['x-kioskdesk7', true, 0],
    ['x-KioskDesk7', true, 1],
  ])('with serial number %s and automatic login %s logs itself in %s times', async (serial, isAutomatic, logins) => {
    start(serial, isAutomatic);
    await answerInfo({ status: 'not_logged' });
    expect(backend.match(`${AUTH}generate-token/`)).toHaveLength(logins);
  });

  it.each(['two-factor-authentication', 'register-two-steps'])(
    'doesn’t log itself in while a customer is in the dialog %s',
    async (current) => {
      start('terminal-1');
      Object.assign(TestBed.inject(DialogOutletService), { current });
      await answerInfo({ status: 'not_logged' });
      backend.expectNone(`${AUTH}generate-token/`);
    },
  );

  it('logs itself in again after the server has ended its session', async () => {
    const session = start('terminal-1');
    await answerInfo({ status: 'not_logged' });
    await answerAuth();
    expect(session.isLoggedInAsTerminal()).toBe(true);

    await settle();
    backend
      .expectOne(`${userApi}user/check-session/`)
      .flush({ status: 'not_logged' }, { status: 401, statusText: 'refused' });
    await settle();
    expect(session.isLoggedIn.value).toBe(false);
    await answerAuth();
    expect(session.isLoggedInAsTerminal()).toBe(true);
  });

  it.each(['token', 'login'])(
    'tries again at once after a lost answer to its %s, and after a second one a minute later',
    async (lost) => {
      withoutKeys();
      vi.useFakeTimers({ shouldAdvanceTime: true });
      const session = start('terminal-1');
      for (let tries = 0; tries < 2; tries++) {
        await answerInfo({ status: 'not_logged' });
        const token = backend.expectOne(`${AUTH}generate-token/`);
        if (lost === 'login') token.flush('"token"');
        await settle();
        (lost === 'login' ? backend.expectOne(AUTH) : token).error(new ProgressEvent('error'));
      }
      backend.expectNone(userApiUrls.infoUrl);
      await vi.advanceTimersByTimeAsync(session.REFRESH_SESSION_INTERVAL);
      await answerInfo({ status: 'not_logged' });
      await answerAuth();
      expect(session.isLoggedInAsTerminal()).toBe(true);
    },
  );

  it('shows the logout button to a player who has logged in on it', async () => {
    const session = start('terminal-1', false);
    await answerInfo({ status: 'not_logged' });
    let canLogOut = false;
    session.canShowLogoutButton.subscribe((isShown) => (canLogOut = isShown));
    session.enter('gracz');
    await answerInfo({ status: 'logged', user_type: 'p', login: 'gracz' });
    TestBed.tick();
    expect(canLogOut).toBe(true);
  });

  describe('that was switched off while somebody was logged in', () => {
    const { app } = config;
    let session: TerminalAuthorizationService;
    let customer: { status: string; user_type: string; login: string };
    /** Imitates a server that refuses every logout for `time` milliseconds. Returns the number of refused logouts. */
    const refuseLogouts = async (time: number) => {
      let logouts = 0;
      for (let passed = 0; passed < time; passed += 1_000) {
        for (const info of backend.match(userApiUrls.infoUrl)) if (!info.cancelled) info.flush(customer);
        for (const logout of backend.match(userApiUrls.logout)) {
          logout.flush(null, { status: 502, statusText: '' });
          logouts++;
        }
        await vi.advanceTimersByTimeAsync(1_000);
        expect(session.isLoggedIn.value).toBeFalsy();
      }
      return logouts;
    };

    beforeEach(() => {
      vi.useFakeTimers({ shouldAdvanceTime: true });
      sessionStorage.clear();
      config.app = AppType.terminal;
      customer = { status: 'logged', user_type: 'p', login: 'gracz' };
      session = start('terminal-1');
    });
    afterEach(() => void (config.app = app));

    it.each(['p', 'm'])(
      'never shows that user (%s), however long his logout fails, and then logs itself in',
      async (type) => {
        customer.user_type = type;
        const begun = vi.fn();
        TestBed.inject(PlayerSession).left$.subscribe(begun);
        expect(await refuseLogouts(2 * session.REFRESH_SESSION_INTERVAL)).toBeGreaterThan(2);
        // Simulates a reload: the former customer must not be shown after that, either.
        TestBed.resetTestingModule();
        session = start('terminal-1');
        TestBed.inject(PlayerSession).left$.subscribe(begun);
        expect(await refuseLogouts(3_000)).toBeGreaterThan(0);
        await vi.advanceTimersByTimeAsync(4_000);
        await answerInfo({ status: 'not_logged' });
        await answerInfo({ status: 'not_logged' });
        await answerAuth();
        expect(session.isLoggedInAsTerminal()).toBe(true);
        expect(begun, 'what the last customer has picked goes').toHaveBeenCalledOnce();
      },
    );

    it('leaves the next customer logged in', async () => {
      await refuseLogouts(1_000);
      const result = logIn();
      await vi.advanceTimersByTimeAsync(500);
      await answerInfo({ status: 'not_logged' });
      await result;
      await answerInfo({ ...customer, login: 'premia' });
      await vi.advanceTimersByTimeAsync(10_000);
      backend.expectNone(userApiUrls.logout);
      expect(session.isLoggedInAsPlayer()).toBe(true);
    });
  });

  it('cancels its own login when a customer logs in', async () => {
    const session = start('terminal-1');
    await answerInfo({ status: 'not_logged' });
    backend.expectOne(`${AUTH}generate-token/`).flush('"token"');
    await settle();
    const own = backend.expectOne(AUTH);
    void logIn();
    expect(own.cancelled).toBe(true);
    session.terminalAuth('t');
    backend.expectNone(`${AUTH}generate-token/`);
  });

  it.each([
    { name: 'x-kioskdesk1', opens: true },
    { name: 'x-kioskdesk1', over: 'register-five-steps', opens: false },
    { name: 'terminal-1', opens: false },
  ])(
    'opens the login at $name when a cashier’s session has ended (open dialog: $over): $opens',
    async ({ name, over, opens }) => {
      const { app } = config;
      config.app = AppType.terminal;
      sessionStorage.setItem('terminalHasBegun', 'true');
      const session = start(name);
      const dialogs = Object.assign(TestBed.inject(DialogOutletService), { current: over });
      const show = vi.spyOn(TestBed.inject(SnackbarService), 'show');
      await answerInfo({ status: 'logged', user_type: 'm', login: 'kasjer' });
      await answerAuth();
      expect(session.isLoggedInAsMerchant()).toBe(true);
      await answerInfo({ status: 'not_logged' });
      config.app = app;
      expect(dialogs.open).toHaveBeenCalledTimes(opens ? 1 : 0);
      expect(show).toHaveBeenCalledTimes(over ? 1 : 0);
    },
  );

  it('shows the logout button to a cashier whose device was refused', async () => {
    const session = start('terminal-1', false);
    let canLogOut = false;
    session.canShowLogoutButton.subscribe((isShown) => (canLogOut = isShown));
    await answerInfo({ status: 'not_logged' });
    session.enter('kasjer');
    await answerInfo({ status: 'logged', user_type: 'm', login: 'kasjer' });
    backend.expectOne(`${AUTH}generate-token/`).flush('"token"');
    await settle();
    backend.expectOne(AUTH).flush({ detail: 'unknown' }, { status: 403, statusText: 'refused' });
    await settle();
    expect([session.userType(), canLogOut]).toEqual([null, true]);
  });

  it('becomes a till when a cashier logs in, and switches its top display back to the video when he logs out', async () => {
    const session = start('terminal-1');
    await answerInfo({ status: 'logged', user_type: 'm' });
    await answerAuth();
    expect(session.isLoggedInAsMerchant()).toBe(true);
    session.handleLogout();
    expect(send).toHaveBeenCalledExactlyOnceWith('{"action":"video"}');
  });
});
