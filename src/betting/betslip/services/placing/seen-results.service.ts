import { Service, effect, inject, untracked } from '@angular/core';
import { MerchantService } from '../../../../native/merchant.service';
import { PickedSelections } from '../../../../offer/odds/picked-selections';
import { CompulsoryDialogs } from '../../../../session/compulsory-dialogs.service';
import { PlayerSession } from '../../../../session/player-session';
import { PlaceBetService } from './place-bet.service';
import { BetPlacements } from './bet-placements.service';

/** Removes the message about whether a bet was accepted, once the player has read or closed the message. */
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
    // At every start and every login, removes a result that the player has already read.
    effect(() => {
      session.playerHash();
      untracked(() => this.closeReadResult());
    });
  }

  /**
   * Closes a result, and removes the placed bets from the betslip. On a terminal, bets with an unknown result are
   * removed as well, so that the customer doesn't place them twice.
   */
  closeResult(): void {
    const placement = this.placements.current();
    this.closeResultAndKeepBets();
    const state = placement?.result?.state;
    // The response to the cashier's sale was lost, and he has closed the dialog before the app found the coupon. Opens
    // the cash drawer, so that he can return the customer's money.
    if (state === 'unknown' && placement?.soldBy === 'cashier') this.merchant.pullOutCashbox();
    const isSpent = state === 'placed' || (state === 'unknown' && placement?.soldBy === 'terminal');
    // `selections` is empty if the player has started another betslip in the meantime. That betslip must stay
    // unchanged.
    if (isSpent && placement?.selections.length) this.placeBetService.clearBetslipData(placement.selections);
  }
  /** Called by the button "zachowaj selekcje". The bets stay on the betslip. */
  closeResultAndKeepBets(): void {
    const placement = this.placements.current();
    if (!placement?.result) return;
    this.placements.remove(placement);
    this.compulsoryDialogs.resume();
  }

  /**
   * Closes a result that the player has already read. The placed bets are removed from the betslip, unless he has
   * started a new one.
   */
  private closeReadResult(): void {
    const placement = this.placements.current();
    if (!placement?.isRead) return;
    if (placement.selections.some((id) => this.picked.ids.value.has(id))) this.closeResult();
    else this.closeResultAndKeepBets();
  }
}
