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
/**
 * Milliseconds until the stored bets are looked up in the offer again: a failing server doesn't announce that it has
 * recovered.
 */
const RETRY_DELAY = 5_000;

/**
 * The bets as stored on the device, across restarts and for all tabs. Restored bets have the current odds, not the
 * stored ones.
 */
@Service()
export class StoredBetsService {
  private readonly matchesService = inject(MatchesService);
  private readonly store = inject(LocalStorageService);
  /** Stored bets that haven't been looked up in the offer yet. They count as picked, and every save keeps them. */
  private missing: readonly StoredBetslipBet[] = [];
  /** Number of bets that were on the betslip already and needn't be looked up. */
  private present = 0;
  private isAsking = false;
  private lastAsked = 0;
  private nextTry?: ReturnType<typeof setTimeout>;

  /** Stored bets that the sportsbook still offers. `isPending` stays true until all subscribers have taken them. */
  readonly found$ = new Subject<readonly BetslipBet[]>();
  readonly restored$ = new Subject<RestoredBets>();
  /** The stored bets were replaced by another tab, or by the logout of the player who had picked them. */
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
   * Saves only when the player's choices differ from the stored ones: a tab that merely follows moving odds must not
   * write over another tab's bets.
   */
  saveChanges(bets: readonly BetslipBet[]): void {
    if (choicesOf(this.read()) !== choicesOf([...this.missing, ...bets])) this.save(bets);
  }

  /** Looks the stored bets up in the offer, except `bets`, which are on the betslip already. */
  restore(bets: readonly BetslipBet[]): void {
    this.missing = this.read().filter((stored) => !bets.some(({ selection }) => selection.id === stored.selection.id));
    this.present = bets.length;
    void this.ask();
  }

  /**
   * Called when the betslip's amounts are cleared: bets that haven't been looked up in the offer yet are restored
   * without their old stakes.
   */
  forgetStakes(): void {
    this.missing = this.missing.map((bet) => ({ ...bet, stake: 0 }));
  }

  /**
   * Drops a stored bet that hasn't been looked up in the offer yet. Returns false if the selection isn't among those.
   */
  forget(selectionId: number): boolean {
    const kept = this.missing.filter(({ selection }) => selection.id !== selectionId);
    const isForgotten = kept.length < this.missing.length;
    this.missing = kept;
    // With no bet left to look for, `ask` only announces that there is nothing more to wait for.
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

/** What the player has chosen for a bet. Of a stored bet only this is taken over; all else comes from the offer. */
export const choiceOf = ({
  stake,
  isBanker,
}: StoredBetslipBet | BetslipBet): Pick<BetslipBet, 'stake' | 'isBanker'> => ({
  stake: Number(stake) || 0,
  isBanker: !!isBanker,
});

/** The choices for all bets as one text, whatever the order of the bets: two lists can be compared. */
const choicesOf = (bets: readonly (StoredBetslipBet | BetslipBet)[]): string =>
  bets
    .map((bet) => JSON.stringify([bet.selection.id, choiceOf(bet)]))
    .sort()
    .join();
