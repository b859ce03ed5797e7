import { formatDate } from '@angular/common';
import { type HttpErrorResponse } from '@angular/common/http';
import { Injector, Service, inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import {
  BehaviorSubject,
  type Observable,
  Subscription,
  distinctUntilChanged,
  filter,
  first,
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
} from 'rxjs';
import { config } from '../environments/config';
import { GetInfoStatus, UserType } from '../records/account.enums';
import { AppType, Device, DisplayKind } from '../records/app.enums';
import type {
  BalanceInfo,
  RealityCheckData,
  SignedId,
  TerminalAuthResponse,
  UserApiError,
  UserInfo,
} from '../records/session.model';
import { AppTypeService } from '../core/device/app-type.service';
import { DeviceTypeService } from '../core/device/device-type.service';
import { HelperService } from '../core/text/helper.service';
import { withoutDialog } from '../core/dialogs/dialog-address';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { VisibilityService } from '../core/live/visibility.service';
import { WebsocketService } from '../core/live/websocket.service';
import { CommonModalService } from '../core/messages/common-modal.service';
import { SnackbarService } from '../core/messages/snackbar.service';
import { Command } from '../core/requests/command';
import { userApiUrls } from '../core/requests/user-api-urls';
import { patience } from '../core/requests/patience';
import { BalanceService } from './balance.service';
import { CompulsoryDialogs } from './compulsory-dialogs.service';
import { PlayerSession } from './player-session';
import { DisplayLink, EarlyCashoutSource } from './ports';
import { signWithSha1 } from './rsa';
import { SharedLogin } from './shared-login.service';
import { UserServiceCalls } from './user-service-calls';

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
  protected readonly playerSession = inject(PlayerSession);
  private readonly sharedLogin = inject(SharedLogin);
  protected readonly dialogs = inject(DialogOutletService);
  private readonly compulsoryDialogs = inject(CompulsoryDialogs);
  private readonly commonModalService = inject(CommonModalService);
  protected readonly snackbarService = inject(SnackbarService);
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
  /** The player is logging out. */
  isLeaving = false;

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
    this.sharedLogin.changed$.subscribe(() => this.refreshSession());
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

  /** The server has logged somebody in. Its user info tells the rest. */
  enter(player?: string): void {
    this.playerSession.change(player);
    if (player) {
      this.sharedLogin.tell(player);
      this.playerSession.named$.next(player);
    }
    this.username = player;
    this.refreshSession();
    this.isLoggedIn.next(true);
    this.intervalBalanceRequest();
  }

  /** For a session that the server has ended itself. */
  logoutWithoutHttp(): void {
    this.isLoggedIn.next(false);
    this.userType = null;
    this.sharedLogin.tell(undefined);
    this.playerSession.named$.next(undefined);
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

  /** Shows who is there, too. */
  getInfo(): Observable<UserInfo> {
    return (
      this.readInfo()
        .pipe(this.compulsoryDialogs.dated())
        // An answer from before a login or logout would undo it.
        .pipe(this.playerSession.forThisPlayer())
        .pipe(tap((info) => this.handleGetInfoData(info)))
    );
  }

  /**
   * The one question that decides what became of a login or logout: the player whom the server has logged in, or nobody.
   * A terminal's own account is nobody. The screen stays as it is.
   */
  whoIsThere(): Observable<string | undefined> {
    return this.readInfo().pipe(map(customerOf));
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

  /** Only the server's own word ends a session. A lost connection leaves it to the next check. */
  handleCheckSession(): void {
    if (!this.sessionCheck.closed) return;
    const nextLoginState = this.isLoggedIn.pipe(skip(1));
    this.sessionCheck = this.checkSession()
      .pipe(takeUntil(nextLoginState))
      .subscribe({
        error: ({ status, error }: HttpErrorResponse) => {
          const said = error as { status?: string; error_message?: string } | null;
          if (said?.status === GetInfoStatus.LOGOUT) this.endSession(said.error_message);
          else if (said?.status === GetInfoStatus.NOT_LOGGED) this.endSession();
          // A gateway may say so without knowing the player.
          else if (status === 401 || status === 403) this.getInfo().subscribe({ error: () => undefined });
        },
      });
  }

  async generateSignedId(userData: string, id: string, pemPrivateKey: string): Promise<SignedId> {
    // The sportsbook reads this as the device's local time, whatever the name says.
    const utc_time = formatDate(new Date(), 'yyyy-MM-dd HH:mm:ss', 'en-US');
    const signed_data = this.helperService.getJsonStringWithSpaces({ id, utc_time, user_data: userData });
    return { signed_data, signature: await signWithSha1(signed_data, pemPrivateKey) };
  }

  mapNewTerminal(name: string | null, publicKey: string | null): Command<{ name: string } | null> {
    void [name, publicKey];
    return new Command(() => of(null));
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

  handleLogout(): void {
    this.logoutWithoutHttp();
  }

  protected get currentDisplay(): DisplayKind | undefined {
    return this.injector.get(DisplayLink).currentDisplay.value;
  }

  /** The player is told, unless he has ended it himself, here or in another tab. */
  private endSession(reason?: string): void {
    const isUnexpected = this.isLoggedInAsPlayer() && !this.isLeaving && !this.sharedLogin.isInDoubt;
    this.handleLogout();
    if (reason) this.commonModalService.error({ message: reason }, true);
    else if (isUnexpected) this.offerLogin();
  }

  /** With the words for somebody who hasn't logged out. A terminal logs itself in again. */
  private offerLogin(): void {
    if (config.app === AppType.terminal) return;
    const isPhone = this.injector.get(AppTypeService).appTypeForCmsJson === 'mobile';
    void this.dialogs.open(isPhone ? 'login-mobile' : 'login', { queryParams: { autoLoggedOut: true } });
  }

  /** An answer that says nothing of the player, such as a gateway's own record, is a failure and means nobody's logout. */
  private readInfo(): Observable<UserInfo> {
    return this.httpUserManagerService.get<UserInfo | null>(userApiUrls.infoUrl).pipe(
      map((info) => {
        if (!info || !Object.values(GetInfoStatus).includes(info.status))
          throw new Error('The user service sent no user info');
        return info;
      }),
    );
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
    // Notices name coupons and amounts.
    if (this.userType && this.userType !== UserType.terminal) this.snackbarService.cleared$.next();
    this.username = undefined;
    this.userType = null;
    this.termsVersion = undefined;
    this.infoResponseSubject$.next(undefined);
    this.lastLoginAt$.next(undefined);
  }

  private handleGetInfoData(info: UserInfo): void {
    const isLogged = info.status === GetInfoStatus.LOGGED;
    const isOther = isLogged && this.playerSession.identify(info.login);
    this.playerSession.named$.next(customerOf(info));
    this.userCountrySubject$.next(info.country);
    this.infoResponseSubject$.next(info);
    this.followSessionChannel(info);
    if (isLogged) this.handleGetInfoLoggedResponse(info);
    else if (this.isLoggedIn.value) this.endSession();
    else this.handleGetInfoNotLoggedResponse(info);
    this.sharedLogin.tell(isLogged ? info.login : undefined);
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

const customerOf = ({ status, login, user_type }: UserInfo): string | undefined =>
  status === GetInfoStatus.LOGGED && user_type !== UserType.terminal ? login : undefined;
