import { Service, computed, inject, signal } from '@angular/core';
import { Subject, debounceTime, filter, merge } from 'rxjs';
import { MatchesService } from '../../../../offer/store/matches.service';
import { PickedSelections } from '../../../../offer/odds/picked-selections';
import { BetsReason } from '../../../../records/betslip.enums';
import type { Market } from '../../../../records/market.model';
import type { Match } from '../../../../records/match.model';
import { sum } from '../../../../core/money/money';
import { BetslipSettingsService } from '../money/betslip-settings.service';
import { multiplierOf } from '../money/odds';
import { TaxService } from '../money/tax.service';
import { UserService } from '../user.service';
import type { BetUpdate, BetsChange, BetslipBet, RestoredBets } from './betslip-bet';
import { ConflictService } from './conflict.service';
import { StoredBetsService, choiceOf } from './stored-bets.service';

/** The list of bets and its change notices. Counts and checks read signals, so templates that use them stay current. */
@Service()
export class BetsService {
  private readonly matchesService = inject(MatchesService);
  private readonly picked = inject(PickedSelections);
  private readonly stored = inject(StoredBetsService);
  private readonly settingsService = inject(BetslipSettingsService);
  private readonly taxService = inject(TaxService);
  private readonly userService = inject(UserService);
  private readonly conflictService = inject(ConflictService);
  private readonly list = signal<readonly BetslipBet[]>([]);

  /** One bet per selection, in the order of adding. */
  readonly bets = this.list.asReadonly();
  readonly betsChanged = new Subject<BetsChange>();
  /** Emits the new number of bets after one was added. */
  readonly newBetSubject = new Subject<number>();
  readonly removeBetSubject = new Subject<void>();
  readonly toggleBankerSubject = new Subject<void>();

  private readonly activeBets = computed(() =>
    this.bets().filter(
      ({ selection }) => !selection.isSuspended && !this.conflictService.checkForConflict(selection.id),
    ),
  );

  constructor() {
    this.stored.found$.subscribe((bets) => {
      bets.forEach((bet) => this.addNewBet(bet));
      this.publishIds();
      this.stored.saveChanges(this.bets());
    });
    this.stored.restored$.subscribe((restored) => this.announce(BetsReason.LocalStorage, restored));
    this.stored.replaced$.subscribe(() => this.takeOver());
    this.refreshFromLocalStorage();
    // Phones kill apps without warning: added and removed bets are saved at once, other changes only after a pause.
    merge(
      this.betsChanged.pipe(filter(({ reason }) => reason === BetsReason.AddBet || reason === BetsReason.RemoveBet)),
      this.betsChanged.pipe(debounceTime(this.settingsService.delayTime.localStorage)),
    ).subscribe(() => this.stored.saveChanges(this.bets()));
    this.userService.userLoggedChanged.subscribe(() => this.announce(BetsReason.Init));
  }

  /**
   * Returns false for a bet whose selection, market or match is incomplete, and doesn't add it. A bet of the same
   * selection is replaced.
   */
  addNewBet(bet: BetslipBet): boolean {
    const { match, market, selection } = bet;
    if (!selection || !market || !match?.sportsGroups || !match.participants) return false;
    this.deleteBetId(selection.id);
    this.list.update((bets) => [...bets, withSuspension({ ...bet, selection: { ...selection }, errors: [] })]);
    this.publishIds();
    this.announce(BetsReason.AddBet);
    this.newBetSubject.next(this.getNumberOfBets());
    this.matchesService.subscribeChannel('markets', market.matchId, { marketId: market.id });
    // The last group is the league. Its channel is enough: the sport's channel would bring updates of all the sport's
    // matches.
    const league = match.sportsGroups.at(-1);
    if (league) this.matchesService.subscribeChannel('matches', league.id, { isLive: match.isLive });
    return true;
  }

  deleteBetId(selectionId: number): boolean {
    const bet = this.findBet(selectionId);
    if (!bet) return this.forgetMissing(selectionId);
    this.list.update((bets) => bets.filter((one) => one !== bet));
    this.publishIds();
    this.leaveChannels(bet);
    this.removeBetSubject.next();
    this.announce(BetsReason.RemoveBet);
    return true;
  }

  clearBets(): void {
    for (const { selection } of this.bets()) this.deleteBetId(selection.id);
    this.announce(BetsReason.ClearBets);
  }

  toggleBanker(selectionId: number): boolean {
    const bet = this.findBet(selectionId);
    if (!bet) return false;
    this.updateBet(selectionId, { isBanker: !bet.isBanker });
    this.toggleBankerSubject.next();
    return true;
  }

  /** For a typed stake use `enterBetStake` of `TypeSingleService`, which also remembers the entry. */
  setStakeToBet(stake: number, selectionId: number): boolean {
    if (!this.findBet(selectionId)) return false;
    this.updateBet(selectionId, { stake });
    this.announce(BetsReason.Stake);
    return true;
  }

  updateBet(selectionId: number, update: BetUpdate): void {
    this.change((bet) => (bet.selection.id === selectionId ? update : undefined));
    this.announce(BetsReason.Update);
  }

  /** Saves the changed bets at once, and announces nothing. */
  updateSilently(update: (bet: BetslipBet) => BetUpdate | undefined): void {
    this.change(update);
    this.stored.saveChanges(this.bets());
  }

  /** Changes bets without saving or announcing it; true when a bet was touched. */
  change(update: (bet: BetslipBet) => BetUpdate | undefined): boolean {
    const before = this.bets();
    const after = before.map((bet) => {
      const changes = update(bet);
      if (!changes) return bet;
      return withSuspension({ ...bet, ...changes, selection: { ...bet.selection, ...changes.selection } });
    });
    const isTouched = after.some((bet, index) => bet !== before[index]);
    if (isTouched) this.list.set(after);
    return isTouched;
  }

  announce(reason: BetsReason, restored?: RestoredBets): void {
    this.betsChanged.next({ bets: this.bets(), reason, restored });
  }

  /** Merges a live change of a match into its bets, without announcing it; true when a bet was touched. */
  mergeMatch(match: Match | undefined): boolean {
    return (
      !!match &&
      this.change((bet) => {
        if (bet.match.id !== match.id) return undefined;
        // The match keeps its earlier sports groups: unsubscribing from the league's channel takes the id that was used
        // to subscribe.
        const merged = { ...bet.match, ...match, sportsGroups: bet.match.sportsGroups };
        if (!bet.match.isSuspended || merged.isSuspended) return { match: merged };
        // The match is open again. A refused placing may have marked the selection as suspended, though its market
        // offers it: what the market says counts.
        const offered = bet.market.selections.find(({ id }) => id === bet.selection.id);
        return { match: merged, selection: { isSuspended: !!offered?.isSuspended } };
      })
    );
  }

  /**
   * Merges a live change of a market into its bets, without announcing it; true when a bet was touched. A selection
   * that the market no longer lists stays as it was.
   */
  mergeMarket(market: Market | undefined): boolean {
    return (
      !!market &&
      this.change((bet) => {
        if (bet.market.id !== market.id) return undefined;
        const selection = market.selections.find(({ id }) => id === bet.selection.id);
        // The offer names no stake limit: the selection keeps the one that the last validation has set.
        return { market, selection: { ...selection, limit: selection?.limit ?? bet.selection.limit } };
      })
    );
  }

  findBet(selectionId: number): BetslipBet | undefined {
    return this.bets().find(({ selection }) => selection.id === selectionId);
  }
  getNumberOfBets(): number {
    return this.bets().length;
  }
  getSelectionsIds(): number[] {
    return this.bets().map(({ selection }) => selection.id);
  }
  /** Neither suspended nor in conflict. */
  getActiveBets(): readonly BetslipBet[] {
    return this.activeBets();
  }
  getBankerBets(): readonly BetslipBet[] {
    return this.bets().filter((bet) => bet.isBanker && !bet.selection.isSuspended);
  }
  getNumberOfValidBets(): number {
    return this.bets().filter((bet) => this.isBetValid(bet)).length;
  }
  /** Odds of all bets added up, suspended ones too: wanted winnings are divided by this sum. */
  getSumOdds(): number {
    return sum(this.bets().map(({ selection }) => Number(selection.rate?.decimal)));
  }
  /** Some bet's selection is in conflict. */
  isConflict(): boolean {
    return this.conflictService.isConflict(this.getSelectionsIds());
  }
  hasLiveBet(): boolean {
    return this.bets().some(({ match }) => match.isLive);
  }
  /** Whether no bet is in conflict or suspended: combinations and systems can't leave one out. */
  isEveryBetFree(): boolean {
    return !this.hasBetsError() && this.bets().every(({ isSuspended }) => !isSuspended);
  }
  hasBetsError(): boolean {
    return this.bets().some(({ errors }) => errors.length > 0);
  }

  /** What a stake of 1 pays if the bet wins. */
  getMultiplier(bet: BetslipBet): number {
    return multiplierOf(bet.selection.rate, this.settingsService.getRateFormat());
  }
  /** Possible win of a single bet after the stake tax. It isn't rounded, as the payout tax comes later. */
  getPossibleWin(bet: BetslipBet): number {
    return this.taxService.adjustTax(bet.stake) * this.getMultiplier(bet);
  }
  isBetPossibleWinBelowStake(bet: BetslipBet): boolean {
    return this.getPossibleWin(bet) < bet.stake;
  }
  isBetUnderMinimumStake({ stake }: BetslipBet): boolean {
    return stake > 0 && stake < (this.settingsService.getMinimumStake() ?? 0);
  }
  isBetLimitExceed({ selection, stake }: BetslipBet): boolean {
    const limit = selection.limit ?? 0;
    return this.userService.logged() && limit > 0 && limit < stake;
  }
  /** Stake above 0 and not suspended. */
  isBetValid(bet: BetslipBet): boolean {
    return bet.stake > 0 && !bet.isSuspended;
  }
  isBetPlaceable(bet: BetslipBet): boolean {
    return (
      this.isBetValid(bet) &&
      !this.isBetPossibleWinBelowStake(bet) &&
      !this.isBetUnderMinimumStake(bet) &&
      !this.isBetLimitExceed(bet)
    );
  }

  saveBetsToLocalStorage(): void {
    this.stored.save(this.bets());
  }

  /** Stored bets are still being looked up in the offer: the stored bet type and stakes must wait for them. */
  isRestorePending(): boolean {
    return this.stored.isPending();
  }

  /** Restores the stored bets that aren't on the betslip yet. */
  refreshFromLocalStorage(): void {
    this.stored.restore(this.bets());
    this.publishIds();
  }

  private takeOver(): void {
    const stored = new Map(this.stored.read().map((bet) => [bet.selection.id, choiceOf(bet)]));
    const gone = this.bets().filter(({ selection }) => !stored.has(selection.id));
    if (gone.length > 0) this.list.update((bets) => bets.filter((bet) => !gone.includes(bet)));
    gone.forEach((bet) => this.leaveChannels(bet));
    this.change(({ selection }) => stored.get(selection.id));
    this.refreshFromLocalStorage();
  }

  private leaveChannels({ market, match }: BetslipBet): void {
    this.matchesService.unsubscribeChannel('markets', market.matchId, { marketId: market.id });
    const league = match.sportsGroups.at(-1);
    if (league) this.matchesService.unsubscribeChannel('matches', league.id);
  }

  private forgetMissing(selectionId: number): boolean {
    if (!this.stored.forget(selectionId)) return false;
    this.publishIds();
    this.saveBetsToLocalStorage();
    return true;
  }

  private publishIds(): void {
    this.picked.ids.next(new Set([...this.stored.missingIds, ...this.getSelectionsIds()]));
  }
}

const withSuspension = (bet: BetslipBet): BetslipBet => ({
  ...bet,
  isSuspended: bet.selection.isSuspended || isClosed(bet.market) || isClosed(bet.match),
});
const isClosed = ({ isSuspended, isVisible }: Market | Match): boolean => isSuspended || isVisible === false;
