import type { HttpErrorResponse } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { type Observable, filter, finalize, from, interval, map, merge, switchMap } from 'rxjs';
import { config } from '../environments/config';
import { terminalHost } from '../native/terminal-host';
import { UserType } from '../records/account.enums';
import { AppType } from '../records/app.enums';
import type { SignedId, TerminalAuthResponse, UserApiError, UserInfo } from '../records/session.model';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { SnackContentEnum } from '../core/messages/snackbar.service';
import { TapShieldService } from '../core/page/tap-shield.service';
import { Command, outcome } from '../core/requests/command';
import { Config } from '../core/sportsbook/addresses';
import { AuthorizationService } from './authorization.service';
import { isCashierStation } from './cashier-station';
import { isInDoubt } from './commands';
import { throughDoor } from './door/through-door';
import { DisplayLink } from './ports';

const AUTH = `${Config.BASE_URL}${Config.BASE_API_URL}auth/terminal/`;
const JSON_BODY = { loadingBar: true, headers: { 'Content-Type': 'application/json' } };
const BEGUN = 'terminalHasBegun';

/**
 * The session of terminals and cashier stations. Such a device logs in with an identity that its host program has
 * signed.
 */
@Service()
export class TerminalAuthorizationService extends AuthorizationService {
  readonly REFRESH_SESSION_INTERVAL: number = 60_000;

  /** Whether a terminal logs itself in again after every logout. False if a browser imitates the terminal's host. */
  autoLoginTerminalAfterLogout = true;
  wantedUserType?: UserType;
  terminalAuthResponse?: TerminalAuthResponse;
  canShowLoginButton: Observable<boolean> = this.isLoggedIn.pipe(
    map((isLoggedIn) => !isLoggedIn && this.isCashierStation),
  );
  /**
   * Emits true while any person is logged in. That includes a cashier whose device was refused, and whose `userType` is
   * therefore unknown.
   */
  canShowLogoutButton: Observable<boolean> = merge(this.isLoggedIn, toObservable(this.userType)).pipe(
    map(() => !!this.isLoggedIn.value && !this.isLoggedInAsTerminal()),
  );

  /**
   * True after a logout if the device must stay logged out. Without this flag, the device could log itself in as soon
   * as the server reports that nobody is logged in.
   */
  private staysOut = false;
  /** Whether a response to the device's latest login, or to the request for its token, may have been lost. */
  private wasLost = false;
  /** Whether the device's own login is postponed because a customer is logging in or registering. */
  private isPutOff = false;
  /** True after a terminal's start, until the app knows that no former customer or cashier is still logged in. */
  private hasJustBegun = config.app === AppType.terminal && isFirstPage();
  protected isLogging = false;
  protected readonly terminal = terminalHost;
  private readonly dialogs = inject(DialogOutletService);
  private readonly displayLink = inject(DisplayLink);
  private readonly tapShield = inject(TapShieldService);

  constructor() {
    super();
    this.initTerminalRefreshSessionInterval();
    this.refreshAfterCustomer(inject(Router));
  }

  terminalAuth(userType: UserType): void {
    if (!this.terminal.TerminalSignedId || this.isLogging) return;
    this.allowTerminalAuth(userType);
  }

  needsTerminalAuth(info: UserInfo): boolean {
    const isUnknownDevice = this.userType() === null && info.user_type !== UserType.player;
    return isUnknownDevice || this.isNewMerchant(info) || this.forceNeedsTerminalAuth;
  }

  async checkTerminalAutoLogin(): Promise<boolean> {
    const settings = await this.settingsService.getSettings();
    const isWanted =
      config.customEnvironment?.terminal?.forcedAutoAuthentication || settings.terminal?.autoAuthentication;
    return !!isWanted && !this.isCashierStation;
  }

  override mapNewTerminal(name: string | null, publicKey: string | null): Command<{ name: string } | null> {
    return this.httpUserManagerService.post(`${AUTH}map/`, { name, public_key: publicKey }, JSON_BODY);
  }

  protected allowTerminalAuth(userType: UserType): void {
    this.isLogging = true;
    this.wantedUserType = userType;
    const login = this.generateToken().pipe(switchMap((token) => outcome(this.postTerminalAuth(token))));
    this.door
      .logDeviceIn(login)
      .pipe(finalize(() => (this.isLogging = false)))
      .subscribe({
        next: (result) => {
          this.tapShield.guard();
          if (result.state === 'done') this.handleTerminalAuth(result.answer, userType);
          else this.handleTerminalAuthError(result.state === 'refused' ? result.refusal : undefined);
          this.retryIfLost(isInDoubt(result));
        },
        error: (error: HttpErrorResponse) => {
          console.error(`no token for the device login: ${error.status}`);
          this.retryIfLost(true);
        },
      });
  }

  /**
   * If a response was lost, reads the user info at once, which repeats the login if it is still needed. If this happens
   * twice in a row, the server is failing, so the app waits for the usual interval.
   */
  private retryIfLost(isLost: boolean): void {
    if (isLost && !this.wasLost) this.refreshSession();
    this.wasLost = isLost;
  }

  protected async getSignedId(token: string): Promise<SignedId> {
    return this.terminal.TerminalSignedId!(token);
  }

  protected handleTerminalAuthError(refusal?: UserApiError): void {
    this.terminalAuthErrorResponse$.next(refusal);
    this.snackbarService.show({ content: SnackContentEnum.CANNOT_LOGIN_AS_TERMINAL });
  }

  protected isNewMerchant(info: UserInfo): boolean {
    return info.user_type === UserType.merchant && this.userType() !== UserType.merchant;
  }

  /**
   * Does nothing: a terminal stays on one page for hours, so it reads the user info at intervals instead of with each
   * new page.
   */
  protected override initCheckSession(): void {
    return;
  }

  /** When a cashier logs in, his device must log in, too. */
  protected override handleGetInfoLoggedResponse(info: UserInfo): void {
    const isLeftBehind = this.hasJustBegun && !this.isLoggedIn.value && info.user_type !== UserType.terminal;
    if (isLeftBehind) {
      this.endFormerLogin();
      return;
    }
    this.begin();
    if (this.needsTerminalAuth(info)) this.terminalAuth(info.user_type);
    else super.handleGetInfoLoggedResponse(info);
  }

  protected override handleGetInfoNotLoggedResponse(info: UserInfo): void {
    void info;
    this.begin();
    if (!this.staysOut) this.checkTerminalAutoLoginThenLogin();
    this.staysOut = false;
  }

  /**
   * Logs out the customer or cashier who was logged in when the terminal was switched off or crashed. He has probably
   * left before the restart.
   */
  private endFormerLogin(): void {
    this.playerSession.change();
    this.door.logOutUnseenUser();
  }

  /**
   * Clears the last customer's betslip when a terminal starts. Most customers don't log in, so the app can't tell
   * whether the next one is the same person.
   */
  private begin(): void {
    if (!this.hasJustBegun) return;
    this.hasJustBegun = false;
    markBegun();
    this.playerSession.left$.next();
  }

  override handleLogout(): void {
    if (this.userType() === UserType.merchant) this.displayLink.send(JSON.stringify({ action: 'video' }));
    // The state still shows the login that has just ended. If the terminal's own login has ended without a logout, the
    // terminal must log itself in again. This happens when a customer starts a two-step login.
    const hasLostOwnLogin = this.isLoggedInAsTerminal() && !this.door.isLoggingOut();
    this.staysOut = !this.autoLoginTerminalAfterLogout && this.door.isLoggingOut();
    super.handleLogout();
    if (this.autoLoginTerminalAfterLogout || hasLostOwnLogin) this.checkTerminalAutoLoginThenLogin();
  }

  /**
   * Whether to read the user info at regular intervals. A terminal does so even if nobody is logged in, because it then
   * tries again to log itself in.
   */
  protected needsRefresh(isLoggedIn?: boolean): boolean {
    return isLoggedIn !== false || this.autoLoginTerminalAfterLogout;
  }

  /**
   * Whether a customer is in the middle of a two-step login or a registration. The server keeps only one login, so the
   * device's own login would end the customer's.
   */
  private get isCustomerAwaited(): boolean {
    return /^(two-factor-authentication|register)/.test(this.dialogs.current ?? '');
  }

  private get isCashierStation(): boolean {
    return isCashierStation(this.settingsService);
  }

  private checkTerminalAutoLoginThenLogin(): void {
    this.checkTerminalAutoLogin().then(
      (isAllowed) => {
        // Somebody may have logged in while the server's settings were read.
        const isEmpty = !this.isLoggedIn.value && !this.sharedLogin.isInDoubt;
        this.isPutOff = isAllowed && isEmpty && this.isCustomerAwaited;
        if (isAllowed && isEmpty && !this.isPutOff) this.terminalAuth(UserType.terminal);
      },
      // Without the server's settings it isn't known whether this device may log itself in, so it doesn't.
      () => undefined,
    );
  }

  private generateToken(): Observable<string> {
    return this.httpUserManagerService.get(`${AUTH}generate-token/`, throughDoor());
  }

  private postTerminalAuth(token: string): Command<TerminalAuthResponse> {
    const post = ({ signature, signed_data }: SignedId) =>
      this.httpUserManagerService.post(
        AUTH,
        { terminal_signed_id: { signature, signed_data } },
        { ...JSON_BODY, ...throughDoor() },
      );
    return new Command((key) =>
      from(this.getSignedId(token)).pipe(switchMap((signedId) => post(signedId).request(key))),
    );
  }

  private handleTerminalAuth(answer: TerminalAuthResponse, userType: UserType): void {
    this.terminalAuthErrorResponse$.next(undefined);
    this.terminalAuthResponse$.next(answer);
    this.terminalAuthResponse = answer;
    this.userType.set(userType);
    this.isLoggedIn.next(true);
    this.refreshSession();
  }

  /**
   * The terminal must not log itself in while a customer is logging in or registering. When the customer's dialog has
   * closed, this method reads the user info, and the terminal logs itself in if nobody is logged in.
   */
  private refreshAfterCustomer({ events }: Router): void {
    events.pipe(filter((event) => event instanceof NavigationEnd)).subscribe(() => {
      if (!this.isPutOff || this.isCustomerAwaited) return;
      this.isPutOff = false;
      this.refreshSession();
    });
  }

  private initTerminalRefreshSessionInterval(): void {
    this.isLoggedIn
      .pipe(switchMap((isLoggedIn) => interval(this.REFRESH_SESSION_INTERVAL).pipe(map(() => isLoggedIn))))
      .subscribe((isLoggedIn) => {
        if (this.needsRefresh(isLoggedIn)) this.refreshSession();
      });
  }
}

/**
 * Whether the terminal has just started. Returns false after a reload or the return from a bank's page, because the
 * same customer is still there.
 */
function isFirstPage(): boolean {
  try {
    return !sessionStorage.getItem(BEGUN);
  } catch {
    return false;
  }
}

/**
 * Records that everybody who was logged in before the terminal's start has been logged out. If this is recorded too
 * early, the next customer could see somebody else's account.
 */
function markBegun(): void {
  try {
    sessionStorage.setItem(BEGUN, 'true');
  } catch {
    // The tab's storage is full. So the next reload will look like a start of the terminal, and whoever is logged in
    // will be logged out.
  }
}
