import { formatDate } from '@angular/common';
import { Service, inject, signal } from '@angular/core';
import { BehaviorSubject, type Observable, filter, of, pairwise, skip, takeUntil, tap } from 'rxjs';
import { GetInfoStatus, UserType } from '../records/account.enums';
import type {
  BalanceInfo,
  RealityCheckData,
  SignedId,
  TerminalAuthResponse,
  UserApiError,
  UserInfo,
} from '../records/session.model';
import { SnackbarService } from '../core/messages/snackbar.service';
import { Command } from '../core/requests/command';
import { HelperService } from '../core/text/helper.service';
import { BalanceService } from './balance.service';
import { CompulsoryDialogs } from './compulsory-dialogs.service';
import { Door } from './door/door.service';
import { PlayerSession } from './player-session';
import { signWithSha1 } from './rsa';
import { SessionWatch } from './session-watch';
import { SharedLogin } from './shared-login.service';
import { customerOf, readUserInfo } from './user-info';
import { UserServiceCalls } from './user-service-calls';

/**
 * The state of the session: who is logged in, with which user type, and the balance shown. All logins and logouts go
 * through the `Door`, and `SessionWatch` notices what the server changes by itself. `TerminalAuthorizationService`
 * extends this class, and `MobileAppAuthorizationService` extends the terminal's. They override these methods:
 *
 * | method                                           | overridden by   | because                                              |
 * | ------------------------------------------------ | --------------- | ---------------------------------------------------- |
 * | `initCheckSession`                               | terminal        | it stays on one page for hours and asks at intervals |
 * | `handleGetInfoLoggedResponse`                    | terminal        | a new cashier's device has to log in first           |
 * | `handleGetInfoNotLoggedResponse`, `handleLogout` | terminal, phone | a terminal logs itself in, a phone waits             |
 * | `mapNewTerminal`                                 | terminal, phone | players' browsers have no key to register            |
 * | `terminalAuth`, `getSignedId`                    | phone           | it signs by itself, without a host program           |
 * | `needsTerminalAuth`, `handleTerminalAuthError`   | phone           | only a cashier's phone is mapped, on its own page    |
 * | `needsRefresh`                                   | phone           | it never logs itself in                              |
 */
@Service()
export class AuthorizationService extends UserServiceCalls {
  private readonly money = inject(BalanceService);
  protected readonly playerSession = inject(PlayerSession);
  protected readonly door = inject(Door);
  protected readonly sharedLogin = inject(SharedLogin);
  private readonly compulsoryDialogs = inject(CompulsoryDialogs);
  protected readonly snackbarService = inject(SnackbarService);
  private readonly helperService = inject(HelperService);
  private readonly watch = new SessionWatch(this);

  /**
   * Undefined counts as logged out. Equal values are emitted again on purpose: each one restarts the polls, such as
   * that of the balance.
   */
  readonly isLoggedIn = new BehaviorSubject<boolean | undefined>(undefined);
  /** Null until the user info that follows a login has arrived. */
  readonly userType = signal<UserType | null>(null);
  username?: string;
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

  protected forceNeedsTerminalAuth = false;

  constructor() {
    super();
    // This must be the first subscription: a player's data must be gone before any other subscriber learns of his
    // logout.
    this.isLoggedIn.pipe(pairwise()).subscribe(([was, is]) => {
      this.playerSession.isAnybodyShown = !!is;
      if (was && !is) this.playerSession.change();
    });
    this.playerSession.changed$.subscribe(() => this.forgetPlayer());
    this.sharedLogin.changed$.subscribe(() => this.refreshSession());
    this.sharedLogin.missed$.subscribe(() => {
      this.emitLoginChange(false);
      this.refreshSession();
    });
    this.playerSession.unseenChange$.subscribe(() => this.refreshSession());
    this.door.isPassing$
      .pipe(skip(1))
      .subscribe((isPassing) => (isPassing ? this.sharedLogin.doubt() : this.refreshSession()));
    this.door.loggedOut$.subscribe(() => this.handleLogout());
    this.initCheckSession();
    this.refreshSession();
    // A hidden tab doesn't read the balance: the answer may contain a reality check, which the wallet sends only once
    // and nobody would see.
    this.money.poll(this.isLoggedIn, async (isShown) =>
      isShown ? this.getBalance() : this.watch.handleCheckSession(),
    );
    this.isLoggedIn.pipe(filter((isLoggedIn) => !isLoggedIn)).subscribe(() => this.userCountrySubject$.next(null));
    this.watch.initEarlyCashoutCounterInterval();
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

  setUpPinAfterLogin(isWanted = true): void {
    this.compulsoryDialogs.wantPinSetUp(isWanted);
  }
  validatePin(text: string): boolean {
    return /^[0-9]{4}$/.test(text);
  }

  /** Returns the reality check that is still to be shown, and removes it. */
  getRealityCheckData(): RealityCheckData | undefined {
    return this.compulsoryDialogs.takeRealityCheck();
  }

  /**
   * Called only by logins through the `Door`, once the server has let somebody in. Everything else about him comes with
   * the user info.
   */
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

  /** Shows that nobody is logged in. Sends no request, as the server has already ended the session. */
  logoutWithoutHttp(): void {
    this.isLoggedIn.next(false);
    this.userType.set(null);
    this.sharedLogin.tell(undefined);
    this.playerSession.named$.next(undefined);
    this.watch.leaveSessionChannel();
  }

  refreshSession(force = false): void {
    this.forceNeedsTerminalAuth = force;
    this.watch.refreshSession();
  }

  /**
   * Reads the user info and shows who is logged in. Completes without a value when somebody begins to log in or out:
   * the user info is then read again afterwards.
   */
  getInfo(): Observable<UserInfo> {
    return (
      readUserInfo(this.httpUserManagerService)
        .pipe(this.compulsoryDialogs.dated())
        // A user info that was requested before a login or logout would undo that login or logout on the screen.
        .pipe(this.playerSession.forThisPlayer(), takeUntil(this.door.isPassing$.pipe(filter(Boolean))))
        .pipe(tap((info) => this.handleGetInfoData(info)))
    );
  }

  async getBalance(): Promise<BalanceInfo> {
    this.watch.handleCheckSession();
    return this.money.read();
  }

  intervalBalanceRequest(): void {
    this.money.pollQuickly(this.isLoggedIn, () => this.getBalance());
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
    this.watch.handleCheckSession();
    this.watch.refreshSessionWhileNavigate();
  }

  protected handleGetInfoLoggedResponse(info: UserInfo): void {
    this.username = info.login;
    this.userType.set(info.user_type);
    this.termsVersion = info.terms_version;
    this.lastLoginAt$.next(info.last_login_at);
    this.compulsoryDialogs.takeInfo(info);
    this.watch.readEarlyCashoutCount();
    this.emitLoginChange(true);
  }

  protected handleGetInfoNotLoggedResponse(info: UserInfo): void {
    void info;
    this.isLoggedIn.next(false);
  }

  handleLogout(): void {
    this.logoutWithoutHttp();
  }

  private isLoggedInAs(kind: UserType): boolean {
    return !!this.isLoggedIn.value && this.userType() === kind;
  }

  private forgetPlayer(): void {
    const kind = this.userType();
    // The last player's notices name coupons and amounts: nobody else may read them.
    if (kind && kind !== UserType.terminal) this.snackbarService.cleared$.next();
    this.username = undefined;
    this.userType.set(null);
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
    this.watch.followSessionChannel(info);
    if (isLogged) this.handleGetInfoLoggedResponse(info);
    else if (this.isLoggedIn.value) this.watch.endSession();
    else this.handleGetInfoNotLoggedResponse(info);
    this.sharedLogin.tell(isLogged ? info.login : undefined);
    // Another player has taken over the session: emitting the login state again makes every page load his data.
    if (isOther && this.isLoggedIn.value) this.isLoggedIn.next(true);
  }
}
