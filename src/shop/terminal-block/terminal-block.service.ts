import { Service, inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { Subject, filter } from 'rxjs';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { GetInfoStatus, UserType } from '../../records/account.enums';
import type { UserInfo } from '../../records/session.model';
import { AuthorizationService } from '../../session/authorization.service';
import { Door } from '../../session/door/door.service';
import { NavigationService } from '../../session/navigation/navigation.service';

/** Blocks a terminal whose credit has reached the limit, until a cashier logs in. */
@Service()
export class TerminalBlockService {
  /** Emits when a player logs in at the blocked terminal. Only a cashier's login unblocks it. */
  readonly releaseRefused = new Subject<void>();

  private readonly session = inject(AuthorizationService);
  private readonly door = inject(Door);
  private readonly navigationService = inject(NavigationService);
  private readonly dialogs = inject(DialogOutletService);
  private isBlocked = false;

  constructor() {
    this.session.infoResponseSubject$.subscribe((info) => this.checkRelease(info));
    inject(Router)
      .events.pipe(filter((event) => event instanceof NavigationEnd))
      .subscribe(() => this.keepBlocked());
  }

  get isOn(): boolean {
    return this.isBlocked;
  }

  block(): void {
    this.isBlocked = true;
    void this.navigationService.blockTerminal();
  }

  release(): void {
    this.isBlocked = false;
    void this.navigationService.unblockTerminal();
  }

  /** Another dialog may replace the blocking dialog. When that other dialog closes, the blocking dialog opens again. */
  private keepBlocked(): void {
    if (this.isBlocked && !this.dialogs.current) void this.navigationService.blockTerminal();
  }

  /** Unblocks the terminal when a cashier logs in. A player who logs in is logged out again. */
  private checkRelease(info?: UserInfo): void {
    if (!this.isBlocked || info?.status !== GetInfoStatus.LOGGED || info.user_type === UserType.terminal) return;
    if (info.user_type === UserType.merchant) return this.release();
    this.releaseRefused.next();
    void this.door.logOut();
    void this.navigationService.blockTerminal();
  }
}
