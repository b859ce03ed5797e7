import { Service, computed, inject, signal } from '@angular/core';
import { filter, map, merge } from 'rxjs';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { Door } from '../../../session/door/door.service';
import { PlayerSession } from '../../../session/player-session';

@Service()
export class LogoutService {
  private readonly door = inject(Door);
  private readonly dialogs = inject(DialogOutletService);
  private readonly isStillIn = signal(false);

  /**
   * Whether the logout has failed. All tabs show this, even after a reload, so that nobody believes he is logged out
   * when he isn't.
   */
  readonly hasFailed = computed(() => this.isStillIn() && !this.door.isLoggingOut());
  readonly isCovered = computed(() => this.isStillIn() || this.door.isLoggingOut());

  constructor() {
    const isGone = inject(PlayerSession).identified$.pipe(filter((player) => player === undefined));
    merge(this.door.logoutFailed$.pipe(map(() => true)), isGone.pipe(map(() => false))).subscribe((isIn) =>
      this.isStillIn.set(isIn),
    );
  }

  async logOut(): Promise<void> {
    // Opens the start page. If somebody has opened a login dialog in the meantime, that dialog stays open.
    if (await this.door.logOut()) void this.dialogs.changePage('/');
  }

  /** Called when the player dismisses the message that the logout has failed. */
  stay(): void {
    this.isStillIn.set(false);
  }
}
