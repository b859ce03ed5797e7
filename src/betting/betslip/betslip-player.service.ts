import { Service, inject } from '@angular/core';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { splitList } from '../../core/device/stored-list';
import { ServerClock } from '../../core/requests/server-clock.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { Type } from '../../records/betslip.enums';
import { isSelfService } from '../../session/cashier-station';
import { PlayerSession } from '../../session/player-session';
import { hashOf } from '../../session/shared-login.service';
import { forgetSeenVouchers } from '../receipts/seen-vouchers';
import { PLACEMENTS, isPlacement } from '../pending-operations/stored-fields';
import { MOST_BETS, type StoredBetslipBet, readStoredBets } from './services/bets/stored-bets';
import type { BetPlacement } from './services/placing/bet-placements.service';

const { BETSLIP, BETSLIP_PLAYER, PLACING } = LocalStorageNamespace;
/** In milliseconds. A match that started longer ago than this counts as over. */
const LONG_OVER = 6 * 3_600_000;

interface StoredOwner {
  /** Identifies the owner of the stored betslip: a hash of his login. */
  mark?: string;
  /** The betslip of a player whose session has expired. It is restored when he logs in again. */
  aside?: Record<string, unknown>;
}

/**
 * Makes sure that no player sees another player's betslip. A guest's betslip is kept for the next player who logs in.
 * When a session expires, the betslip is hidden until its owner logs in again. It is deleted if another player logs in
 * first.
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
    session.identified$.subscribe((player) => this.onPlayerIdentified(player));
  }

  /** Clears everything that the next player must not see. */
  forget(): void {
    this.keep({});
    this.store.replace(BETSLIP, {});
    this.forgetResults();
  }

  /**
   * All customers of a terminal share one account, so the results of earlier bets are removed for the next customer.
   * Bets without a known result stay.
   */
  private forgetResults(): void {
    const { placements } = this;
    const others = placements.filter(
      ({ soldBy, result }) => soldBy !== 'terminal' || !result || result.state === 'unknown',
    );
    if (others.length < placements.length) this.replacePlacements(others);
  }

  private onPlayerIdentified(player: string | undefined): void {
    if (player === undefined) return this.putAside();
    const playerHash = hashOf(player);
    const { aside: oldBetslip, mark: owner } = this.stored;
    // When the player closes the message about a placed bet, its selections are removed from the betslip.
    // `detachPlacedBets()` prevents this, because he may have picked one of them again before he logged in.
    const placed = oldBetslip || !owner ? this.detachPlacedBets(playerHash) : [];
    if (oldBetslip) {
      this.keep({ mark: playerHash });
      if (owner === playerHash) this.restoreBetslip(oldBetslip, placed);
    } else if (owner && owner !== playerHash) this.forget();
    if (playerHash !== this.stored.mark) this.keep({ mark: playerHash });
  }

  private putAside(): void {
    if (!this.stored.mark || this.stored.aside) return;
    const betslip = this.store.getLocalStorage(BETSLIP);
    // Customers of a self-service terminal don't come back for their betslips, so these are cleared.
    if (isSelfService(this.settings) || !hasBets(betslip)) return this.forget();
    // The copy must be saved before the betslip is cleared. Otherwise, another tab could find an empty betslip, and the
    // player would lose his bets.
    this.keep({ ...this.stored, aside: betslip });
    this.store.replace(BETSLIP, {});
  }

  private detachPlacedBets(playerHash: string): readonly number[] {
    if (!hasBets(this.store.getLocalStorage(BETSLIP))) return [];
    const { placements } = this;
    const isPlaced = ({ player, result }: BetPlacement) =>
      player === playerHash && (!result || result.state === 'placed');
    const placed = placements.filter(isPlaced).flatMap(({ selections }) => selections);
    if (placed.length)
      this.replacePlacements(placements.map((one) => (isPlaced(one) ? { ...one, selections: [] } : one)));
    return placed;
  }

  private restoreBetslip(oldBetslip: Record<string, unknown>, placed: readonly number[]): void {
    const currentBetslip = this.store.getLocalStorage(BETSLIP);
    if (!hasBets(currentBetslip)) return this.store.replace(BETSLIP, oldBetslip);
    const oldBets = readStoredBets(oldBetslip['bets']);
    const currentBets = readStoredBets(currentBetslip['bets']);
    const known = [...placed, ...currentBets.map(({ selection }) => selection.id)];
    const kept = oldBets.filter(({ selection }) => !known.includes(selection.id));
    const bets = [...kept, ...currentBets].slice(-MOST_BETS);
    // If there is nothing to restore, the current betslip stays unchanged.
    if (bets.length === currentBets.length || kept.every((bet) => this.isLongOver(bet))) return;
    // The merged betslip keeps the bet type of the current betslip, or else of the old betslip. A betslip with only one
    // bet doesn't count, because its type is always `Single`.
    const { activeType } =
      currentBets.length > 1 ? currentBetslip : oldBets.length > 1 ? oldBetslip : { activeType: Type.Combi };
    // The player hasn't chosen any stakes for the merged betslip, so all stakes are 0.
    this.store.replace(BETSLIP, { activeType, bets: bets.map((bet) => ({ ...bet, stake: 0 })) });
  }

  /** A match without a date never counts as over. */
  private isLongOver({ match }: StoredBetslipBet): boolean {
    return this.clock.now() - Date.parse(match?.date ?? '') > LONG_OVER;
  }

  private get placements(): readonly BetPlacement[] {
    return splitList<BetPlacement>(this.store.getLocalStorage(PLACING)[PLACEMENTS], isPlacement)[0];
  }
  private replacePlacements(placements: readonly BetPlacement[]): void {
    const record = this.store.getLocalStorage(PLACING);
    const [, unreadable] = splitList(record[PLACEMENTS], isPlacement);
    this.store.replace(PLACING, { ...record, [PLACEMENTS]: [...unreadable, ...placements] });
  }

  private get stored(): StoredOwner {
    return this.store.getLocalStorage(BETSLIP_PLAYER);
  }
  private keep(record: StoredOwner): void {
    this.store.updateLocalStorage(BETSLIP_PLAYER, { ...record });
  }
}

const hasBets = ({ bets }: { bets?: unknown }): boolean => Array.isArray(bets) && bets.length > 0;
