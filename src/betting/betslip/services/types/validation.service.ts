import { Service, inject } from '@angular/core';
import { type Observable, Subject, Subscription, asapScheduler, defer, map, of, subscribeOn } from 'rxjs';
import { ErrorsService } from '../../errors/errors.service';
import { SnackContentEnum, SnackbarService } from '../../../../core/messages/snackbar.service';
import { TapShieldService } from '../../../../core/page/tap-shield.service';
import { BaseApiService } from '../../../../core/sportsbook/base-api.service';
import type { BetslipValidation, SystemValidation } from '../../../../records/betslip-answers.model';
import { BetsReason, Type, eError } from '../../../../records/betslip.enums';
import { StaleMatches } from '../../../../offer/store/stale-matches.service';
import { ToggleService } from '../../toggle.service';
import { BetsService } from '../bets/bets.service';
import { ConflictService } from '../bets/conflict.service';
import { BetslipSettingsService } from '../money/betslip-settings.service';
import { TypeCombiService } from './type-combi.service';
import { TypeSingleService } from './type-single.service';
import { TypeStateService } from './type-state.service';
import { TypeSystemService } from './type-system.service';

const NO_LIMIT = -1;
const GONE = 'Zdarzenia, na które nie przyjmujemy już zakładów, zniknęły z kuponu';

/**
 * Asks the sportsbook whether the betslip can be placed with the active bet type, and applies the response to the bets.
 */
@Service()
export class ValidationService extends BaseApiService {
  private readonly bets = inject(BetsService);
  private readonly conflictService = inject(ConflictService);
  private readonly errorsService = inject(ErrorsService);
  private readonly settingsService = inject(BetslipSettingsService);
  private readonly snackbarService = inject(SnackbarService);
  private readonly tapShield = inject(TapShieldService);
  private readonly toggleService = inject(ToggleService);
  private readonly typeStates = inject(TypeStateService);
  private readonly single = inject(TypeSingleService);
  private readonly combi = inject(TypeCombiService);
  private readonly system = inject(TypeSystemService);
  private readonly isConnectionProblemShown = inject(StaleMatches).isProblem;
  private request = Subscription.EMPTY;
  private settle: (isApplied: Promise<boolean>) => void = () => undefined;

  readonly validateChanged = new Subject<void>();
  /**
   * Whether another dialog already tells the player that bets were removed from his betslip. `AnonymousBetService`
   * replaces this function, because e-coupons have such a dialog.
   */
  areGoneBetsShownElsewhere = (): boolean => false;

  /**
   * Resolves to whether a response from the server was applied. If a newer call replaces this one, this promise
   * resolves to the newer call's result.
   */
  validate(): Promise<boolean> {
    this.request.unsubscribe();
    const replaced = this.settle;
    const answer = new Promise<boolean>((resolve) => {
      this.settle = resolve;
      // Several changes at the same time, such as removing all bets, cause only one request.
      this.request = defer(() => this.ask())
        .pipe(subscribeOn(asapScheduler))
        .subscribe({
          next: (isApplied) => resolve(isApplied),
          error: () => {
            this.conflictService.clearConflicts();
            // A conflict needs at least two bets. If only one bet is still marked, the player has removed the others,
            // so the mark is outdated.
            if (this.bets.bets().filter(({ errors }) => errors.length > 0).length === 1) this.clearBetsErrors();
            // Shows no second message if the connection notice is already visible.
            if (!this.isConnectionProblemShown())
              this.snackbarService.show({ content: SnackContentEnum.CONNECTION_PROBLEM });
            resolve(false);
          },
        });
    });
    replaced(answer);
    return answer;
  }

  /** Marks the bets that can't be combined, and shows a banner about them. */
  setErrors(): void {
    for (const { selection } of this.bets.bets()) {
      if (this.conflictService.checkForConflict(selection.id)) {
        this.bets.change((bet) =>
          bet.selection.id === selection.id ? { errors: [...bet.errors, eError.Conflict] } : undefined,
        );
        this.errorsService.showError(eError.Conflict);
      }
      this.bets.announce(BetsReason.SetErrors);
    }
  }

  clearBetsErrors(): void {
    this.errorsService.hideError(eError.Conflict);
    this.bets.change((bet) => (bet.errors.length > 0 ? { errors: [] } : undefined));
    this.bets.announce(BetsReason.ClearErrors);
  }

  /**
   * Called when bets are removed because they are no longer offered. The other bets keep their stakes, and the player
   * sees a message.
   */
  settleLoss(): void {
    if (this.typeStates.activeType() === Type.Single) this.single.fixStakes();
    else this.combi.fixStake();
    if (!this.areGoneBetsShownElsewhere()) this.snackbarService.show({ content: GONE });
  }

  private ask(): Observable<boolean> {
    if (this.bets.getNumberOfBets() === 0) {
      this.conflictService.clearConflicts();
      return of(false);
    }
    const { id, name } = this.typeStates.getTypeState(this.typeStates.activeType());
    const address = `${this.url}${this.betslipUrl}validate/${name.toLowerCase()}/?${this.getQuery(id)}`;
    return this.http.get<BetslipValidation | SystemValidation[]>(address, { withCredentials: true }).pipe(
      map((answer) => {
        this.apply(id, answer);
        return true;
      }),
    );
  }

  private getQuery(type: Type): string {
    const lists: Record<string, number[]> = { selections: this.bets.getSelectionsIds() };
    if (type === Type.System) {
      lists['variants'] = this.system.systems().map(({ numberOfWinBets }) => numberOfWinBets);
      lists['bankers'] = this.bets.getBankerBets().map(({ selection }) => selection.id);
    }
    return Object.entries(lists)
      .filter(([, values]) => values.length > 0)
      .map(([key, values]) => `${key}=${values.join(',')}`)
      .join('&');
  }

  private apply(type: Type, answer: BetslipValidation | SystemValidation[]): void {
    this.bets.change(() => ({ selection: { limit: null } }));
    this.bets.announce(BetsReason.ClearLimits);
    this.clearBetsErrors();
    if (Array.isArray(answer)) this.applyVariants(answer);
    else this.applyResponse(type, answer);
    if (type !== Type.Single) this.setErrors();
    this.validateChanged.next();
  }

  private applyResponse(type: Type, answer: BetslipValidation): void {
    this.conflictService.setConflicts(answer.conflicts ?? []);
    const missed = (answer.missedSelections ?? []).filter((id) => this.bets.findBet(id));
    if (missed.length > 0) this.settleLoss();
    missed.forEach((id) => this.bets.deleteBetId(id));
    // Blocks taps for a moment, because buttons move when bets are removed.
    if (missed.length > 0 && this.toggleService.betslipActive) this.tapShield.raise();
    if (typeof answer.customTax === 'number') this.settingsService.setCustomTax(answer.customTax);
    if (type === Type.Combi) this.combi.limit.set(answer.limit ?? NO_LIMIT);
    else {
      const limits = answer.limits ?? {};
      this.bets.updateSilently(({ selection }) =>
        selection.id in limits ? { selection: { limit: limits[selection.id] } } : undefined,
      );
      this.bets.announce(BetsReason.Update);
    }
  }

  private applyVariants(variants: SystemValidation[]): void {
    const conflicts = variants.flatMap((variant) => variant.conflicts ?? []);
    this.conflictService.setConflicts(conflicts);
    for (const [index, { numberOfWinBets }] of this.system.systems().entries()) {
      const own = variants.filter(({ selections }) => selections.length === numberOfWinBets);
      const limits = own.map(({ limit = NO_LIMIT }) => limit).filter((limit) => limit > 0);
      const lowest = limits.length > 0 ? Math.min(...limits) : NO_LIMIT;
      this.system.setVerdict(index, {
        conflict: own.some((variant) => !!variant.conflicts?.length),
        limit: own.length > 0 ? lowest : undefined,
      });
    }
  }
}
