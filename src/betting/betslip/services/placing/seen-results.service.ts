import { Service, effect, inject, untracked } from '@angular/core';
import { MerchantService } from '../../../../native/merchant.service';
import { PickedSelections } from '../../../../offer/odds/picked-selections';
import { CompulsoryDialogs } from '../../../../session/compulsory-dialogs.service';
import { PlayerSession } from '../../../../session/player-session';
import { PlaceBetService } from './place-bet.service';
import { WishesService } from './wishes.service';

/** Puts the result of a bet away once its player has closed or read it. */
@Service()
export class SeenResults {
  private readonly compulsoryDialogs = inject(CompulsoryDialogs);
  private readonly merchant = inject(MerchantService);
  private readonly picked = inject(PickedSelections);
  private readonly placeBetService = inject(PlaceBetService);
  private readonly wishes = inject(WishesService);

  constructor() {
    this.compulsoryDialogs.isResultOpen = () => !!this.wishes.result();
    const session = inject(PlayerSession);
    // At each start and each login, a bet's result that the player has read before is put away.
    effect(() => {
      session.mark();
      untracked(() => this.passOverReadResult());
    });
  }

  /**
   * "zamknij" in the result's dialog: bets placed from the betslip leave it. Those of a terminal's customer without an
   * account leave it also when nobody knows whether they were placed: he can't look that up, and would press again.
   */
  closeResult(): void {
    const wish = this.wishes.current();
    this.closeResultAndKeepBets();
    const state = wish?.result?.state;
    // The cashier hasn't found the sale on record: its customer gets his money back.
    if (state === 'unknown' && wish?.soldBy === 'cashier') this.merchant.pullOutCashbox();
    const isSpent = state === 'placed' || (state === 'unknown' && wish?.soldBy === 'terminal');
    // `selections` is empty where another betslip has been begun since: its bets and stakes stay.
    if (isSpent && wish?.selections.length) this.placeBetService.clearBetslipData(wish.selections);
  }
  /** For "zachowaj selekcje" and for closing the error dialog: the bets stay on the betslip. */
  closeResultAndKeepBets(): void {
    const wish = this.wishes.current();
    if (!wish?.result) return;
    this.wishes.remove(wish);
    this.compulsoryDialogs.resume();
  }

  /**
   * Closes a result that the player has already read, so that it isn't shown again. If he has picked only other bets
   * since, their stakes stay.
   */
  private passOverReadResult(): void {
    const wish = this.wishes.current();
    if (!wish?.isRead) return;
    if (wish.selections.some((id) => this.picked.ids.value.has(id))) this.closeResult();
    else this.closeResultAndKeepBets();
  }
}
