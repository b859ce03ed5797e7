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
 * Keeps track of who is logged in to the phone app. If a cashier uses the phone as a till, the app itself signs the
 * phone's device id. On terminals, the host program signs the device's identity.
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
    // The operator may approve a cashier's phone while the app is in the background. Without this check, the cashier
    // could still be shown as logged out when he returns to the app.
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

  /** When nobody is logged in, a terminal logs itself in, but a phone only shows the logged-out state. */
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
