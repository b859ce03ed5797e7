import { Service, inject } from '@angular/core';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { ServerClock } from '../../core/requests/server-clock.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { Type } from '../../records/betslip.enums';
import { isSelfService } from '../../session/cashier-station';
import { PlayerSession } from '../../session/player-session';
import { markOf } from '../../session/shared-login.service';
import { forgetSeenVouchers } from '../receipts/seen-vouchers';
import { WISHES } from '../wishes/stored-fields';
import { MOST_BETS, type StoredBetslipBet, readStoredBets } from './services/bets/stored-bets';
import type { Placing } from './services/placing/wishes.service';

const { BETSLIP, BETSLIP_PLAYER, PLACING } = LocalStorageNamespace;
/** Milliseconds after its start by which every match is over. */
const LONG_OVER = 6 * 3_600_000;

interface Kept {
  mark?: string;
  /** The betslip of a player whose session has ended. */
  aside?: Record<string, unknown>;
}

/**
 * Keeps track of whose betslip lies on the device. The stored betslip is cleared with its player's logout and before
 * somebody else's login. What a guest has picked belongs to whoever logs in. A player whose session ended by itself
 * finds his betslip again; until then it is put aside, and whoever else is there sees nothing of it.
 */
@Service()
export class BetslipPlayer {
  private readonly settings = inject(SettingsService);
  private readonly clock = inject(ServerClock);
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

  /** Clears bets, stakes and all else: the next customer begins anew. */
  forget(): void {
    this.keep({});
    this.store.replace(BETSLIP, {});
    this.forgetResults();
  }

  /**
   * All customers of a terminal share its account: the next one must not be shown how an earlier one's bet has ended.
   */
  private forgetResults(): void {
    const { placings } = this;
    const others = placings.filter(
      ({ soldBy, result }) => soldBy !== 'terminal' || !result || result.state === 'unknown',
    );
    if (others.length < placings.length) this.replacePlacings(others);
  }

  private follow(player: string | undefined): void {
    if (player === undefined) return this.putAside();
    const mark = markOf(player);
    const { aside, mark: owner } = this.kept;
    // The player may still have to close the results of earlier bets: that must not remove what he has picked as a
    // guest.
    const placed = aside || !owner ? this.partResults(mark) : [];
    if (aside) {
      this.keep({ mark });
      if (owner === mark) this.giveBack(aside, placed);
    } else if (owner && owner !== mark) this.forget();
    if (mark !== this.kept.mark) this.keep({ mark });
  }

  private putAside(): void {
    if (!this.kept.mark || this.kept.aside) return;
    const betslip = this.store.getLocalStorage(BETSLIP);
    // An empty betslip isn't kept, nor one at a self-service terminal: its customer doesn't come back.
    if (isSelfService(this.settings) || !hasBets(betslip)) return this.forget();
    // The betslip is put aside before the store is emptied: else another tab could put aside an empty one.
    this.keep({ ...this.kept, aside: betslip });
    this.store.replace(BETSLIP, {});
  }

  /**
   * Separates the player's earlier bets, placed or still under way, from the betslip: closing their results removes
   * nothing from it. Returns the selections of those bets.
   */
  private partResults(mark: string): readonly number[] {
    if (!hasBets(this.store.getLocalStorage(BETSLIP))) return [];
    const { placings } = this;
    const isPlaced = ({ player, result }: Placing) => player === mark && (!result || result.state === 'placed');
    const placed = placings.filter(isPlaced).flatMap(({ selections }) => selections);
    if (placed.length) this.replacePlacings(placings.map((one) => (isPlaced(one) ? { ...one, selections: [] } : one)));
    return placed;
  }

  private giveBack(aside: Record<string, unknown>, placed: readonly number[]): void {
    const picked = this.store.getLocalStorage(BETSLIP);
    if (!hasBets(picked)) return this.store.replace(BETSLIP, aside);
    const old = readStoredBets(aside['bets']);
    const todays = readStoredBets(picked['bets']);
    const known = [...placed, ...todays.map(({ selection }) => selection.id)];
    const kept = old.filter(({ selection }) => !known.includes(selection.id));
    const bets = [...kept, ...todays].slice(-MOST_BETS);
    // When the betslip that was put aside adds no bet, the present one keeps its stakes and bet type.
    if (bets.length === todays.length || kept.every((bet) => this.isLongOver(bet))) return;
    // The bet type is the one chosen for several bets: on the present betslip, else on the one put aside. With only one
    // bet on each, the two become a combination, as two picks in a row do.
    const { activeType } = todays.length > 1 ? picked : old.length > 1 ? aside : { activeType: Type.Combi };
    // Nobody has chosen a stake for the old and the new bets together.
    this.store.replace(BETSLIP, { activeType, bets: bets.map((bet) => ({ ...bet, stake: 0 })) });
  }

  /**
   * A match that has begun may still be live: it counts as over only after `LONG_OVER`. Without a date it never does.
   */
  private isLongOver({ match }: StoredBetslipBet): boolean {
    return this.clock.now() - Date.parse(match?.date ?? '') > LONG_OVER;
  }

  private get placings(): readonly Placing[] {
    return (this.store.getLocalStorage(PLACING)[WISHES] ?? []) as Placing[];
  }
  private replacePlacings(placings: readonly Placing[]): void {
    this.store.replace(PLACING, { ...this.store.getLocalStorage(PLACING), [WISHES]: placings });
  }

  private get kept(): Kept {
    return this.store.getLocalStorage(BETSLIP_PLAYER);
  }
  private keep(kept: Kept): void {
    this.store.updateLocalStorage(BETSLIP_PLAYER, { ...kept });
  }
}

const hasBets = ({ bets }: { bets?: unknown }): boolean => Array.isArray(bets) && bets.length > 0;
