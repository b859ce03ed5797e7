import { Service, inject } from '@angular/core';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { ServerClock } from '../../core/requests/server-clock.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { Type } from '../../records/betslip.enums';
import { isSelfService } from '../../session/cashier-station';
import { PlayerSession } from '../../session/player-session';
import { hashOf } from '../../session/shared-login.service';
import { forgetSeenVouchers } from '../receipts/seen-vouchers';
import { PLACEMENTS } from '../pending-operations/stored-fields';
import { MOST_BETS, type StoredBetslipBet, readStoredBets } from './services/bets/stored-bets';
import type { BetPlacement } from './services/placing/bet-placements.service';

const { BETSLIP, BETSLIP_PLAYER, PLACING } = LocalStorageNamespace;
/** Every match is over by this many milliseconds after its start. */
const LONG_OVER = 6 * 3_600_000;

interface StoredOwner {
  /** Hash of the player's login. */
  mark?: string;
  /** The betslip of a player whose session has ended. */
  aside?: Record<string, unknown>;
}

/**
 * Keeps track of whose betslip is stored on the device. The stored betslip is cleared when its player logs out and
 * before somebody else logs in. What a guest has picked belongs to whoever logs in next. If a player's session ends by
 * itself, his betslip is put aside, hidden from everybody else, until he logs in again.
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
    session.named$.subscribe((player) => this.onPlayerNamed(player));
  }

  /** Clears bets, stakes and everything else, so that nothing is left for the next customer. */
  forget(): void {
    this.keep({});
    this.store.replace(BETSLIP, {});
    this.forgetResults();
  }

  /**
   * All customers of a terminal share its account: the next one must not be shown how an earlier one's bet has ended.
   */
  private forgetResults(): void {
    const { placements } = this;
    const others = placements.filter(
      ({ soldBy, result }) => soldBy !== 'terminal' || !result || result.state === 'unknown',
    );
    if (others.length < placements.length) this.replacePlacements(others);
  }

  private onPlayerNamed(player: string | undefined): void {
    if (player === undefined) return this.putAside();
    const playerHash = hashOf(player);
    const { aside, mark: owner } = this.stored;
    // Closing the result of a placed bet removes that bet's selections from the betslip. It must not remove what the
    // player has picked as a guest since.
    const placed = aside || !owner ? this.detachResults(playerHash) : [];
    if (aside) {
      this.keep({ mark: playerHash });
      if (owner === playerHash) this.restoreBetslip(aside, placed);
    } else if (owner && owner !== playerHash) this.forget();
    if (playerHash !== this.stored.mark) this.keep({ mark: playerHash });
  }

  private putAside(): void {
    if (!this.stored.mark || this.stored.aside) return;
    const betslip = this.store.getLocalStorage(BETSLIP);
    // An empty betslip isn't kept, nor one at a self-service terminal: its customer doesn't come back.
    if (isSelfService(this.settings) || !hasBets(betslip)) return this.forget();
    // The betslip is put aside before the store is emptied: else another tab could put aside an empty one.
    this.keep({ ...this.stored, aside: betslip });
    this.store.replace(BETSLIP, {});
  }

  /**
   * Clears the selections that are recorded for the player's earlier bets, placed or still under way, so that closing
   * their results removes nothing from the betslip. Returns those selections.
   */
  private detachResults(playerHash: string): readonly number[] {
    if (!hasBets(this.store.getLocalStorage(BETSLIP))) return [];
    const { placements } = this;
    const isPlaced = ({ player, result }: BetPlacement) =>
      player === playerHash && (!result || result.state === 'placed');
    const placed = placements.filter(isPlaced).flatMap(({ selections }) => selections);
    if (placed.length)
      this.replacePlacements(placements.map((one) => (isPlaced(one) ? { ...one, selections: [] } : one)));
    return placed;
  }

  private restoreBetslip(aside: Record<string, unknown>, placed: readonly number[]): void {
    const picked = this.store.getLocalStorage(BETSLIP);
    if (!hasBets(picked)) return this.store.replace(BETSLIP, aside);
    const old = readStoredBets(aside['bets']);
    const todays = readStoredBets(picked['bets']);
    const known = [...placed, ...todays.map(({ selection }) => selection.id)];
    const kept = old.filter(({ selection }) => !known.includes(selection.id));
    const bets = [...kept, ...todays].slice(-MOST_BETS);
    // When the betslip that was put aside adds no bet, the present one keeps its stakes and bet type.
    if (bets.length === todays.length || kept.every((bet) => this.isLongOver(bet))) return;
    // The bet type comes from a betslip with several bets: from the present one, else from the one put aside. With only
    // one bet on each, the two become a combination, as two picks in a row do.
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

  private get placements(): readonly BetPlacement[] {
    return (this.store.getLocalStorage(PLACING)[PLACEMENTS] ?? []) as BetPlacement[];
  }
  private replacePlacements(placements: readonly BetPlacement[]): void {
    this.store.replace(PLACING, { ...this.store.getLocalStorage(PLACING), [PLACEMENTS]: placements });
  }

  private get stored(): StoredOwner {
    return this.store.getLocalStorage(BETSLIP_PLAYER);
  }
  private keep(record: StoredOwner): void {
    this.store.updateLocalStorage(BETSLIP_PLAYER, { ...record });
  }
}

const hasBets = ({ bets }: { bets?: unknown }): boolean => Array.isArray(bets) && bets.length > 0;
