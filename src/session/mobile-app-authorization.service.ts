import { Service, inject } from '@angular/core';
import { Router } from '@angular/router';
import { from, switchMap, tap } from 'rxjs';
import { UserType } from '../records/account.enums';
import type { SignedId, UserApiError, UserInfo } from '../records/session.model';
import { DeviceTypeService } from '../core/device/device-type.service';
import { onAppResume } from '../core/live/on-app-resume';
import { Command } from '../core/requests/command';
import { DeviceKeyService } from './device-key.service';
import { TerminalAuthorizationService } from './terminal-authorization.service';

/**
 * The phone app's session. A cashier can use a phone as a till: the app then signs the phone's device id itself,
 * without a host program.
 */
@Service()
export class MobileAppAuthorizationService extends TerminalAuthorizationService {
  private readonly deviceKeyService = inject(DeviceKeyService);
  private readonly deviceTypeService = inject(DeviceTypeService);
  private readonly router = inject(Router);
  /**
   * Whether the page that registers the cashier's phone has opened since his login. It opens by itself only once, as he
   * may not want to use the phone as a till.
   */
  private readonly isLedToMapping = this.playerSession.state(false);

  constructor() {
    super();
    // If the sportsbook refuses a cashier's phone when the app starts, the app shows nobody as logged in and doesn't
    // poll the server. So whenever the app is resumed, it checks whether the phone has been accepted in the meantime.
    onAppResume(() => {
      const isCashier = this.infoResponseSubject$.value?.user_type === UserType.merchant;
      if (isCashier && this.userType() === null) this.refreshSession();
    });
  }

  override terminalAuth(userType: UserType): void {
    if (!this.isLogging) this.allowTerminalAuth(userType);
  }

  override needsTerminalAuth(info: UserInfo): boolean {
    return this.isNewMerchant(info) || this.forceNeedsTerminalAuth;
  }

  /** Registers the phone's own public key. Any key that the caller passes is ignored. */
  override mapNewTerminal(name: string | null): Command<{ name: string } | null> {
    return new Command((key) =>
      from(this.deviceKeyService.publicKey()).pipe(
        switchMap((publicKey) => super.mapNewTerminal(name, publicKey).request(key)),
        tap(() => this.deviceKeyService.confirmMapping()),
      ),
    );
  }

  /** Unlike a terminal, a phone never logs itself in. So there is nothing to refresh while nobody is logged in. */
  protected override needsRefresh(isLoggedIn?: boolean): boolean {
    return !!isLoggedIn;
  }

  protected override async getSignedId(token: string): Promise<SignedId> {
    const key = await this.deviceKeyService.signingKey();
    return this.generateSignedId(token, this.deviceTypeService.mobileDeviceId, key);
  }

  /**
   * Emits `isLoggedIn` only if it has changed, because the user info is also read between the two steps of a login,
   * when nobody is logged in yet.
   */
  protected override handleGetInfoNotLoggedResponse(): void {
    this.emitLoginChange(false);
  }

  protected override handleTerminalAuthError(refusal?: UserApiError): void {
    this.terminalAuthErrorResponse$.next(refusal);
    // Opens the mapping page only if the server has refused the phone. If `refusal` is undefined, the response was
    // lost, and the phone may be registered after all.
    if (!refusal || this.isLedToMapping()) return;
    this.isLedToMapping.set(true);
    void this.router.navigateByUrl('/en/mapping-settings');
  }

  override handleLogout(): void {
    this.logoutWithoutHttp();
  }
}
