import { Service, computed, inject, signal } from '@angular/core';
import { filter, map, merge } from 'rxjs';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { Door } from '../../../session/door/door.service';
import { PlayerSession } from '../../../session/player-session';

/** Ends the session by the player's own wish, from wherever it is asked for. */
@Service()
export class LogoutService {
  private readonly door = inject(Door);
  private readonly dialogs = inject(DialogOutletService);
  private readonly isStillIn = signal(false);

  /** In every tab, and after a reload: nobody may take himself for logged out while the session goes on. */
  readonly hasFailed = computed(() => this.isStillIn() && !this.door.isLeaving());
  readonly isCovered = computed(() => this.isStillIn() || this.door.isLeaving());

  constructor() {
    const isGone = inject(PlayerSession).named$.pipe(filter((player) => player === undefined));
    merge(this.door.stayed$.pipe(map(() => true)), isGone.pipe(map(() => false))).subscribe((isIn) =>
      this.isStillIn.set(isIn),
    );
  }

  async logOut(): Promise<void> {
    // Who logs in again at once has the dialog open by then.
    if (await this.door.leave()) void this.dialogs.changePage('/');
  }

  /** He has read that he is still logged in. */
  stay(): void {
    this.isStillIn.set(false);
  }
}
