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
 * The state of the session: who is logged in, his user type and his balance. All logins and logouts go through the
 * `Door`. `SessionWatch` notices when the server has ended the session. Terminals use the subclass
 * `TerminalAuthorizationService`, and phones use that class's subclass, `MobileAppAuthorizationService`.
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
   * Whether somebody is logged in; undefined counts as no. An unchanged value may be emitted again on purpose: this
   * restarts the polls, such as the one for the balance.
   */
  readonly isLoggedIn = new BehaviorSubject<boolean | undefined>(undefined);
  /** Null while nobody is logged in, and after a login until the user info has arrived. */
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
    // This must be the first subscriber: it clears the player's data before any other subscriber learns of his logout.
    this.isLoggedIn.pipe(pairwise()).subscribe(([was, is]) => {
      this.playerSession.isAnybodyShown = !!is;
      if (was && !is) this.playerSession.change();
    });
    this.playerSession.changed$.subscribe(() => this.forgetPlayer());
    this.sharedLogin.changed$.subscribe(() => this.refreshSession());
    this.sharedLogin.restoredFromCache$.subscribe(() => {
      this.emitLoginChange(false);
      this.refreshSession();
    });
    this.playerSession.reloadOpenPages$.subscribe(() => this.refreshSession());
    this.door.isBusy$
      .pipe(skip(1))
      .subscribe((isBusy) => (isBusy ? this.sharedLogin.invalidate() : this.refreshSession()));
    this.door.loggedOut$.subscribe(() => this.handleLogout());
    this.initCheckSession();
    this.refreshSession();
    // A hidden tab only keeps the session alive: nobody sees its balance.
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
    this.compulsoryDialogs.markAnswered('accept-new-terms');
  }

  setUpPinAfterLogin(isWanted = true): void {
    this.compulsoryDialogs.wantPinSetUp(isWanted);
  }
  validatePin(text: string): boolean {
    return /^[0-9]{4}$/.test(text);
  }

  /** Returns the latest reality check for its dialog, which doesn't open for this reality check again. */
  getRealityCheckData(): RealityCheckData | undefined {
    return this.compulsoryDialogs.takeRealityCheck();
  }

  /**
   * Starts the app's session for somebody whom the server has just logged in. Only logins that go through the `Door`
   * may call this.
   */
  enter(player?: string): void {
    this.playerSession.change(player);
    if (player) {
      this.sharedLogin.publish(player);
      this.playerSession.identified$.next(player);
    }
    this.username = player;
    this.refreshSession();
    this.isLoggedIn.next(true);
    this.intervalBalanceRequest();
  }

  /** Shows the player as logged out, but sends no logout request, because the server has already ended the session. */
  logoutWithoutHttp(): void {
    this.isLoggedIn.next(false);
    this.userType.set(null);
    this.sharedLogin.publish(undefined);
    this.playerSession.identified$.next(undefined);
    this.watch.leaveSessionChannel();
  }

  refreshSession(force = false): void {
    this.forceNeedsTerminalAuth = force;
    this.watch.refreshSession();
  }

  /**
   * Reads the user info and shows who is logged in. Completes without a value if the player is no longer logged in, or
   * if somebody is logging in or out. The caller must not send the player's command then, because it could reach
   * another player's account.
   */
  getInfo(): Observable<UserInfo> {
    return (
      readUserInfo(this.httpUserManagerService)
        .pipe(this.compulsoryDialogs.withRequestOrder())
        // If the user info was requested before a login or logout, it is outdated: showing it would undo that login or
        // logout on the screen.
        .pipe(this.playerSession.forThisPlayer(), takeUntil(this.door.isBusy$.pipe(filter(Boolean))))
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
    // Despite the field's name, the sportsbook expects the device's local time.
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
    this.compulsoryDialogs.handleInfo(info);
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
    // Removes the notices on the screen. They may mention the last player's coupons and amounts, which nobody else
    // should see.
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
    this.playerSession.identified$.next(customerOf(info));
    this.userCountrySubject$.next(info.country);
    this.infoResponseSubject$.next(info);
    this.watch.followSessionChannel(info);
    if (isLogged) this.handleGetInfoLoggedResponse(info);
    else if (this.isLoggedIn.value) this.watch.endSession();
    else this.handleGetInfoNotLoggedResponse(info);
    this.sharedLogin.publish(isLogged ? info.login : undefined);
    // Another player has taken over the session. Emitting the login state again makes every page load the new player's
    // data.
    if (isOther && this.isLoggedIn.value) this.isLoggedIn.next(true);
  }
}
