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

/** A cashier can use the phone as a till: it then signs its own device id. */
@Service()
export class MobileAppAuthorizationService extends TerminalAuthorizationService {
  private readonly deviceKeyService = inject(DeviceKeyService);
  private readonly deviceTypeService = inject(DeviceTypeService);
  private readonly router = inject(Router);
  /**
   * Whether the cashier has been led to the page that registers his phone. Once for each login is enough: he may go on
   * without a till.
   */
  private readonly isLedToMapping = this.playerSession.state(false);

  constructor() {
    super();
    // A cashier's phone that was refused at the start looks logged out, and nothing else would ask the server again.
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

  /** A phone registers its own public key: one that the caller passes is ignored. */
  override mapNewTerminal(name: string | null): Command<{ name: string } | null> {
    return new Command((key) =>
      from(this.deviceKeyService.publicKey()).pipe(
        switchMap((publicKey) => super.mapNewTerminal(name, publicKey).request(key)),
        tap(() => this.deviceKeyService.confirmMapping()),
      ),
    );
  }

  /** A phone never logs itself in. */
  protected override needsRefresh(isLoggedIn?: boolean): boolean {
    return !!isLoggedIn;
  }

  protected override async getSignedId(token: string): Promise<SignedId> {
    const key = await this.deviceKeyService.signingKey();
    return this.generateSignedId(token, this.deviceTypeService.mobileDeviceId, key);
  }

  /**
   * Emits only if `isLoggedIn` changes: the user info is also read between a login's two steps, when nobody is logged
   * in yet.
   */
  protected override handleGetInfoNotLoggedResponse(): void {
    this.emitLoginChange(false);
  }

  protected override handleTerminalAuthError(refusal?: UserApiError): void {
    this.terminalAuthErrorResponse$.next(refusal);
    // No refusal means that the server's answer was lost: this phone may be registered all the same.
    if (!refusal || this.isLedToMapping()) return;
    this.isLedToMapping.set(true);
    void this.router.navigateByUrl('/en/mapping-settings');
  }

  override handleLogout(): void {
    this.logoutWithoutHttp();
  }
}
