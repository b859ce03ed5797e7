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

/** Shop terminals and cashier stations prove who they are with a signed identity. */
@Service()
export class TerminalAuthorizationService extends AuthorizationService {
  readonly REFRESH_SESSION_INTERVAL: number = 60_000;

  /** Whether a terminal logs itself in again after every logout. False where a browser imitates its host. */
  autoLoginTerminalAfterLogout = true;
  wantedUserType?: UserType;
  terminalAuthResponse?: TerminalAuthResponse;
  canShowLoginButton: Observable<boolean> = this.isLoggedIn.pipe(
    map((isLoggedIn) => !isLoggedIn && this.isCashierStation),
  );
  /**
   * Every person who is logged in sees the logout button, also a cashier whose device was refused and whose `userType`
   * is therefore unknown.
   */
  canShowLogoutButton: Observable<boolean> = merge(this.isLoggedIn, toObservable(this.userType)).pipe(
    map(() => !!this.isLoggedIn.value && !this.isLoggedInAsTerminal()),
  );

  /**
   * Set by a logout where devices don't log themselves in again: the next user info says that nobody is logged in, and
   * must not start the device's own login.
   */
  private staysOut = false;
  /** The answer to the device's latest login of its own may have been lost. */
  private wasLost = false;
  /** The device's own login waits while a customer is logging in or registering. */
  private isPutOff = false;
  /** True from a terminal's start until the server has said who was still logged in, and has logged him out. */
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
          // After one lost answer to the device's own login the user info is read at once. If the next answer is lost,
          // too, the server is failing: it is asked again only at the usual intervals.
          if (isInDoubt(result) && !this.wasLost) this.refreshSession();
          this.wasLost = isInDoubt(result);
        },
        error: (error: HttpErrorResponse) => console.error(`no token for the device login: ${error.status}`),
      });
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
   * A terminal reads the user info at intervals, and not with each new page as a browser does: it stays on one page for
   * hours.
   */
  protected override initCheckSession(): void {
    return;
  }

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
   * Logs out whoever was logged in before the terminal was switched off or crashed: customer or cashier, he won't have
   * waited.
   */
  private endFormerLogin(): void {
    this.playerSession.change();
    this.door.logOutUnseenUser();
  }

  /**
   * Clears the last customer's betslip when a terminal starts: most customers have no login by which the app could tell
   * them apart.
   */
  private begin(): void {
    if (!this.hasJustBegun) return;
    this.hasJustBegun = false;
    markBegun();
    this.playerSession.left$.next();
  }

  override handleLogout(): void {
    if (this.userType() === UserType.merchant) this.displayLink.send(JSON.stringify({ action: 'video' }));
    // A customer may have begun to log in and given up, which has ended the terminal's own login. That is no logout:
    // the terminal logs itself in again.
    const isCutOff = this.isLoggedInAsTerminal() && !this.door.isLoggingOut();
    this.staysOut = !this.autoLoginTerminalAfterLogout && this.door.isLoggingOut();
    super.handleLogout();
    if (this.autoLoginTerminalAfterLogout || isCutOff) this.checkTerminalAutoLoginThenLogin();
  }

  /** If a short loss of connection has kept the device from logging itself in, it tries again without a restart. */
  protected needsRefresh(isLoggedIn?: boolean): boolean {
    return isLoggedIn !== false || this.autoLoginTerminalAfterLogout;
  }

  /**
   * Whether a customer is logging in or registering: the server keeps only one login, so the device's own would end
   * his.
   */
  private get isCustomerAwaited(): boolean {
    return /^(two-factor-authentication|register)/.test(this.dialogs.current ?? '');
  }

  /** Cashier stations don't log themselves in. */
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
      // Without the server's settings it isn't known whether this device may log itself in.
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
   * A terminal puts off its own login while a customer logs in or registers. Once that dialog is closed, the session is
   * read again, and the terminal logs itself in if nobody is logged in.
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
 * Whether the terminal has just been started. After a reload, a newer release or the way back from a bank's page it
 * goes on with the same customer. A start isn't over until whoever was logged in before it has been logged out.
 */
function isFirstPage(): boolean {
  try {
    return !sessionStorage.getItem(BEGUN);
  } catch {
    return false;
  }
}

function markBegun(): void {
  try {
    sessionStorage.setItem(BEGUN, 'true');
  } catch {
    // The tab's storage is full: whoever is logged in at the next page load has to log in again.
  }
}
