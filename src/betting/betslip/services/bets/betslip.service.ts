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

/** Handles taps on odds. Injecting this service also creates all other services of the betslip. */
@Service()
export class BetslipService {
  private readonly bets = inject(BetsService);
  private readonly store = inject(LocalStorageService);
  private readonly typeService = inject(TypeService);
  private readonly single = inject(TypeSingleService);
  private readonly errorsService = inject(ErrorsService);

  /** Emits when the extra options should be opened or closed. */
  readonly toggleMobileOptionsSubject = new Subject<void>();
  /** Whether the buttons "maks" and "pokaż limity" are shown. */
  readonly showMobileExtraButtons = signal(false);

  constructor() {
    // `SeenResults` must be created before `CustomerDisplay`. Otherwise, the shop's display for customers could briefly
    // show an old bet again.
    inject(SeenResults);
    // These services must run even while the betslip is closed.
    inject(CustomerDisplay);
    inject(LiveBetsService);
  }

  /** Adds the selection, or removes it if it is already on the betslip. */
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
