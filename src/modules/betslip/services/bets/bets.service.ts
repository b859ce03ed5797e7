import { Service, signal } from '@angular/core';
import { Subject } from 'rxjs';
import { notBuilt } from '../../../core/not-built';
import type { Market } from '../../../shared/models/market.model';
import type { Match } from '../../../shared/models/match.model';
import type { BetUpdate, BetsChange, BetslipBet } from './betslip-bet';

/** The list of bets and its change notices. Counts and checks read signals. */
@Service()
export class BetsService {
  /** One bet per selection, in the order of adding. */
  readonly bets = signal<readonly BetslipBet[]>([]).asReadonly();
  readonly betsChanged = new Subject<BetsChange>();
  /** Number of bets after an addition. */
  readonly newBetSubject = new Subject<number>();
  readonly removeBetSubject = new Subject<void>();
  readonly toggleBankerSubject = new Subject<void>();

  addNewBet(bet: BetslipBet): boolean {
    return notBuilt(bet);
  }
  deleteBetId(selectionId: number): boolean {
    return notBuilt(selectionId);
  }
  clearBets(): void {
    notBuilt();
  }
  toggleBanker(selectionId: number): boolean {
    return notBuilt(selectionId);
  }
  /** For a typed stake use `enterBetStake` of `TypeSingleService`, which also remembers the entry. */
  setStakeToBet(stake: number, selectionId: number): boolean {
    return notBuilt(stake, selectionId);
  }
  /** Announced as an update, or saved silently. */
  updateBet(selectionId: number, update: BetUpdate, announce = true): void {
    notBuilt(selectionId, update, announce);
  }
  /** Sends the notice "Update" with the current list. */
  announceUpdate(): void {
    notBuilt();
  }
  /** Merges a live change into the bets of that match, without a notice; true when a bet was touched. */
  mergeMatch(match: Match): boolean {
    return notBuilt(match);
  }
  /** The same for a market and its selections. */
  mergeMarket(market: Market): boolean {
    return notBuilt(market);
  }

  getNumberOfBets(): number {
    return this.bets().length;
  }
  /** Neither suspended nor in conflict. */
  getActiveBets(): readonly BetslipBet[] {
    return notBuilt();
  }
  getNumberOfActiveBets(): number {
    return this.getActiveBets().length;
  }
  getBankerBets(): readonly BetslipBet[] {
    return notBuilt();
  }
  getNumberOfValidBets(): number {
    return notBuilt();
  }
  getSumOdds(): number {
    return notBuilt();
  }
  /** Some bet's selection is in conflict. */
  isConflict(): boolean {
    return notBuilt();
  }
  hasLiveBet(): boolean {
    return notBuilt();
  }
  hasBetsError(): boolean {
    return notBuilt();
  }
  isBetPossibleWinBelowStake(bet: BetslipBet): boolean {
    return notBuilt(bet);
  }
  isBetUnderMinimumStake(bet: BetslipBet): boolean {
    return notBuilt(bet);
  }
  isBetLimitExceed(bet: BetslipBet): boolean {
    return notBuilt(bet);
  }
  /** Stake above 0 and not suspended. */
  isBetValid(bet: BetslipBet): boolean {
    return bet.stake > 0 && !bet.isSuspended;
  }
  isBetPlaceable(bet: BetslipBet): boolean {
    return notBuilt(bet);
  }
}
