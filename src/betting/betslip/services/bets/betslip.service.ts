import { Service, inject, signal } from '@angular/core';
import { Subject } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { ErrorsService } from '../../errors/errors.service';
import { eError } from '../../../../records/betslip.enums';
import type { BetslipSelection } from '../../../../offer/odds/betslip-selection.model';
import { CustomerDisplay } from '../placing/customer-display.service';
import { SeenResults } from '../placing/seen-results.service';
import { TypeSingleService } from '../types/type-single.service';
import { TypeService } from '../types/type.service';
import { BetsService } from './bets.service';
import { LiveBetsService } from './live-bets.service';

/** Handles taps on odds buttons. Creating this service creates all others of the betslip. */
@Service()
export class BetslipService {
  private readonly bets = inject(BetsService);
  private readonly store = inject(LocalStorageService);
  private readonly typeService = inject(TypeService);
  private readonly single = inject(TypeSingleService);
  private readonly errorsService = inject(ErrorsService);

  /** Opens or closes the extra-options panel. */
  readonly toggleMobileOptionsSubject = new Subject<void>();
  /** The buttons "maks" and "pokaż limity" are shown. */
  readonly showMobileExtraButtons = signal(false);

  constructor() {
    // `SeenResults` comes first: it removes a result that the player has read before the customer's display or a dialog
    // could show it again.
    inject(SeenResults);
    // The customer's display and the live updates keep working while no screen of the betslip is open.
    inject(CustomerDisplay);
    inject(LiveBetsService);
  }

  /** Adds the selection, or removes it when it is on the betslip. */
  addNewSelection({ match, market, selection }: BetslipSelection): void {
    if (selection.isSuspended || market.isSuspended || match.isSuspended) return;
    this.store.syncFromOtherTabs(LocalStorageNamespace.BETSLIP);
    if (this.bets.deleteBetId(selection.id)) return;
    if (this.bets.getNumberOfBets() >= this.typeService.getActiveTypeState().maxNumberOfBets) {
      this.errorsService.showError(eError.MaximumSelectionsNumber, true);
      return;
    }
    const stake = this.single.stakePerBet();
    this.bets.addNewBet({ match, market, selection, stake, isBanker: false, isSuspended: false, errors: [] });
  }
}
