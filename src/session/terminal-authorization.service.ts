import type { HttpErrorResponse } from '@angular/common/http';
import { Service, inject } from '@angular/core';
import { type Observable, from, interval, map, merge, retry, switchMap } from 'rxjs';
import { config } from '../environments/config';
import { terminalHost } from '../native/terminal-host';
import { UserType } from '../records/account.enums';
import { AppType, DisplayKind } from '../records/app.enums';
import type { SignedId, TerminalAuthResponse, UserApiError, UserInfo } from '../records/session.model';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { SnackContentEnum } from '../core/messages/snackbar.service';
import { Command } from '../core/requests/command';
import { userApiUrls } from '../core/requests/user-api-urls';
import { Config } from '../core/sportsbook/addresses';
import { patience } from '../core/requests/patience';
import { AuthorizationService } from './authorization.service';
import { commands } from './commands';
import { DisplayLink } from './ports';

const AUTH = `${Config.BASE_URL}${Config.BASE_API_URL}auth/terminal/`;
const JSON_BODY = { loadingBar: true, headers: { 'Content-Type': 'application/json' } };
/** Marks cashier stations, which are never logged in by themselves. */
const CASHIER_STATION = 'kioskdesk';
const BEGUN = 'terminalHasBegun';

/** Shop terminals and cashier stations prove who they are with a signed identity. */
@Service()
export class TerminalAuthorizationService extends AuthorizationService {
  readonly REFRESH_SESSION_INTERVAL: number = 60_000;

  /** The browser imitation of the host switches it off. */
  autoLoginTerminalAfterLogout = true;
  wantedUserType?: UserType;
  terminalAuthResponse?: TerminalAuthResponse;
  canShowLoginButton: Observable<boolean> = this.isLoggedIn.pipe(
    map((isLoggedIn) => !isLoggedIn && this.isCashierStation),
  );
  /** Who has logged in is told after the login itself, with the time of the last one. */
  canShowLogoutButton: Observable<boolean> = merge(this.isLoggedIn, this.lastLoginAt$).pipe(
    map(() => this.isLoggedInAsPlayer() || this.isLoggedInAsMerchant()),
  );

  private readonly deviceLogin = commands();
  /** Until the server has said who was there before, and has let him go. */
  private hasJustBegun = config.app === AppType.terminal && isFirstPage();
  protected isLogging = false;
  protected readonly terminal = terminalHost;
  private readonly dialogs = inject(DialogOutletService);
  private readonly displayLink = inject(DisplayLink);

  constructor() {
    super();
    this.initTerminalRefreshSessionInterval();
  }

  terminalAuth(userType: UserType): void {
    if (!this.isOnMainDisplay || !this.terminal.TerminalSignedId || this.isLogging) return;
    this.allowTerminalAuth(userType);
  }

  needsTerminalAuth(info: UserInfo): boolean {
    const isUnknownDevice = this.userType === null && info.user_type !== UserType.player;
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
    this.generateToken().subscribe({
      next: (token) => this.authenticate(userType, token),
      error: (error: HttpErrorResponse) => {
        console.error(`no token for the device login: ${error.status}`);
        this.isLogging = false;
      },
    });
  }

  protected async getSignedId(token: string): Promise<SignedId> {
    return this.terminal.TerminalSignedId!(token);
  }

  protected handleTerminalAuthError(refusal?: UserApiError): void {
    this.terminalAuthErrorResponse$.next(refusal);
    this.snackbarService.show({ content: SnackContentEnum.CANNOT_LOGIN_AS_TERMINAL });
    this.isLogging = false;
  }

  protected isNewMerchant(info: UserInfo): boolean {
    return info.user_type === UserType.merchant && this.userType !== UserType.merchant;
  }

  /** A device asks at intervals instead: it stays on one page for hours. */
  protected override initCheckSession(): void {
    return;
  }

  protected override handleGetInfoLoggedResponse(info: UserInfo): void {
    const isLeftBehind = this.hasJustBegun && !this.isLoggedIn.value && info.user_type === UserType.player;
    if (isLeftBehind && this.isOnMainDisplay) {
      this.endFormerLogin();
      return;
    }
    this.hasJustBegun = false;
    if (this.needsTerminalAuth(info)) this.terminalAuth(info.user_type);
    else super.handleGetInfoLoggedResponse(info);
  }

  protected override handleGetInfoNotLoggedResponse(info: UserInfo): void {
    void info;
    this.hasJustBegun = false;
    this.checkTerminalAutoLoginThenLogin();
  }

  /** The terminal has been off or has crashed, and its customer won't have waited. */
  private endFormerLogin(): void {
    this.playerSession.change();
    this.httpUserManagerService
      .get(userApiUrls.logout)
      .pipe(
        retry({ delay: (_, attempt) => patience(attempt) }),
        // By then it would log out the next one.
        this.playerSession.forThisPlayer(),
      )
      .subscribe(() => {
        this.hasJustBegun = false;
        this.handleLogout();
      });
  }

  override handleLogout(): void {
    if (this.userType === UserType.merchant) this.displayLink.send(JSON.stringify({ action: 'video' }));
    super.handleLogout();
    if (this.autoLoginTerminalAfterLogout) this.checkTerminalAutoLoginThenLogin();
  }

  /** A moment without a connection may have kept the device from logging itself in: it tries again, without a restart. */
  protected needsRefresh(isLoggedIn?: boolean): boolean {
    return isLoggedIn !== false || this.autoLoginTerminalAfterLogout;
  }

  private get isOnMainDisplay(): boolean {
    return this.displayLink.currentDisplay.value === DisplayKind.MAIN;
  }

  private get isCashierStation(): boolean {
    return this.settingsService.terminalSerialNumber.includes(CASHIER_STATION);
  }

  private checkTerminalAutoLoginThenLogin(): void {
    this.checkTerminalAutoLogin().then(
      (isAllowed) => {
        // The server keeps one login at a time, and a customer's may still wait for its token.
        const isAwaited = this.dialogs.current === 'two-factor-authentication';
        if (isAllowed && this.userType === null && !isAwaited) this.terminalAuth(UserType.terminal);
      },
      // Without the settings nobody knows whether this device may log itself in.
      () => undefined,
    );
  }

  private generateToken(): Observable<string> {
    return this.httpUserManagerService.get(`${AUTH}generate-token/`);
  }

  private authenticate(userType: UserType, token: string): void {
    void this.deviceLogin.send(this.postTerminalAuth(token), {
      always: (result) => {
        if (result.state === 'done') this.handleTerminalAuth(result.answer, userType);
        else this.handleTerminalAuthError(result.state === 'refused' ? result.refusal : undefined);
      },
      notice: () => undefined,
    });
  }

  private postTerminalAuth(token: string): Command<TerminalAuthResponse> {
    const post = ({ signature, signed_data }: SignedId) =>
      this.httpUserManagerService.post(AUTH, { terminal_signed_id: { signature, signed_data } }, JSON_BODY);
    return new Command((key) =>
      from(this.getSignedId(token)).pipe(switchMap((signedId) => post(signedId).request(key))),
    );
  }

  private handleTerminalAuth(answer: TerminalAuthResponse, userType: UserType): void {
    this.terminalAuthResponse$.next(answer);
    this.terminalAuthResponse = answer;
    this.userType = userType;
    this.isLoggedIn.next(true);
    this.refreshSession();
    this.isLogging = false;
  }

  private initTerminalRefreshSessionInterval(): void {
    this.isLoggedIn
      .pipe(switchMap((isLoggedIn) => interval(this.REFRESH_SESSION_INTERVAL).pipe(map(() => isLoggedIn))))
      .subscribe((isLoggedIn) => {
        if (this.needsRefresh(isLoggedIn)) this.refreshSession();
      });
  }
}

/** A reload, a newer release and the way back from a bank's page go on with the same customer. */
function isFirstPage(): boolean {
  try {
    const isFirst = !sessionStorage.getItem(BEGUN);
    sessionStorage.setItem(BEGUN, 'true');
    return isFirst;
  } catch {
    return false;
  }
}
