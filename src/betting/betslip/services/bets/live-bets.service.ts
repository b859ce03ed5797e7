import { Service, inject } from '@angular/core';
import { Subject, filter, map, merge, throttleTime } from 'rxjs';
import { MatchesService } from '../../../../offer/store/matches.service';
import { BetsReason } from '../../../../records/betslip.enums';
import { ToggleService } from '../../toggle.service';
import { BetslipSettingsService } from '../money/betslip-settings.service';
import { TypeService } from '../types/type.service';
import { BetsService } from './bets.service';

/** Minimum time between two validations, in milliseconds. */
const VALIDATION_DELAY = 3_000;
/** With `trailing`, the last of several changes is never dropped. It could be the end of the match. */
const FIRST_AND_LAST = { leading: true, trailing: true };

/**
 * Applies live changes of the offer to the bets on the betslip. The changes are shown immediately, but validated less
 * often to save requests.
 */
@Service()
export class LiveBetsService {
  private readonly bets = inject(BetsService);
  private readonly typeService = inject(TypeService);
  private readonly toggleService = inject(ToggleService);
  private readonly validations = new Subject<void>();

  constructor() {
    const { matchUpdater, marketUpdater } = inject(MatchesService);
    merge(
      matchUpdater.pipe(map(({ match }) => this.bets.mergeMatch(match))),
      marketUpdater.pipe(map(({ market }) => this.bets.mergeMarket(market))),
    )
      .pipe(
        filter(Boolean),
        throttleTime(inject(BetslipSettingsService).delayTime.validation, undefined, FIRST_AND_LAST),
      )
      .subscribe(() => this.updateBets());
    this.toggleService.toggleChange.pipe(filter(Boolean)).subscribe(() => this.updateBets());
    this.validations
      .pipe(
        throttleTime(VALIDATION_DELAY, undefined, FIRST_AND_LAST),
        filter(() => this.toggleService.betslipActive),
      )
      .subscribe(() => void this.typeService.validateSelections());
  }

  private updateBets(): void {
    this.bets.announce(BetsReason.Update);
    this.validations.next();
  }
}
