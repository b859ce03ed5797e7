import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { EMPTY } from 'rxjs';
import { withoutKeys } from '../core/requests/command.fixture';
import { userApiUrls } from '../core/requests/user-api-urls';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { WebsocketService } from '../core/live/websocket.service';
import { AuthorizationService } from './authorization.service';
import { LoginService } from './login.service';
import { MobileAppAuthorizationService } from './mobile-app-authorization.service';

const nobody = { status: 'not_logged', login: '', user_type: 'p' };
const playerNamed = (login: string) => ({ status: 'logged', session: login, login, user_type: 'p' });
const terminal = { ...playerNamed('terminal-1'), user_type: 't' };

/** A reply of the server, by status and body. */
type Reply = [status: number, body: unknown];
const refusal: Reply = [406, { error_message: 'Nieprawidłowy login lub hasło.' }];

describe('who is logged in', () => {
  let login: LoginService;
  let session: AuthorizationService;
  let backend: HttpTestingController;
  const open = vi.fn();

  beforeEach(() => {
    withoutKeys();
    vi.useFakeTimers();
    vi.clearAllMocks();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: AuthorizationService, useExisting: MobileAppAuthorizationService },
        { provide: DialogOutletService, useValue: { open } },
        { provide: WebsocketService, useValue: { subscribe: vi.fn(), unsubscribe: vi.fn(), opened$: EMPTY } },
        { provide: Router, useValue: { events: EMPTY } },
      ],
    });
    login = TestBed.inject(LoginService);
    session = TestBed.inject(AuthorizationService);
    backend = TestBed.inject(HttpTestingController);
    vi.spyOn(login, 'getDeviceFingerPrintHash').mockResolvedValue('f');
  });
  afterEach(() => vi.useRealTimers());

  const reply = async (url: string, [status, body]: Reply) => {
    await vi.advanceTimersByTimeAsync(0);
    backend.expectOne(url).flush(body as object, { status, statusText: 'so' });
    await vi.advanceTimersByTimeAsync(0);
  };
  const tell = (info: object) => reply(userApiUrls.infoUrl, [200, info]);
  const screen = () => session.username ?? 'nobody';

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
    await tell(nobody);
    const told = login.logIn(' gracz', 'x');
    await tell(nobody);
    await reply(userApiUrls.login, answer);
    await tell(there);
    if (ends) await reply(userApiUrls.logout, [200, {}]);
    expect(await told).toMatchObject(result);
    expect(screen()).toBe(shown);
    backend.expectNone(userApiUrls.logout);
  });

  it('is nobody of the last player’s when the next one begins to log in', async () => {
    await tell(nobody);
    const told = login.logIn('gracz', 'wrong');
    await tell(playerNamed('gracz'));
    await reply(userApiUrls.logout, [200, {}]);
    await reply(userApiUrls.login, refusal);
    await tell(nobody);
    expect(await told).toMatchObject({ state: 'refused' });
    expect(screen()).toBe('nobody');
  });

  it.each<[object, unknown[] | undefined]>([
    [{ status: 'success', user: 'gracz' }, undefined],
    [{ status: 'register_personal' }, ['register-two-steps', { params: { hasLoggedIn: 'true' } }]],
    [{ status: 'ask_for_email_token', channel: 2 }, ['two-factor-authentication', { params: { type: '2' } }]],
  ])('is told by the answer %o', async (answer, opened) => {
    const told = login.sendAuthorizationToken('12+3');
    const sent = backend.expectOne(userApiUrls.checkTwoFactorAuthentication);
    expect(sent.request.body).toBe('email_token=12%2B3');
    sent.flush(answer);
    expect(await told).toEqual({ state: 'done', answer: (answer as { status: string }).status });
    expect(open.mock.calls).toEqual(opened ? [opened] : []);
    expect(!!session.isLoggedIn.value).toBe(!opened);
  });

  it.each<{ name: string; answer: Reply; there: Reply; isOut: boolean }>([
    { name: 'a lost answer', answer: [502, null], there: [200, nobody], isOut: true },
    { name: 'an answer without a logout', answer: [200, {}], there: [200, playerNamed('gracz')], isOut: false },
    { name: 'a failure of both', answer: [502, null], there: [403, null], isOut: false },
    { name: 'an answer that nobody confirms', answer: [200, {}], there: [502, null], isOut: true },
    { name: "a gateway's record for both", answer: [502, null], there: [200, { status: 'error' }], isOut: false },
  ])('is nobody after a logout with $name: $isOut', async ({ answer, there, isOut }) => {
    await tell(playerNamed('gracz'));
    const told = login.logOut();
    await reply(userApiUrls.logout, answer);
    await reply(userApiUrls.infoUrl, there);
    expect(await told).toBe(isOut);
    expect(session.isLoggedIn.value).toBe(!isOut);
  });
});
