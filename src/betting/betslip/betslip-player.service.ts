import { Service, inject } from '@angular/core';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { PickedSelections } from '../../offer/odds/picked-selections';
import { PlayerSession } from '../../session/player-session';
import { markOf } from '../../session/shared-login.service';

const { BETSLIP, BETSLIP_PLAYER } = LocalStorageNamespace;

/**
 * Whose betslip lies on the device. It goes with its player's logout and before somebody else's login. What a guest has
 * picked belongs to whoever logs in, and a player whose session ended by itself finds his betslip again.
 */
@Service()
export class BetslipPlayer {
  private readonly store = inject(LocalStorageService);
  private readonly picked = inject(PickedSelections);
  private isNobodyThere = false;

  constructor() {
    const session = inject(PlayerSession);
    this.store.initialize(BETSLIP);
    this.store.initialize(BETSLIP_PLAYER);
    session.left$.subscribe(() => this.forget());
    session.named$.subscribe((player) => this.follow(player));
    this.picked.ids.subscribe(() => this.passToGuest());
  }

  /** Bets, stakes and all else: the next customer begins anew. */
  forget(): void {
    this.setOwner(null);
    this.store.replace(BETSLIP, {});
  }

  private follow(player: string | undefined): void {
    this.isNobodyThere = player === undefined;
    const mark = player === undefined ? null : markOf(player);
    // Nobody comes back to a shop's device.
    const isOver = mark !== null || config.app === AppType.terminal;
    if (this.owner && isOver && this.owner !== mark) this.forget();
    if (mark) this.setOwner(mark);
    this.passToGuest();
  }

  /** An empty betslip is waited for by nobody, and a guest's picks on it are his own. */
  private passToGuest(): void {
    if (this.isNobodyThere && this.owner && this.picked.ids.value.size === 0) this.forget();
  }

  private get owner(): string | null {
    return this.store.getValue<string>(BETSLIP_PLAYER, 'mark');
  }
  private setOwner(mark: string | null): void {
    if (mark !== this.owner) this.store.setValue(BETSLIP_PLAYER, 'mark', mark);
  }
}
