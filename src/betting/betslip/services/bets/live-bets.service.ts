import { Service, inject } from '@angular/core';
import { filter, map, merge, throttleTime } from 'rxjs';
import { MatchesService } from '../../../../offer/store/matches.service';
import { BetsReason } from '../../../../records/betslip.enums';
import { ToggleService } from '../../toggle.service';
import { BetslipSettingsService } from '../money/betslip-settings.service';
import { TypeService } from '../types/type.service';
import { BetsService } from './bets.service';

/** Least time between two validations that are asked for here. */
const VALIDATION_DELAY = 3_000;

/** Keeps the bets as the offer stands. Changes show at once; only what costs a request is thinned out. */
@Service()
export class LiveBetsService {
  private readonly bets = inject(BetsService);
  private readonly typeService = inject(TypeService);
  private readonly toggleService = inject(ToggleService);
  private validationInProgress = false;

  constructor() {
    const { matchUpdater, marketUpdater } = inject(MatchesService);
    merge(
      matchUpdater.pipe(map(({ match }) => this.bets.mergeMatch(match))),
      marketUpdater.pipe(map(({ market }) => this.bets.mergeMarket(market))),
    )
      .pipe(filter(Boolean), throttleTime(inject(BetslipSettingsService).delayTime.validation))
      .subscribe(() => this.updateBets());
    this.toggleService.toggleChange.pipe(filter(Boolean)).subscribe(() => this.updateBets());
  }

  /** Announces the change, and validates what the player sees. */
  private updateBets(): void {
    this.bets.announce(BetsReason.Update);
    if (this.validationInProgress) return;
    this.validationInProgress = true;
    setTimeout(() => (this.validationInProgress = false), VALIDATION_DELAY);
    if (this.toggleService.betslipActive) void this.typeService.validateSelections();
  }
}
