/*
 * Runs the session service against a fake HTTP backend, fake timers and fake dialogs, socket and
 * router. Creating the service sends the first request for the user info, so a test usually begins
 * by answering it; a player in the answer leads to session checks, balance requests and a live
 * channel. The backend holds a request until the test answers it, which lets a test choose the
 * order of answers and failures. Time moves only when a test advances it, so retries and polling
 * can be counted exactly.
 */
import { provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { DefaultUrlSerializer, NavigationEnd, Router } from '@angular/router';
import { Subject } from 'rxjs';
import { environment } from '../environments/environment';
import type { BalanceInfo, UserInfo } from '../records/session.model';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { VisibilityService } from '../core/live/visibility.service';
import { WebsocketService } from '../core/live/websocket.service';
import { CommonModalService } from '../core/messages/common-modal.service';
import { requestPipeline } from '../core/requests/request-pipeline';
import { AuthorizationService } from './authorization.service';
import { MobileAppAuthorizationService } from './mobile-app-authorization.service';
import { PlayerSession } from './player-session';
import { renewToken } from './renew-token.interceptor';

const { userApi, walletApi } = environment.gatewaysUrl;
const INFO = `${userApi}user/info/`;
const CHANGE = `${userApi}user/change_password/`;
const CHECK = `${userApi}user/check-session/`;
/**
 * `expectOne` compares a text with the whole address, so the query belongs to the constant.
 */
const BALANCE = `${walletApi}api/user/get-balance/?product_type=sportsbook`;

/**
 * A player whose data ask for no dialog. The tests that expect no opened dialog rely on this.
 */
const player: UserInfo = {
  status: 'logged',
  session: 's1',
  csrf_token: 't',
  country: 'PL',
  login: 'gracz',
  user_type: 'p',
  terms_version: '3',
  gdpr_agreements: true,
  has_limits: true,
};
const money: BalanceInfo = {
  balance: 500,
  bonus_balance: 0,
  bonus_part: 0,
  real_part: 500,
  currency: 'PLN',
  points: 0,
};

/**
 * Keeps the name of the open dialog in `current`, from which the fake router below builds its
 * address.
 */
class FakeDialogs {
  current?: string;
  readonly opened: unknown[] = [];
  open(route: string, options?: object) {
    this.current = route;
    // A route without options is stored as a plain text, so comparing with a text also proves that
    // no options were passed.
    this.opened.push(options ? [route, options] : route);
    return Promise.resolve(true);
  }
  close() {
    this.current = undefined;
    return Promise.resolve(true);
  }
}

describe('session', () => {
  let session: AuthorizationService;
  let backend: HttpTestingController;
  let dialogs: FakeDialogs;
  const navigations = new Subject<unknown>();
  // Outlives a single test, so `beforeEach` has to clear the calls recorded here.
  const socket = { subscribe: vi.fn(), unsubscribe: vi.fn(), opened$: new Subject<void>() };
  const shownError = vi.fn();

  beforeEach(() => {
    // Comes before the service is created, so that the timers it starts are fake from the
    // beginning.
    vi.useFakeTimers();
    vi.clearAllMocks();
    dialogs = new FakeDialogs();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(withInterceptors([renewToken, ...requestPipeline])),
        provideHttpClientTesting(),
        { provide: AuthorizationService, useExisting: MobileAppAuthorizationService },
        { provide: DialogOutletService, useValue: dialogs },
        { provide: WebsocketService, useValue: socket },
        { provide: CommonModalService, useValue: { error: shownError } },
        {
          provide: Router,
          useValue: {
            events: navigations,
            navigated: true,
            currentNavigation: () => null,
            // Ignores its argument. With `current` set to "reality-check" it returns the tree of
            // `/pl(modal:reality-check)`, so an open dialog appears in the outlet `modal`.
            parseUrl: () => new DefaultUrlSerializer().parse(dialogs.current ? `/pl(modal:${dialogs.current})` : '/pl'),
          },
        },
      ],
    });
    session = TestBed.inject(AuthorizationService);
    backend = TestBed.inject(HttpTestingController);
  });
  afterEach(() => vi.useRealTimers());

  // `expectOne` throws unless exactly one matching request is open, so each use also checks that
  // the info was asked for once.
  const answerInfo = (info: Partial<UserInfo> = {}) => backend.expectOne(INFO).flush({ ...player, ...info });
  // Advancing by 0 ms runs the timers that are already due and lets pending promises continue.
  const settle = () => vi.advanceTimersByTimeAsync(0);
  // The first `settle` lets the request go out, the second lets the answer take effect.
  const answerBalance = async (info: Partial<BalanceInfo> = {}) => {
    await settle();
    backend.expectOne(BALANCE).flush({ ...money, ...info });
    await settle();
  };

  it('emits only once that nobody is logged in, also on the phone', () => {
    const emitted: unknown[] = [];
    session.isLoggedIn.subscribe((isLoggedIn) => emitted.push(isLoggedIn));
    answerInfo({ status: 'not_logged', session: '' });
    session.refreshSession();
    answerInfo({ status: 'not_logged', session: '' });
    // `undefined` is the value before the first answer. The second "not_logged" changes nothing
    // and so emits nothing.
    expect(emitted).toEqual([undefined, false]);
    backend.expectNone(BALANCE);
  });

  it.each([{ status: 'not_logged' }, { status: 'logout', error_message: 'Konto jest zablokowane' }])(
    'doesn’t cancel the first request for the user info when the first session check finds nobody: %o',
    (said) => {
      // Takes the request of the service from `beforeEach` off the list; otherwise
      // `expectOne(INFO)` below would find two.
      backend.match(INFO);
      TestBed.runInInjectionContext(() => new AuthorizationService());
      backend.expectOne(CHECK).flush(said, { status: 403, statusText: 'refused' });
      // A cancelled request stays in the backend's list, so finding it isn't enough and the flag
      // is checked too.
      expect(backend.expectOne(INFO).cancelled).toBe(false);
      // Nobody was logged in, so even the row with an `error_message` shows nothing.
      expect(shownError).not.toHaveBeenCalled();
    },
  );

  it('retries the user info until the server answers, and at once when the connection is back', async () => {
    const fail = () => backend.expectOne(INFO).flush(null, { status: 503, statusText: '' });
    fail();
    await vi.advanceTimersByTimeAsync(2_000);
    fail();
    await vi.advanceTimersByTimeAsync(2_000);
    // The waits grow: 2 seconds were enough after the first failure but not after the second.
    backend.expectNone(INFO);
    // The reopened socket cuts the wait short, so the next request is there without advancing the
    // time.
    socket.opened$.next();
    fail();
    await vi.advanceTimersByTimeAsync(8_000);
    answerInfo();
    await vi.advanceTimersByTimeAsync(59_000);
    backend.expectNone(INFO);
    expect(session.isLoggedInAsPlayer()).toBe(true);
  });

  describe('a change that the server refuses because of its old token', () => {
    const refuse = () => backend.expectOne(CHANGE).flush(null, { status: 403, statusText: '' });
    const done = vi.fn();
    const failed = vi.fn();
    // Leaves each test at the point where the change was refused and the user info has been
    // requested for a new token.
    beforeEach(() => {
      answerInfo();
      session.changePassword({}).request({}).subscribe({ next: done, error: failed });
      refuse();
    });

    it('is sent again with a new token, once', () => {
      answerInfo({ csrf_token: 'new' });
      // This also takes the repeated request off the list. It stays unanswered, so `failed` can
      // only be called by the second change below.
      expect(backend.match(CHANGE).map(({ request }) => request.headers.get('X-CSRFToken'))).toEqual(['new']);
      session.changePassword({}).request({}).subscribe({ error: failed });
      refuse();
      answerInfo();
      // The repeated request is refused too. Now the error must reach the caller instead of
      // starting another round.
      refuse();
      expect(failed).toHaveBeenCalledOnce();
      backend.expectNone(INFO);
    });

    it('is not sent again in another player’s name', () => {
      // The answer names another login, so the waiting change fails instead of being sent with
      // that player's token.
      answerInfo({ login: 'nowy' });
      backend.expectNone(CHANGE);
      expect(failed).toHaveBeenCalledOnce();
    });
  });

  it('has the player’s balance and live channel until he logs out', async () => {
    answerInfo();
    await answerBalance();
    expect(session.isLoggedInAsPlayer()).toBe(true);
    expect(session.balance.value).toBe(500);
    expect(socket.subscribe).toHaveBeenCalledExactlyOnceWith('user', 's1');

    session.refreshSession();
    // The session id is still "s1", so the channel must not be subscribed a second time.
    answerInfo();
    expect(socket.subscribe).toHaveBeenCalledOnce();

    session.handleLogout();
    expect(session.isLoggedIn.value).toBe(false);
    expect(session.balance.value).toBeNull();
    expect(socket.unsubscribe).toHaveBeenCalledExactlyOnceWith('user', 's1');
  });

  const logged = { status: 'logged' };
  const gone = { status: 'not_logged' };
  // The columns are the name, the HTTP status of the session check (0 for no answer), its body,
  // the user info if the service asks for it, and whether the player stays logged in. `undefined`
  // as user info means that the service must not ask.
  it.each<[string, number, object | null, Partial<UserInfo> | undefined, boolean]>([
    ['a lost connection', 0, null, undefined, true],
    ['a server failure', 500, { status: 'error' }, undefined, true],
    ['a bare refusal, which the user info contradicts', 401, null, logged as Partial<UserInfo>, true],
    ['a bare refusal, which the user info confirms', 403, { detail: 'no' }, gone as Partial<UserInfo>, false],
    ['the word "not_logged"', 401, gone, undefined, false],
    ['the word "logout"', 401, { status: 'logout', error_message: 'Konto zablokowane' }, undefined, false],
  ])('ends only if the server says so: %s', async (_name, status, body, info, staysLoggedIn) => {
    answerInfo();
    await settle();
    const check = backend.expectOne(CHECK);
    // A lost connection has no response to flush, so status 0 is played as a network error.
    if (status) check.flush(body, { status, statusText: 'refused' });
    else check.error(new ProgressEvent('error'));
    if (info) answerInfo(info);
    backend.expectNone(INFO);
    expect([session.isLoggedIn.value, session.userType()]).toEqual(staysLoggedIn ? [true, 'p'] : [false, null]);
    if (body && 'error_message' in body)
      expect(shownError).toHaveBeenCalledExactlyOnceWith({ message: 'Konto zablokowane' }, true);
    else expect(shownError).not.toHaveBeenCalled();
    // A logout without a message opens one dialog. With a message, the error takes its place and
    // none opens.
    expect(dialogs.opened).toHaveLength(staysLoggedIn || shownError.mock.calls.length ? 0 : 1);
  });

  it('keeps polling the balance after lost and empty answers, one request at a time', async () => {
    answerInfo();
    await answerBalance();
    await vi.advanceTimersByTimeAsync(10_000);
    backend.expectOne(BALANCE).error(new ProgressEvent('error'));
    await vi.advanceTimersByTimeAsync(10_000);
    // An empty answer carries no balance, so the last known 500 must stay.
    backend.expectOne(BALANCE).flush({});
    expect(session.balance.value).toBe(500);
    // Starting the polling again must not add a second series beside the running one.
    session.intervalBalanceRequest();
    // Three rounds of 10 seconds fit into this time, but the unanswered request holds back the
    // next ones.
    await vi.advanceTimersByTimeAsync(35_000);
    expect([backend.match(BALANCE).length, backend.match(CHECK).length]).toEqual([1, 1]);
  });

  // `session` is assigned only in `beforeEach`, after this table is built, so the rows wrap their
  // calls in functions.
  it.each([
    { name: 'a logout', leave: () => session.logoutWithoutHttp(), after: { balance: null, username: undefined } },
    {
      name: 'another login',
      leave: () => session.enter('nowy'),
      after: { balance: null, username: 'nowy' },
    },
    {
      name: 'another account in the same browser',
      leave: () => {
        session.refreshSession();
        answerInfo({ login: 'nowy', session: 's2' });
      },
      after: { balance: null, username: 'nowy' },
    },
  ])('keeps nothing of a player after $name', async ({ leave, after }) => {
    const own = TestBed.inject(PlayerSession).state('nothing');
    const reality_check = { played_hours: 1, bets: 2, wins: 1, sum: 10 };
    answerInfo();
    await answerBalance({ bonus_balance: 20, reality_check });
    own.set('a coupon');
    // Puts a balance request of the old player on its way, so that he leaves while it is
    // unanswered.
    await vi.advanceTimersByTimeAsync(10_000);
    const late = backend.expectOne(BALANCE);

    leave();
    // Checked right after leaving, with no time passing: a late answer would otherwise put the old
    // balance into the next session.
    expect(late.cancelled).toBe(true);
    expect({ balance: session.balance.value, username: session.username }).toEqual(after);
    expect([session.bonusBalance.value, session.getRealityCheckData(), own()]).toEqual([
      undefined,
      undefined,
      'nothing',
    ]);
    // Leaving resets the state to its initial value but doesn't detach it; the same object serves
    // the next player.
    own.set('of the next one');
    expect(own()).toBe('of the next one');
    await settle();
    expect(backend.match(BALANCE)).toHaveLength(session.isLoggedIn.value ? 1 : 0);
  });

  it('recognises a player however the server spells his login', () => {
    answerInfo({ status: 'not_logged' });
    session.enter('Gracz');
    const own = TestBed.inject(PlayerSession).state('nothing');
    own.set('a coupon');
    // The server answers with "gracz" after "Gracz" was entered. Only the case differs, so this is
    // no change of player and his state survives.
    answerInfo();
    expect(own()).toBe('a coupon');
  });

  it('opens the dialogs that the user info and the balance ask for, one by one and in a fixed order', async () => {
    const reality_check = { played_hours: 1, bets: 2, wins: 1, sum: 10 };
    answerInfo();
    await answerBalance({ reality_check, confirm_limits: [{ pk: 1, type: 'deposit', period: 'D', value: 5 }] });
    expect(dialogs.opened).toEqual(['confirm-limits-modal']);
    // A navigation ends while the first dialog is still in the address, so the second one has to
    // wait.
    navigations.next(new NavigationEnd(1, '', ''));
    dialogs.current = undefined;
    // With the dialog gone from the address, the end of this navigation lets the next one open,
    // after a short delay.
    navigations.next(new NavigationEnd(2, '', ''));
    await vi.advanceTimersByTimeAsync(50);
    expect(dialogs.opened).toEqual(['confirm-limits-modal', 'reality-check']);

    session.refreshSession();
    answerInfo({ accept_new_terms: true });
    expect(session.checkNewTermsHasBeenAccepted()).toBe(false);
    // Takes effect locally, before the server has sent new user info.
    session.setNewTermsAsAccepted();
    expect(session.checkNewTermsHasBeenAccepted()).toBe(true);
  });

  it.each(['answered', 'refused'])('reads the balance six more times after a login (requests are %s)', async (how) => {
    session.enter('gracz');
    await answerBalance();
    let reads = 0;
    // Stops after 9 seconds, before a regular poll at 10 seconds could add to the count.
    for (let second = 0; second < 9; second++) {
      await vi.advanceTimersByTimeAsync(1_000);
      for (const read of backend.match(BALANCE)) {
        reads++;
        if (how === 'answered') read.flush(money);
        else read.flush(null, { status: 503, statusText: '' });
      }
      await settle();
    }
    // The read that `answerBalance` served isn't counted. Refusals neither end the series nor
    // lengthen it.
    expect(reads).toBe(6);
  });

  it('checks the session but doesn’t read the balance while the page is hidden', async () => {
    answerInfo();
    await answerBalance();
    const show = (isShown: boolean) => {
      // Replaces the getter and then sends the event by hand, as a browser would do when the tab
      // changes.
      vi.spyOn(document, 'hidden', 'get').mockReturnValue(!isShown);
      document.dispatchEvent(new Event('visibilitychange'));
    };
    const visibility = TestBed.inject(VisibilityService);
    expect(visibility.visibilityChangeSubject$.value).toBe(true);
    show(false);
    let checks = 0;
    // Goes in steps of a second because a check must be answered before the next one follows; one
    // jump of 120 seconds would leave the first one open.
    for (let second = 0; second < 120; second++) {
      await vi.advanceTimersByTimeAsync(1_000);
      for (const check of backend.match(CHECK)) {
        check.flush({});
        checks++;
      }
    }
    expect(checks).toBeGreaterThanOrEqual(2);
    backend.expectNone(BALANCE);
    // `answerBalance` advances the time by 0 ms only, so the balance must be requested as soon as
    // the page is visible.
    show(true);
    await answerBalance();
  });
});
