import { Service, computed, inject, signal } from '@angular/core';
import { filter, map, merge } from 'rxjs';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { Door } from '../../../session/door/door.service';
import { PlayerSession } from '../../../session/player-session';

/** Logs the player out at his request, whatever page he is on. */
@Service()
export class LogoutService {
  private readonly door = inject(Door);
  private readonly dialogs = inject(DialogOutletService);
  private readonly isStillIn = signal(false);

  /**
   * Whether the logout has failed. Every tab says so, even after a reload: nobody may believe himself logged out while
   * the session goes on.
   */
  readonly hasFailed = computed(() => this.isStillIn() && !this.door.isLoggingOut());
  readonly isCovered = computed(() => this.isStillIn() || this.door.isLoggingOut());

  constructor() {
    const isGone = inject(PlayerSession).named$.pipe(filter((player) => player === undefined));
    merge(this.door.logoutFailed$.pipe(map(() => true)), isGone.pipe(map(() => false))).subscribe((isIn) =>
      this.isStillIn.set(isIn),
    );
  }

  async logOut(): Promise<void> {
    // Leads to the start page. A login dialog that somebody has opened meanwhile stays open over it.
    if (await this.door.logOut()) void this.dialogs.changePage('/');
  }

  /** Called when the player has read that the logout failed, and goes back to his account. */
  stay(): void {
    this.isStillIn.set(false);
  }
}
