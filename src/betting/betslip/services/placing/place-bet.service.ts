import { type HttpErrorResponse, HttpHeaders } from '@angular/common/http';
import { Service, computed, effect, inject, signal, untracked } from '@angular/core';
import { EMPTY, type Observable, Subject, defer, filter, map, merge, switchMap, take } from 'rxjs';
import { config } from '../../../../environments/config';
import { ErrorsService } from '../../errors/errors.service';
import { BonusService } from '../../../bonus/bonus.service';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { AuthorizationService } from '../../../../session/authorization.service';
import { DisplayLink } from '../../../../session/ports';
import { BaseApiService } from '../../../../core/sportsbook/base-api.service';
import { BetsReason, Type, eError } from '../../../../records/betslip.enums';
import type { Rate } from '../../../../records/market.model';
import type { MyBet, SystemData } from '../../../../records/my-bet.model';
import { roundStake } from '../../../../core/money/money';
import { NavigationService } from '../../../../session/navigation/navigation.service';
import { BetsService } from '../bets/bets.service';
import { EBetslipService } from '../e-betslip/e-betslip.service';
import { BetslipSettingsService } from '../money/betslip-settings.service';
import { TypeCombiService } from '../types/type-combi.service';
import { TypeService } from '../types/type.service';
import { TypeSystemService } from '../types/type-system.service';
import { TypeSingleService } from '../types/type-single.service';
import { UserService } from '../user.service';
import { type BetslipCouponData, summaryBet } from './coupon-data';
import { type PlaceBetRequest, prepareEntries } from './place-bet-request';
import { prepareSystemData, systemDataOf } from './system-data';

/** Body of a refused placing; without a body there is neither title nor detail. */
export interface PlaceBetError {
  code?: number;
  title?: string;
  detail?: string;
  /** The state now. */
  selections?: { id: number; isSuspended: boolean; rate: Rate }[];
}

/** What the result dialogs show. */
export type PlacingResult = { state: 'placed'; coupon: MyBet } | { state: 'rejected'; error: PlaceBetError };

const { PLACING } = LocalStorageNamespace;
const UNKNOWN_RESULT: PlacingResult = { state: 'rejected', error: {} };
/** Longest time between the two taps of a double tap. */
const DOUBLE_TAP = 500;
const RATES_CHANGED = 5001;
const SUSPENDED = 5006;

/** Places the betslip: at most one request at a time, and every answer is kept until the player has seen it. */
@Service()
export class PlaceBetService extends BaseApiService {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly bets = inject(BetsService);
  private readonly bonusService = inject(BonusService);
  private readonly display = inject(DisplayLink);
  private readonly eBetslipService = inject(EBetslipService);
  private readonly errorsService = inject(ErrorsService);
  private readonly navigationService = inject(NavigationService);
  private readonly settingsService = inject(BetslipSettingsService);
  private readonly store = inject(LocalStorageService);
  private readonly typeService = inject(TypeService);
  private readonly userService = inject(UserService);
  private readonly single = inject(TypeSingleService);
  private readonly combi = inject(TypeCombiService);
  private readonly system = inject(TypeSystemService);
  private readonly showConfirm = new Subject<boolean>();
  private readonly confirmed = new Subject<boolean>();
  private readonly cashierPresses = new Subject<() => void>();
  private readonly lastResult = signal<PlacingResult | undefined>(undefined);
  private settling?: ReturnType<typeof setTimeout>;
  /** Decimal odds of the bets in the last placing of this run, by selection. */
  private placedRates?: ReadonlyMap<number, number>;
  /** Mode of the last placing. */
  private betMode: PlaceBetRequest['bet_mode'] = 'real';

  readonly canBePlaced = computed(
    () =>
      this.bets.bets().length > 0 &&
      !!this.settingsService.settings() &&
      !this.typeService.isBonusRestricted() &&
      this.typeService.activeMoney().canBePlaced(),
  );
  /** A placing is in flight. */
  readonly showProcessingModal = signal(false);
  /** The odds changed: "potwierdź" and "anuluj" take the place button's place. */
  readonly showConfirmOrCancelButtons = signal(false);
  /** Buttons have just changed under the finger: the second half of a double tap wasn't meant for them. */
  readonly isSettling = signal(false);
  /** The last answer that no dialog has closed yet; it outlives a closed panel. */
  readonly result = this.lastResult.asReadonly();
  /** A coupon is under way, or placed and not seen yet: no second one may be sent. */
  readonly isAnswerAwaited = computed(() => this.showProcessingModal() || this.result()?.state === 'placed');
  readonly betPlacedSubject = new Subject<MyBet>();
  readonly betRejectedSubject = new Subject<PlaceBetError>();
  /** Preview receipts to print. */
  readonly couponInitialized = new Subject<BetslipCouponData>();

  constructor() {
    super();
    // The app may end before the player has seen the answer, or before there is one: the next start tells of it.
    this.store.initialize(PLACING);
    this.lastResult.set(this.store.getValue<PlacingResult>(PLACING, 'result') ?? undefined);
    effect(() => {
      const result = this.showProcessingModal() ? UNKNOWN_RESULT : this.result();
      untracked(() => this.store.setValue(PLACING, 'result', result));
    });
    this.bets.betsChanged.subscribe(({ bets }) => {
      if (bets.length === 0) this.hideCancelOrConfirmButtons();
      if (this.authorizationService.isLoggedInAsMerchant()) this.updateMerchantCouponSummary();
    });
    // A new press takes the place of one that still waits, so one "otrzymano" places once.
    this.cashierPresses
      .pipe(
        switchMap((afterwards) => {
          const answer = this.confirmed.pipe(take(1), filter(Boolean));
          const question = defer(() => {
            this.showConfirm.next(true);
            return EMPTY;
          });
          // The answer may come while the question is still being asked.
          return merge(answer, question).pipe(map(() => afterwards));
        }),
      )
      .subscribe((afterwards) => {
        if (this.placeBet()) afterwards();
      });
  }

  getUrl(): string {
    return this.url + this.betslipUrl;
  }

  /** False when nothing was sent. */
  placeBet(): boolean {
    // A second tap may come before the screen shows the first one's effect, or its answer.
    if (this.isAnswerAwaited() || this.showConfirmOrCancelButtons() || this.isSettling()) return false;
    if (!this.authorizationService.checkNewTermsHasBeenAccepted()) {
      void this.navigationService.navigateToAcceptNewTerms();
      return false;
    }
    if (!this.canBePlaced()) return false;
    this.showProcessingModal.set(true);
    this.lastResult.set(undefined);
    this.placedRates = new Map(this.bets.bets().map(({ selection }) => [selection.id, selection.rate.decimal]));
    const request = this.prepareRequest(this.typeService.activeType());
    this.betMode = request.bet_mode;
    const headers = new HttpHeaders({ 'Content-Type': 'application/json', 'Accept-Language': config.locale });
    this.http.post<MyBet>(this.getUrl(), request, { headers, withCredentials: true }).subscribe({
      next: (coupon) => this.showSuccess(coupon, 'betslip'),
      error: (failure: HttpErrorResponse) => this.onRefusal(bodyOf(failure)),
    });
    return true;
  }

  /** "potwierdź": places again with the new odds. */
  confirmNewRates(): void {
    if (this.isSettling()) return;
    this.showConfirmOrCancel(false);
    this.placeBet();
  }

  /** "anuluj" */
  hideCancelOrConfirmButtons(): void {
    if (this.showConfirmOrCancelButtons()) this.settleButtons();
    this.showConfirmOrCancel(false);
  }

  /** A cashier's press: asks whether the stake was received, places on "otrzymano", then runs `afterwards`. */
  placeBetWhenPaid(afterwards: () => void): void {
    if (this.canBePlaced() && !this.showProcessingModal()) this.cashierPresses.next(afterwards);
  }
  /** Requests to show the cashier's confirmation. */
  betPlaceShowConfirm(): Observable<boolean> {
    return this.showConfirm.asObservable();
  }
  /** The cashier's answer; only the first one after a request counts. */
  setBetPlaceConfirm(isReceived: boolean): void {
    this.confirmed.next(isReceived);
  }

  /** "zamknij" of the success dialog: empties the betslip when the coupon came from it. */
  closeResult(): void {
    const result = this.lastResult();
    this.lastResult.set(undefined);
    if (result?.state === 'placed' && result.coupon.source === 'betslip') this.clearBetslipData();
  }
  /** "zachowaj selekcje", and the error dialog's way to close: the bets stay. */
  closeResultAndKeepBets(): void {
    const result = this.lastResult();
    this.lastResult.set(undefined);
    if (result?.state === 'placed') this.clearBonus();
  }

  /** Empties the betslip and all its stakes. Bets that were picked since the placing stay. */
  clearBetslipData(): void {
    this.clearBonus();
    const placed = this.placedRates;
    const hasNewer = !!placed && this.bets.getSelectionsIds().some((id) => !placed.has(id));
    if (hasNewer) for (const id of placed.keys()) this.bets.deleteBetId(id);
    else this.bets.clearBets();
    this.single.resetStakePerBet();
    this.combi.setNewTotalStake(0);
    this.system.clearSystems();
    // Last, for all of the above is stored as it changes.
    this.store.clearLocalStorage(LocalStorageNamespace.BETSLIP);
    // Stored bets that are still to come back weren't part of the coupon either.
    if (hasNewer || this.bets.isRestorePending()) this.bets.saveBetsToLocalStorage();
  }

  /** A coupon is there, placed from the betslip or from elsewhere. */
  showSuccess(coupon: MyBet, source: NonNullable<MyBet['source']>): void {
    const placed = { ...coupon, source };
    this.showProcessingModal.set(false);
    this.lastResult.set({ state: 'placed', coupon: placed });
    this.betPlacedSubject.next(placed);
  }
  showServerError(error: PlaceBetError): void {
    this.showProcessingModal.set(false);
    this.lastResult.set({ state: 'rejected', error });
    this.betRejectedSubject.next(error);
  }

  getCouponData(type: Type): BetslipCouponData {
    const money = this.typeService.getMoney(type);
    const gross = money.totalStake();
    return {
      ...this.prepareRequest(type),
      totalStake: { gross, tax: roundStake(gross - money.totalStakeWithTax()) },
      possibleWinnings: { min: money.possMinWinnings(), max: money.possMaxWinnings() },
      ...(type === Type.Combi && { totalRate: this.combi.totalOdds() }),
      ...(type === Type.System && {
        systemData: systemDataOf(this.system.playedSystems(), this.bets.getNumberOfActiveBets()),
      }),
    };
  }

  /** Prints the betslip as a preview receipt; one that can't be placed stays as it is. */
  printAnonymousCoupon(): void {
    if (!this.canBePlaced()) return;
    const eCoupon = this.eBetslipService.prepare();
    this.couponInitialized.next({ ...this.getCouponData(this.typeService.activeType()), eCoupon });
    this.bets.clearBets();
  }

  /** System part of a placed coupon: distinct items, and "2/3, 3/3" (or a list of all labels). */
  prepareSystemData(coupon: MyBet, asList = false): SystemData {
    return prepareSystemData(coupon, asList);
  }

  private prepareRequest(type: Type): PlaceBetRequest {
    const isBonus = type === Type.Combi && this.userService.multiplier() !== 1;
    return {
      bet_mode: isBonus ? 'bonus' : 'real',
      bets: prepareEntries(type, {
        bets: this.bets.bets(),
        combiStake: this.combi.totalStake(),
        systems: this.system.playedSystems(),
      }),
      currency: this.settingsService.getCurrency(),
      rate_type: this.settingsService.getStringRateFormat(),
      type: this.typeService.getTypeState(type).name.toLowerCase() as PlaceBetRequest['type'],
      tax: this.settingsService.getTax(),
    };
  }

  private onRefusal(error: PlaceBetError): void {
    this.showProcessingModal.set(false);
    void this.typeService.validateSelections();
    if (error.selections) this.updateSelectionsFromServer(error.selections);
    if (error.code === RATES_CHANGED) {
      this.showConfirmOrCancel(true);
      this.settleButtons();
    } else if (error.code === SUSPENDED) this.errorsService.showError(eError.Suspended, true);
    else this.showServerError(error);
  }

  private showConfirmOrCancel(isShown: boolean): void {
    this.showConfirmOrCancelButtons.set(isShown);
    if (isShown) this.errorsService.showError(eError.RatesChanged);
    else this.errorsService.hideError(eError.RatesChanged);
  }

  private settleButtons(): void {
    clearTimeout(this.settling);
    this.isSettling.set(true);
    this.settling = setTimeout(() => this.isSettling.set(false), DOUBLE_TAP);
  }

  /** Takes the sportsbook's odds over and marks which way they went since the player pressed. */
  private updateSelectionsFromServer(current: NonNullable<PlaceBetError['selections']>): void {
    const isChanged = this.bets.change(({ selection }) => {
      const now = current.find(({ id }) => id === selection.id) ?? selection;
      const { decimal, fractional } = now.rate;
      const before = this.placedRates?.get(selection.id) ?? decimal;
      const marks = before === decimal ? {} : { isIncreased: before < decimal, isDecreased: before > decimal };
      return {
        selection: { isSuspended: now.isSuspended, rate: { ...selection.rate, decimal, fractional, ...marks } },
      };
    });
    if (isChanged) this.bets.announce(BetsReason.Update);
  }

  /** A bonus can be used once. */
  private clearBonus(): void {
    if (this.betMode === 'bonus') this.bonusService.disableBonus();
    this.betMode = 'real';
  }

  /** Keeps the customer's view of a cashier's betslip current. */
  private updateMerchantCouponSummary(): void {
    const bets = this.bets.bets();
    const couponData = { ...this.getCouponData(this.typeService.activeType()), bets: bets.map(summaryBet) };
    this.display.send(
      JSON.stringify(bets.length > 0 ? { action: 'couponSummary', data: { couponData } } : { action: 'video' }),
    );
  }
}

/** No answer, or one without a body, counts as an error without fields. */
export const bodyOf = ({ error }: HttpErrorResponse): PlaceBetError =>
  error && typeof error === 'object' && !(error instanceof Event) ? (error as PlaceBetError) : {};
