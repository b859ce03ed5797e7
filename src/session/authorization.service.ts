import { formatDate } from '@angular/common';
import { HttpErrorResponse } from '@angular/common/http';
import { Injector, Service, inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import {
  BehaviorSubject,
  type Observable,
  Subscription,
  catchError,
  distinctUntilChanged,
  filter,
  first,
  from,
  interval,
  map,
  of,
  pairwise,
  retry,
  skip,
  startWith,
  switchMap,
  takeUntil,
  tap,
  throwError,
} from 'rxjs';
import { config } from '../environments/config';
import { environment } from '../environments/environment';
import { GetInfoStatus, LoginStatus, UserType } from '../records/account.enums';
import { AppType, Device, DisplayKind } from '../records/app.enums';
import type {
  BalanceInfo,
  LoginAnswer,
  RealityCheckData,
  SignedId,
  TerminalAuthResponse,
  UserApiError,
  UserInfo,
} from '../records/session.model';
import { AppTypeService } from '../core/device/app-type.service';
import { DeviceTypeService } from '../core/device/device-type.service';
import { HelperService } from '../core/device/helper.service';
import { withoutDialog } from '../core/dialogs/dialog-address';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { VisibilityService } from '../core/live/visibility.service';
import { WebsocketService } from '../core/live/websocket.service';
import { CommonModalService } from '../core/messages/common-modal.service';
import { CsrfTokenInterceptor } from '../core/requests/csrf-token.interceptor';
import { userApiUrls } from '../core/requests/user-api-urls';
import { patience } from '../core/sportsbook/patience';
import { BalanceService } from './balance.service';
import { CompulsoryDialogs } from './compulsory-dialogs.service';
import { PlayerSession } from './player-session';
import { DisplayLink, EarlyCashoutSource } from './ports';
import { signWithSha1 } from './rsa';
import { SharedLogin } from './shared-login.service';
import { UserServiceCalls } from './user-service-calls';

const { userApi } = environment.gatewaysUrl;
const EARLY_CASHOUT_INTERVAL = 30_000;

/**
 * The one holder of the session: who is logged in, as what, and the money shown. `TerminalAuthorizationService` extends
 * it, and `MobileAppAuthorizationService` that one; they replace these steps:
 *
 * | step                                             | replaced by     | because                                              |
 * | ------------------------------------------------ | --------------- | ---------------------------------------------------- |
 * | `initCheckSession`                               | terminal        | it stays on one page for hours and asks at intervals |
 * | `handleGetInfoLoggedResponse`                    | terminal        | a new cashier's device proves itself first           |
 * | `handleGetInfoNotLoggedResponse`, `handleLogout` | terminal, phone | a terminal logs itself in, a phone waits             |
 * | `mapNewTerminal`                                 | terminal, phone | players' browsers have no key to register            |
 * | `terminalAuth`, `getSignedId`                    | phone           | it signs by itself, without a host program           |
 * | `needsTerminalAuth`, `handleTerminalAuthError`   | phone           | only a cashier's is mapped, on a page of its own     |
 */
@Service()
export class AuthorizationService extends UserServiceCalls {
  readonly GET_BALANCE_INTERVAL: number = 10_000;

  protected readonly router = inject(Router);
  protected readonly deviceTypeService = inject(DeviceTypeService);
  private readonly money = inject(BalanceService);
  private readonly playerSession = inject(PlayerSession);
  private readonly sharedLogin = inject(SharedLogin);
  private readonly tokens = inject(CsrfTokenInterceptor);
  private readonly dialogs = inject(DialogOutletService);
  private readonly compulsoryDialogs = inject(CompulsoryDialogs);
  private readonly commonModalService = inject(CommonModalService);
  private readonly websocketService = inject(WebsocketService);
  private readonly helperService = inject(HelperService);
  /** Features behind the ports need the session themselves, so they are asked for when used. */
  private readonly injector = inject(Injector);

  /** Unset counts as logged out. Equal values are repeated on purpose: each restarts the polls. */
  readonly isLoggedIn = new BehaviorSubject<boolean | undefined>(undefined);
  userType: UserType | null = null;
  username?: string;
  sessionId?: string;
  readonly infoResponseSubject$ = new BehaviorSubject<UserInfo | undefined>(undefined);
  readonly infoErrorResponseSubject$ = new BehaviorSubject<unknown>(undefined);
  readonly userCountrySubject$ = new BehaviorSubject<string | null | undefined>(undefined);
  readonly lastLoginAt$ = new BehaviorSubject<string | undefined>(undefined);
  readonly balanceSource = this.money.balanceSource;
  readonly balance = this.money.balance;
  readonly bonusBalance = this.money.bonusBalance;
  readonly bonusPart = this.money.bonusPart;
  readonly bonusRealPart = this.money.bonusRealPart;
  readonly currency = this.money.currency;
  readonly points = this.money.points;
  readonly confirmLimits = this.compulsoryDialogs.confirmLimits;
  readonly terminalAuthResponse$ = new BehaviorSubject<TerminalAuthResponse | undefined>(undefined);
  readonly terminalAuthErrorResponse$ = new BehaviorSubject<UserApiError | undefined>(undefined);
  /** Status of the last login answer: the login dialogs decide by it what is kept. */
  lastLoginStatus?: LoginAnswer['status'];

  private readonly hasReturned = inject(VisibilityService).isAppActive().pipe(skip(1), filter(Boolean));
  protected forceNeedsTerminalAuth = false;
  private infoRead = Subscription.EMPTY;
  private sessionCheck = Subscription.EMPTY;

  constructor() {
    super();
    // Before anybody else hears of the logout.
    this.isLoggedIn.pipe(pairwise()).subscribe(([was, is]) => {
      if (was && !is) this.playerSession.change();
    });
    this.playerSession.changed$.subscribe(() => this.forgetPlayer());
    this.sharedLogin.changed$.subscribe(() => this.followOtherTab());
    this.playerSession.unseenChange$.subscribe(() => this.refreshSession());
    this.initCheckSession();
    this.refreshSession();
    this.money.poll(this.isLoggedIn, this.GET_BALANCE_INTERVAL, () => this.getBalance());
    this.isLoggedIn.pipe(filter((isLoggedIn) => !isLoggedIn)).subscribe(() => this.userCountrySubject$.next(null));
    this.initEarlyCashoutCounterInterval();
  }

  isLoggedInAsPlayer(): boolean {
    return this.isLoggedInAs(UserType.player);
  }
  isLoggedInAsMerchant(): boolean {
    return this.isLoggedInAs(UserType.merchant);
  }
  isLoggedInAsTerminal(): boolean {
    return this.isLoggedInAs(UserType.terminal);
  }
  get lastBalanceValue(): number | undefined {
    return this.balance.value ?? undefined;
  }
  getUserCountry(): Observable<string | null | undefined> {
    return this.userCountrySubject$.asObservable();
  }
  emitLoginChange(isLoggedIn: boolean): void {
    if (this.isLoggedIn.value !== isLoggedIn) this.isLoggedIn.next(isLoggedIn);
  }

  get newTermsAccepted(): boolean {
    return !this.compulsoryDialogs.isDue('accept-new-terms');
  }
  checkNewTermsHasBeenAccepted(): boolean {
    return !this.isLoggedInAsPlayer() || this.newTermsAccepted;
  }
  setNewTermsAsAccepted(): void {
    this.compulsoryDialogs.settle('accept-new-terms');
  }
  /** The page that calls this calls `enableNewTermsModal` when it closes. */
  disableNewTermsModal(): void {
    this.compulsoryDialogs.restTerms();
  }
  enableNewTermsModal(): void {
    this.compulsoryDialogs.resumeTerms();
  }

  setUpPinAfterLogin(isWanted = true): void {
    this.compulsoryDialogs.wantPinSetUp(isWanted);
  }
  validatePin(text: string): boolean {
    return /^[0-9]{4}$/.test(text);
  }

  /** The stored record leaves with its first reader. */
  getRealityCheckData(): RealityCheckData | undefined {
    return this.compulsoryDialogs.takeRealityCheck();
  }

  /** True only for a finished login; an error answer passes to the caller. */
  logIn(login: string, password: string): Observable<boolean> {
    return this.getDeviceFingerPrintHash().pipe(
      switchMap((fingerprint) => {
        this.sharedLogin.doubt();
        const body = this.httpUserManagerService.createUrlEncoding({ login, password, fingerprint });
        const answer = this.httpUserManagerService.postNow<LoginAnswer>(`${userApi}user/login/`, body);
        return this.tokens.hasToken ? answer : this.getInfo().pipe(switchMap(() => answer));
      }),
      catchError((failure: unknown) => this.findLostLogin(failure)),
      map((answer) => this.handleLogIn(answer)),
    );
  }

  sendAuthorizationToken(code: string): Observable<boolean> {
    const body = this.httpUserManagerService.createUrlEncoding({ email_token: code });
    this.sharedLogin.doubt();
    return this.httpUserManagerService.postNow<LoginAnswer>(userApiUrls.checkTwoFactorAuthentication, body).pipe(
      catchError((failure: unknown) => this.findLostLogin(failure)),
      map((answer) => this.handleLogIn(answer)),
    );
  }

  handleLogIn(answer: LoginAnswer): boolean {
    this.lastLoginStatus = answer.status;
    if (answer.status === LoginStatus.SUCCESS) {
      this.playerSession.change(answer.user);
      this.sharedLogin.tell(answer.user);
      this.username = answer.user;
      this.refreshSession();
      this.isLoggedIn.next(true);
    } else if (answer.status === LoginStatus.REGISTER_PERSONAL) {
      void this.dialogs.open('register-two-steps');
    } else if (answer.status === LoginStatus.TWO_FACTOR_AUTHENTICATION) {
      void this.dialogs.open('two-factor-authentication', { params: { type: String(answer.channel) } });
    } else {
      this.emitLoginChange(false);
    }
    this.intervalBalanceRequest();
    return answer.status === LoginStatus.SUCCESS;
  }

  logOut(): Observable<unknown> {
    return this.httpUserManagerService.get<unknown>(userApiUrls.logout).pipe(
      catchError((failure: unknown) => this.findLostLogout(failure)),
      map((answer) => this.handleLogout(answer)),
    );
  }

  /** For a session that the server has ended itself. */
  logoutWithoutHttp(): void {
    this.isLoggedIn.next(false);
    this.userType = null;
    this.sharedLogin.tell(undefined);
    this.leaveSessionChannel();
  }

  /** Tries until the server has answered: without the user info nobody can log in, or is seen to be logged in. */
  refreshSession(force = false): void {
    this.forceNeedsTerminalAuth = force;
    this.infoRead.unsubscribe();
    this.infoRead = this.getInfo()
      .pipe(
        retry({
          delay: (error: HttpErrorResponse, attempt) => {
            this.infoErrorResponseSubject$.next(error.error);
            return patience(attempt, this.websocketService.opened$, this.hasReturned);
          },
        }),
      )
      .subscribe();
  }

  getInfo(): Observable<UserInfo> {
    return (
      this.httpUserManagerService
        .get<UserInfo>(userApiUrls.infoUrl)
        .pipe(this.compulsoryDialogs.dated())
        // An answer from before a login or logout would undo it.
        .pipe(this.playerSession.forThisPlayer())
        .pipe(tap((info) => this.handleGetInfoData(info)))
    );
  }

  async getBalance(): Promise<BalanceInfo> {
    this.handleCheckSession();
    return this.money.read();
  }

  intervalBalanceRequest(): void {
    this.money.pollQuickly(this.isLoggedIn, () => this.getBalance());
  }

  checkSession(): Observable<unknown> {
    return this.httpUserManagerService.get(userApiUrls.checkSessionUrl, { loadingBar: false });
  }

  /**
   * Only the server's word ends a session; a lost connection leaves it to the next check. The player is told, unless he
   * has ended it himself in this browser.
   */
  handleCheckSession(isEndedHere = false): void {
    if (!this.sessionCheck.closed) return;
    const nextLoginState = this.isLoggedIn.pipe(skip(1));
    this.sessionCheck = this.checkSession()
      .pipe(takeUntil(nextLoginState))
      .subscribe({
        error: (error: HttpErrorResponse) => {
          if (!hasEnded(error)) return;
          const body = error.error as SessionEnd | null;
          const wasPlayer = this.isLoggedInAsPlayer();
          if (this.isLoggedIn.value) this.renewToken();
          this.handleLogout(undefined);
          if (body?.status === GetInfoStatus.LOGOUT && body.error_message)
            this.commonModalService.error({ message: body.error_message }, true);
          else if (wasPlayer && !isEndedHere) this.offerLogin();
        },
      });
  }

  async generateSignedId(userData: string, id: string, pemPrivateKey: string): Promise<SignedId> {
    // The sportsbook reads this as the device's local time, whatever the name says.
    const utc_time = formatDate(new Date(), 'yyyy-MM-dd HH:mm:ss', 'en-US');
    const signed_data = this.helperService.getJsonStringWithSpaces({ id, utc_time, user_data: userData });
    return { signed_data, signature: await signWithSha1(signed_data, pemPrivateKey) };
  }

  getDeviceFingerPrintHash(): Observable<string> {
    return from(
      import('@fingerprintjs/fingerprintjs')
        .then(({ load }) => load({ monitoring: false }))
        .then((agent) => agent.get())
        .then(({ visitorId }) => visitorId),
    );
  }

  mapNewTerminal(name: string | null, publicKey: string | null): Observable<{ name: string } | null> {
    void [name, publicKey];
    return of(null);
  }

  protected initCheckSession(): void {
    this.handleCheckSession();
    this.refreshSessionWhileNavigate();
  }

  protected handleGetInfoLoggedResponse(info: UserInfo): void {
    this.username = info.login;
    this.userType = info.user_type;
    this.termsVersion = info.terms_version;
    this.lastLoginAt$.next(info.last_login_at);
    this.compulsoryDialogs.takeInfo(info);
    this.readEarlyCashoutCount();
    this.emitLoginChange(true);
  }

  protected handleGetInfoNotLoggedResponse(info: UserInfo): void {
    void info;
    this.isLoggedIn.next(false);
  }

  protected handleLogout(answer: unknown): unknown {
    this.logoutWithoutHttp();
    return answer;
  }

  protected get currentDisplay(): DisplayKind | undefined {
    return this.injector.get(DisplayLink).currentDisplay.value;
  }

  /** With the words for somebody who hasn't logged out. A terminal logs itself in again. */
  private offerLogin(): void {
    if (config.app === AppType.terminal) return;
    const isPhone = this.injector.get(AppTypeService).appTypeForCmsJson === 'mobile';
    void this.dialogs.open(isPhone ? 'login-mobile' : 'login', { queryParams: { autoLoggedOut: true } });
  }

  /** The server may have logged the player in although its answer got lost: nobody may walk away from an open account. */
  private findLostLogin(failure: unknown): Observable<LoginAnswer> {
    const isRefusal = failure instanceof HttpErrorResponse && failure.status >= 400 && failure.status < 500;
    if (isRefusal) return throwError(() => failure);
    return this.httpUserManagerService.get<UserInfo>(userApiUrls.infoUrl).pipe(
      catchError(() => throwError(() => failure)),
      switchMap(({ status, login }) =>
        status === GetInfoStatus.LOGGED ? of({ status: LoginStatus.SUCCESS, user: login }) : throwError(() => failure),
      ),
    );
  }

  /** Who has left is told neither that it failed nor, by the next check, that it happened for some reason. */
  private findLostLogout(failure: unknown): Observable<unknown> {
    return this.checkSession().pipe(
      map(() => false),
      catchError((error: HttpErrorResponse) => of(hasEnded(error))),
      switchMap((isOut) => (isOut ? of(null) : throwError(() => failure))),
    );
  }

  /** The ended session's token went with it. Who is there has just been told, and isn't asked for again. */
  private renewToken(): void {
    this.httpUserManagerService.get(userApiUrls.infoUrl, { loadingBar: false }).subscribe({ error: () => undefined });
  }

  private isLoggedInAs(kind: UserType): boolean {
    return !!this.isLoggedIn.value && this.userType === kind;
  }

  /** Not for a dialog over the same page: closing one would bring it back at once. */
  private refreshSessionWhileNavigate(): void {
    const pageOf = ({ urlAfterRedirects }: NavigationEnd) =>
      this.router.serializeUrl(withoutDialog(this.router.parseUrl(urlAfterRedirects), {}));
    this.isLoggedIn
      .pipe(
        first(Boolean),
        switchMap(() => this.router.events),
        filter((event) => event instanceof NavigationEnd),
        map(pageOf),
        distinctUntilChanged(),
      )
      .subscribe(() => this.refreshSession());
  }

  private followOtherTab(): void {
    // One that is under way may have been answered before the logout.
    this.sessionCheck.unsubscribe();
    if (this.isLoggedIn.value) this.handleCheckSession(true);
    this.refreshSession();
  }

  private initEarlyCashoutCounterInterval(): void {
    interval(EARLY_CASHOUT_INTERVAL)
      .pipe(
        startWith(0),
        filter(() => !!this.isLoggedIn.value),
      )
      .subscribe(() => this.readEarlyCashoutCount());
  }

  private readEarlyCashoutCount(): void {
    this.injector
      .get(EarlyCashoutSource)
      .earlyCashoutInfo()
      .subscribe({ error: () => undefined });
  }

  private forgetPlayer(): void {
    this.username = undefined;
    this.userType = null;
    this.termsVersion = undefined;
    this.infoResponseSubject$.next(undefined);
    this.lastLoginAt$.next(undefined);
  }

  private handleGetInfoData(info: UserInfo): void {
    // Nobody is logged out by an answer that says nothing.
    if (!info?.status) throw new Error('The user service sent no user info');
    const isLogged = info.status === GetInfoStatus.LOGGED;
    const isOther = isLogged && this.playerSession.identify(info.login);
    this.sharedLogin.tell(isLogged ? info.login : undefined);
    this.userCountrySubject$.next(info.country);
    this.infoResponseSubject$.next(info);
    this.followSessionChannel(info);
    if (isLogged) this.handleGetInfoLoggedResponse(info);
    else this.handleGetInfoNotLoggedResponse(info);
    // Everybody reads anew what belongs to the one who has taken the session over.
    if (isOther && this.isLoggedIn.value) this.isLoggedIn.next(true);
  }

  private followSessionChannel(info: UserInfo): void {
    const isUpperDisplay =
      this.deviceTypeService.device === Device.terminal && this.currentDisplay !== DisplayKind.MAIN;
    if (isUpperDisplay || info.session === this.sessionId) return;
    this.leaveSessionChannel();
    if (info.status !== GetInfoStatus.LOGGED) return;
    this.sessionId = info.session;
    this.websocketService.subscribe('user', info.session);
  }

  private leaveSessionChannel(): void {
    if (this.sessionId) this.websocketService.unsubscribe('user', this.sessionId);
    this.sessionId = undefined;
  }
}

interface SessionEnd {
  status?: string;
  error_message?: string;
}

/** Whether a failed check is the server's word that nobody is logged in. */
function hasEnded({ status, error }: HttpErrorResponse): boolean {
  const said = (error as SessionEnd | null)?.status;
  return said === GetInfoStatus.LOGOUT || said === GetInfoStatus.NOT_LOGGED || status === 401 || status === 403;
}
