import { Service, inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { Subject, filter } from 'rxjs';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { GetInfoStatus, UserType } from '../../records/account.enums';
import type { UserInfo } from '../../records/session.model';
import { AuthorizationService } from '../../session/authorization.service';
import { Door } from '../../session/door/door.service';
import { NavigationService } from '../../session/navigation/navigation.service';

/** Keeps customers from a terminal that holds as much money as it may, until a cashier logs in. */
@Service()
export class TerminalBlockService {
  /** Emits when somebody other than a cashier has tried to unblock the terminal. */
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

  /** Shows the dialog that blocks the terminal again, after another dialog has taken its place and closed. */
  private keepBlocked(): void {
    if (this.isBlocked && !this.dialogs.current) void this.navigationService.blockTerminal();
  }

  /** Only a cashier can unblock the terminal. Anybody else who logs in on it meanwhile is logged out. */
  private checkRelease(info?: UserInfo): void {
    if (!this.isBlocked || info?.status !== GetInfoStatus.LOGGED || info.user_type === UserType.terminal) return;
    if (info.user_type === UserType.merchant) return this.release();
    this.releaseRefused.next();
    void this.door.logOut();
    void this.navigationService.blockTerminal();
  }
}
