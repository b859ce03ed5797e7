import { Service, inject } from '@angular/core';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { isCashierStation } from '../../session/cashier-station';
import { PlayerSession } from '../../session/player-session';
import { markOf } from '../../session/shared-login.service';
import { MOST_BETS, readStoredBets } from './services/bets/stored-bets';
import type { Placing } from './services/placing/wishes.service';
import { forgetSeenVouchers } from '../receipts/seen-vouchers';

const { BETSLIP, BETSLIP_PLAYER, PLACING } = LocalStorageNamespace;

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
  private readonly settings = inject(SettingsService);
  private readonly store = inject(LocalStorageService);

  constructor() {
    const session = inject(PlayerSession);
    this.store.initialize(BETSLIP);
    this.store.initialize(BETSLIP_PLAYER);
    this.store.initialize(PLACING);
    session.left$.subscribe(() => {
      this.forget();
      forgetSeenVouchers(this.store);
    });
    session.named$.subscribe((player) => this.follow(player));
  }

  /** Bets, stakes and all else: the next customer begins anew. */
  forget(): void {
    this.keep({});
    this.store.replace(BETSLIP, {});
    this.forgetResults();
  }

  /** All customers of a terminal share its account, and so the results that nobody has closed. */
  private forgetResults(): void {
    const placings = this.store.getValue<Placing[]>(PLACING, 'wishes') ?? [];
    const others = placings.filter(
      ({ soldBy, result }) => soldBy !== 'terminal' || !result || result.state === 'unknown',
    );
    if (others.length < placings.length)
      this.store.replace(PLACING, { ...this.store.getLocalStorage(PLACING), wishes: others });
  }

  private follow(player: string | undefined): void {
    if (player === undefined) return this.putAside();
    const mark = markOf(player);
    const { aside, mark: owner } = this.kept;
    // What has been picked since is a guest's, and stays.
    if (aside) {
      this.keep({ mark });
      if (owner === mark) this.giveBack(aside, mark);
    } else if (owner && owner !== mark) this.forget();
    if (mark !== this.kept.mark) this.keep({ mark });
  }

  private putAside(): void {
    if (!this.kept.mark || this.kept.aside) return;
    const betslip = this.store.getLocalStorage(BETSLIP);
    // Nobody comes back to a terminal that customers serve themselves at, or for an empty betslip.
    const isSelfService = config.app === AppType.terminal && !isCashierStation(this.settings);
    if (isSelfService || !hasBets(betslip)) return this.forget();
    // First of all, so that another tab never finds an empty betslip to put aside.
    this.keep({ ...this.kept, aside: betslip });
    this.store.replace(BETSLIP, {});
  }

  private giveBack(aside: Record<string, unknown>, mark: string): void {
    const picked = this.store.getLocalStorage(BETSLIP);
    if (!hasBets(picked)) return this.store.replace(BETSLIP, aside);
    // What he has placed, and read so, leaves the betslip by now.
    const { wishes = [] } = this.store.getLocalStorage(PLACING) as { wishes?: Placing[] };
    const read = wishes.filter(({ isRead, player, result }) => isRead && player === mark && result?.state === 'placed');
    const placed = new Set(read.flatMap(({ selections }) => selections));
    const kept = readStoredBets(aside['bets']).filter(({ selection }) => !placed.has(selection.id));
    if (kept.length === 0) return;
    // Nobody has staked anything on all of them.
    const all = [...kept, ...readStoredBets(picked['bets'])].map((bet) => ({ ...bet, stake: 0 }));
    const bets = [...new Map(all.map((bet) => [bet.selection.id, bet])).values()].slice(-MOST_BETS);
    // A single pick had no other type to choose.
    this.store.replace(BETSLIP, { activeType: (kept.length > 1 ? aside : picked)['activeType'], bets });
  }

  private get kept(): Kept {
    return this.store.getLocalStorage(BETSLIP_PLAYER);
  }
  private keep(kept: Kept): void {
    this.store.updateLocalStorage(BETSLIP_PLAYER, { ...kept });
  }
}

const hasBets = ({ bets }: { bets?: unknown }): boolean => Array.isArray(bets) && bets.length > 0;
