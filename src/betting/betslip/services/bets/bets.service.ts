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

  /** The bets in the order in which they were added. Each selection appears only once. */
  readonly bets = this.list.asReadonly();
  readonly betsChanged = new Subject<BetsChange>();
  /** Emits the new number of bets after a bet was added. */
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
    // Phones may close the app at any time, so added and removed bets are saved immediately. Other changes are saved
    // after a pause.
    merge(
      this.betsChanged.pipe(filter(({ reason }) => reason === BetsReason.AddBet || reason === BetsReason.RemoveBet)),
      this.betsChanged.pipe(debounceTime(this.settingsService.delayTime.localStorage)),
    ).subscribe(() => this.stored.saveChanges(this.bets()));
    this.userService.userLoggedChanged.subscribe(() => this.announce(BetsReason.Init));
  }

  /**
   * Adds a bet and replaces any other bet on the same selection. Returns false if the bet is incomplete and wasn't
   * added.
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
    // The last sports group is the league. Subscribing to the whole sport would bring many unnecessary updates.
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

  /** If the player has typed the stake, use `TypeSingleService.enterBetStake`, which also remembers the amount. */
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

  /** Changes bets and saves them, but doesn't emit `betsChanged`. */
  updateSilently(update: (bet: BetslipBet) => BetUpdate | undefined): void {
    this.change(update);
    this.stored.saveChanges(this.bets());
  }

  /** Changes bets, but neither saves them nor emits `betsChanged`. Returns whether any bet was changed. */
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

  /**
   * Applies a live update to all bets on this match, but doesn't emit `betsChanged`. Returns false if there are no such
   * bets.
   */
  mergeMatch(match: Match | undefined): boolean {
    return (
      !!match &&
      this.change((bet) => {
        if (bet.match.id !== match.id) return undefined;
        // Keeps the old sports groups, because their league id is needed to unsubscribe from the league's channel.
        const merged = { ...bet.match, ...match, sportsGroups: bet.match.sportsGroups };
        if (!bet.match.isSuspended || merged.isSuspended) return { match: merged };
        // When the sportsbook refuses a suspended bet, the app marks `bet.selection` as suspended. After the match has
        // reopened, only `bet.market` shows whether the selection is really suspended.
        const offered = bet.market.selections.find(({ id }) => id === bet.selection.id);
        return { match: merged, selection: { isSuspended: !!offered?.isSuspended } };
      })
    );
  }

  /**
   * Applies a live update to all bets on this market, but doesn't emit `betsChanged`. Returns false if there are no
   * such bets. Selections that are missing from the update stay unchanged.
   */
  mergeMarket(market: Market | undefined): boolean {
    return (
      !!market &&
      this.change((bet) => {
        if (bet.market.id !== market.id) return undefined;
        const selection = market.selections.find(({ id }) => id === bet.selection.id);
        // Live updates don't contain stake limits, so the limit from the last validation is kept.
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
  /** Returns the bets that are neither suspended nor in conflict with another bet. */
  getActiveBets(): readonly BetslipBet[] {
    return this.activeBets();
  }
  getBankerBets(): readonly BetslipBet[] {
    return this.bets().filter((bet) => bet.isBanker && !bet.selection.isSuspended);
  }
  getNumberOfValidBets(): number {
    return this.bets().filter((bet) => this.isBetValid(bet)).length;
  }
  /** Sum of the odds of all bets, including suspended ones. */
  getSumOdds(): number {
    return sum(this.bets().map(({ selection }) => Number(selection.rate?.decimal)));
  }
  /** Whether the betslip contains bets that can't be combined with each other. */
  isConflict(): boolean {
    return this.conflictService.isConflict(this.getSelectionsIds());
  }
  hasLiveBet(): boolean {
    return this.bets().some(({ match }) => match.isLive);
  }
  /** Whether all bets can be part of a combination or system: none is suspended or in conflict. */
  areAllBetsCombinable(): boolean {
    return !this.hasBetsError() && this.bets().every(({ isSuspended }) => !isSuspended);
  }
  hasBetsError(): boolean {
    return this.bets().some(({ errors }) => errors.length > 0);
  }

  /** Amount that a stake of 1 pays if the bet wins. */
  getMultiplier(bet: BetslipBet): number {
    return multiplierOf(bet.selection.rate, this.settingsService.getRateFormat());
  }
  /**
   * Possible win of a single bet after the stake tax. It isn't rounded, because the payout tax still has to be
   * deducted.
   */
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

  /**
   * True while the stored bets are still being restored. During this time, the stored bet type and stakes must not be
   * overwritten.
   */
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
