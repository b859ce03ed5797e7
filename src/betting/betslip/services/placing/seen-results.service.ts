import { Service, effect, inject, untracked } from '@angular/core';
import { MerchantService } from '../../../../native/merchant.service';
import { PickedSelections } from '../../../../offer/odds/picked-selections';
import { CompulsoryDialogs } from '../../../../session/compulsory-dialogs.service';
import { PlayerSession } from '../../../../session/player-session';
import { PlaceBetService } from './place-bet.service';
import { BetPlacements } from './bet-placements.service';

/** Removes the result of a bet once its player has closed or read it. */
@Service()
export class SeenResults {
  private readonly compulsoryDialogs = inject(CompulsoryDialogs);
  private readonly merchant = inject(MerchantService);
  private readonly picked = inject(PickedSelections);
  private readonly placeBetService = inject(PlaceBetService);
  private readonly placements = inject(BetPlacements);

  constructor() {
    this.compulsoryDialogs.isResultOpen = () => !!this.placements.result();
    const session = inject(PlayerSession);
    // At each start and each login, a result that the player has read before is removed.
    effect(() => {
      session.playerHash();
      untracked(() => this.closeReadResult());
    });
  }

  /**
   * Called by "zamknij" in the result's dialog: removes the placed bets from the betslip. At a terminal, a customer
   * without an account can't look up whether his bet was placed, and would press again: his bets are removed even if
   * the result is unknown.
   */
  closeResult(): void {
    const placement = this.placements.current();
    this.closeResultAndKeepBets();
    const state = placement?.result?.state;
    // The cashier hasn't found the sale on record: its customer gets his money back.
    if (state === 'unknown' && placement?.soldBy === 'cashier') this.merchant.pullOutCashbox();
    const isSpent = state === 'placed' || (state === 'unknown' && placement?.soldBy === 'terminal');
    // `selections` is empty where another betslip has been begun since: its bets and stakes stay.
    if (isSpent && placement?.selections.length) this.placeBetService.clearBetslipData(placement.selections);
  }
  /** For "zachowaj selekcje" and for closing the error dialog: the bets stay on the betslip. */
  closeResultAndKeepBets(): void {
    const placement = this.placements.current();
    if (!placement?.result) return;
    this.placements.remove(placement);
    this.compulsoryDialogs.resume();
  }

  /**
   * Closes a result that the player has already read, so that it isn't shown again. If he has picked only other bets
   * since, their stakes stay.
   */
  private closeReadResult(): void {
    const placement = this.placements.current();
    if (!placement?.isRead) return;
    if (placement.selections.some((id) => this.picked.ids.value.has(id))) this.closeResult();
    else this.closeResultAndKeepBets();
  }
}
