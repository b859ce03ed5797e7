import { Service, inject } from '@angular/core';
import { Subject, filter, merge } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { VisibilityService } from '../../../../core/live/visibility.service';
import { WebsocketService } from '../../../../core/live/websocket.service';
import { MatchesService } from '../../../../offer/store/matches.service';
import type { Match } from '../../../../records/match.model';
import { ToggleService } from '../../toggle.service';
import type { BetslipBet, RestoredBets } from './betslip-bet';
import { type StoredBetslipBet, prepareBetsForLocalStorage, readStoredBets } from './stored-bets';

const { BETSLIP } = LocalStorageNamespace;
/** If the server can't be reached, the app waits this many milliseconds before it tries again to restore the bets. */
const RETRY_DELAY = 5_000;

/** Saves the bets on the device and restores them after a restart. Restored bets get the current odds. */
@Service()
export class StoredBetsService {
  private readonly matchesService = inject(MatchesService);
  private readonly store = inject(LocalStorageService);
  /** Stored bets that are still to be restored. Every save includes them, so that they aren't lost. */
  private missing: readonly StoredBetslipBet[] = [];
  /** Number of bets that were already on the betslip when restoring began. */
  private present = 0;
  private isAsking = false;
  private lastAsked = 0;
  private nextTry?: ReturnType<typeof setTimeout>;

  /**
   * Emits the stored bets that are still offered. `isPending` returns true until all subscribers have processed them.
   */
  readonly found$ = new Subject<readonly BetslipBet[]>();
  readonly restored$ = new Subject<RestoredBets>();
  /** Emits when the stored bets were replaced by another tab, a login or a logout. */
  readonly replaced$ = this.store.replaced.pipe(filter((store) => store === BETSLIP));

  constructor() {
    this.store.initialize(BETSLIP);
    merge(
      inject(VisibilityService).isAppActive().pipe(filter(Boolean)),
      inject(WebsocketService).reopened$,
      inject(ToggleService).toggleChange.pipe(filter(Boolean)),
    )
      .pipe(filter(() => this.missing.length > 0 && !this.isAsking))
      .subscribe(() => void this.ask());
  }

  isPending(): boolean {
    return this.isAsking || this.missing.length > 0;
  }
  get missingIds(): number[] {
    return this.missing.map(({ selection }) => selection.id);
  }

  read(): StoredBetslipBet[] {
    return readStoredBets(this.store.getValue(BETSLIP, 'bets'));
  }

  save(bets: readonly BetslipBet[]): void {
    this.store.setValue(BETSLIP, 'bets', [...this.missing, ...prepareBetsForLocalStorage(bets)]);
  }

  /**
   * Saves the bets only if the player has changed something. A tab that only receives new odds must not overwrite the
   * bets of another tab.
   */
  saveChanges(bets: readonly BetslipBet[]): void {
    if (choicesOf(this.read()) !== choicesOf([...this.missing, ...bets])) this.save(bets);
  }

  /** Restores the stored bets, except those that are already on the betslip (`bets`). */
  restore(bets: readonly BetslipBet[]): void {
    this.missing = this.read().filter((stored) => !bets.some(({ selection }) => selection.id === stored.selection.id));
    this.present = bets.length;
    void this.ask();
  }

  /** Removes the stakes of bets that are still to be restored. Called when all amounts on the betslip are cleared. */
  forgetStakes(): void {
    this.missing = this.missing.map((bet) => ({ ...bet, stake: 0 }));
  }

  /** Removes a bet from the list of stored bets that are still loading. Returns false if the bet isn't on the list. */
  forget(selectionId: number): boolean {
    const kept = this.missing.filter(({ selection }) => selection.id !== selectionId);
    const isForgotten = kept.length < this.missing.length;
    this.missing = kept;
    // No bets are left to restore. So `ask` sends no requests, and only reports through `restored$` that the restoring
    // has ended.
    if (isForgotten && kept.length === 0) void this.ask();
    return isForgotten;
  }

  private async ask(): Promise<void> {
    const asked = ++this.lastAsked;
    clearTimeout(this.nextTry);
    this.isAsking = this.missing.length > 0;
    const ids = new Set(this.missing.map(({ market }) => market.matchId as number));
    const found = await Promise.all([...ids].map((id) => this.matchesService.findMatch(id)));
    if (asked !== this.lastAsked) return;
    if (found.some(({ state }) => state === 'unreachable')) {
      this.isAsking = false;
      this.nextTry = setTimeout(() => {
        if (this.missing.length > 0) void this.ask();
      }, RETRY_DELAY);
      return;
    }

    const matches = new Map(found.flatMap((one) => (one.state === 'found' ? [[one.match.id, one.match]] : [])));
    const stored = this.missing;
    this.missing = [];
    const offered = stored.flatMap((bet) => offeredNow(bet, matches.get(bet.market.matchId as number)) ?? []);
    this.found$.next(offered);
    this.isAsking = false;
    this.restored$.next({ back: this.present + offered.length, gone: stored.length - offered.length });
  }
}

function offeredNow(stored: StoredBetslipBet, match: Match | undefined): BetslipBet | undefined {
  const market = match?.markets?.find(({ id }) => id === stored.market.id);
  const selection = market?.selections.find(({ id }) => id === stored.selection.id);
  return (
    match && market && selection && { match, market, selection, ...choiceOf(stored), isSuspended: false, errors: [] }
  );
}

/**
 * What the player has entered for a bet. Only these fields are restored, and all others come from the current offer.
 */
export const choiceOf = ({
  stake,
  isBanker,
}: StoredBetslipBet | BetslipBet): Pick<BetslipBet, 'stake' | 'isBanker'> => ({
  stake: Number(stake) || 0,
  isBanker: !!isBanker,
});

/**
 * Returns the stakes and bankers of all bets as a string, so that two lists can be compared. The order of the bets
 * doesn't matter.
 */
const choicesOf = (bets: readonly (StoredBetslipBet | BetslipBet)[]): string =>
  bets
    .map((bet) => JSON.stringify([bet.selection.id, choiceOf(bet)]))
    .sort()
    .join();
