import { Service, inject } from '@angular/core';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { PlayerSession } from '../../session/player-session';
import { markOf } from '../../session/shared-login.service';
import { MOST_BETS, readStoredBets } from './services/bets/stored-bets';

const { BETSLIP, BETSLIP_PLAYER } = LocalStorageNamespace;

interface Kept {
  mark?: string;
  /** The betslip of a player whose session has ended. */
  aside?: Record<string, unknown>;
}

/**
 * Whose betslip lies on the device. It goes with its player's logout and before somebody else's login. What a guest has
 * picked belongs to whoever logs in. A player whose session ended by itself finds his betslip again; until then it is put
 * aside, and whoever else is there sees nothing of it.
 */
@Service()
export class BetslipPlayer {
  private readonly store = inject(LocalStorageService);

  constructor() {
    const session = inject(PlayerSession);
    this.store.initialize(BETSLIP);
    this.store.initialize(BETSLIP_PLAYER);
    session.left$.subscribe(() => this.forget());
    session.named$.subscribe((player) => this.follow(player));
  }

  /** Bets, stakes and all else: the next customer begins anew. */
  forget(): void {
    this.keep({});
    this.store.replace(BETSLIP, {});
  }

  private follow(player: string | undefined): void {
    if (player === undefined) return this.putAside();
    const mark = markOf(player);
    const { aside, mark: owner } = this.kept;
    // What has been picked since is a guest's, and stays.
    if (aside) {
      this.keep({ mark });
      if (owner === mark) this.store.replace(BETSLIP, join(aside, this.store.getLocalStorage(BETSLIP)));
    } else if (owner && owner !== mark) this.forget();
    if (mark !== this.kept.mark) this.keep({ mark });
  }

  private putAside(): void {
    if (!this.kept.mark || this.kept.aside) return;
    const betslip = this.store.getLocalStorage(BETSLIP);
    // Nobody comes back to a shop's device, or for an empty betslip.
    if (config.app === AppType.terminal || !hasBets(betslip)) return this.forget();
    // First of all, so that another tab never finds an empty betslip to put aside.
    this.keep({ ...this.kept, aside: betslip });
    this.store.replace(BETSLIP, {});
  }

  private get kept(): Kept {
    return this.store.getLocalStorage(BETSLIP_PLAYER);
  }
  private keep(kept: Kept): void {
    this.store.updateLocalStorage(BETSLIP_PLAYER, { ...kept });
  }
}

/** Nobody has staked anything on all of them, so no amount comes along. */
function join(aside: Record<string, unknown>, picked: Record<string, unknown>): Record<string, unknown> {
  if (!hasBets(picked)) return aside;
  const all = [...readStoredBets(aside['bets']), ...readStoredBets(picked['bets'])];
  const bets = new Map(all.map((bet) => [bet.selection.id, { ...bet, stake: 0 }]));
  return { activeType: aside['activeType'], bets: [...bets.values()].slice(-MOST_BETS) };
}

const hasBets = ({ bets }: { bets?: unknown }): boolean => Array.isArray(bets) && bets.length > 0;
