import { Service, computed, inject, signal } from '@angular/core';
import { EMPTY, type Observable, Subject, defer, filter, map, merge, switchMap, take } from 'rxjs';
import { ErrorsService } from '../../errors/errors.service';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { AuthorizationService } from '../../../../session/authorization.service';
import { TerminalCash } from '../../../../session/ports';
import { SnackbarService } from '../../../../core/messages/snackbar.service';
import { BetsReason, Type, eError } from '../../../../records/betslip.enums';
import type { PlacingRefusal } from '../../../../records/betslip-answers.model';
import type { Rate } from '../../../../records/market.model';
import { MerchantService } from '../../../../native/merchant.service';
import { roundStake } from '../../../../core/money/money';
import { NavigationService } from '../../../../session/navigation/navigation.service';
import { PlayerSession } from '../../../../session/player-session';
import { ToggleService } from '../../toggle.service';
import { BetsService } from '../bets/bets.service';
import { EBetslipService } from '../e-betslip/e-betslip.service';
import { BetslipSettingsService } from '../money/betslip-settings.service';
import { TypeCombiService } from '../types/type-combi.service';
import { TypeService } from '../types/type.service';
import { TypeSystemService } from '../types/type-system.service';
import { TypeSingleService } from '../types/type-single.service';
import { UserService } from '../user.service';
import { BetSender } from './bet-sender.service';
import { type BetslipCouponData, systemDataOf } from './coupon-data';
import { type PlaceBetRequest, prepareEntries } from './place-bet-request';
import { BetPlacements } from './bet-placements.service';

const RATES_CHANGED = 5001;
const SUSPENDED = 5006;
const CHANGED = 'Zakład nie został postawiony: kupon zmienił się w międzyczasie';

/** The betslip as the player saw it when he pressed a button. */
export interface ShownBetslip {
  readonly rates: ReadonlyMap<number, Rate>;
  /** Bet type, stake and the selections that aren't suspended, as one text by which two betslips are compared. */
  readonly coupon: string;
}

/**
 * Decides whether the betslip can be placed, and asks whoever has to agree: a cashier who has to collect the stake, or
 * the player when odds have changed. `BetSender` sends the bet, `SeenResults` removes a result that was seen.
 */
@Service()
export class PlaceBetService {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly bets = inject(BetsService);
  private readonly eBetslipService = inject(EBetslipService);
  private readonly errorsService = inject(ErrorsService);
  private readonly merchant = inject(MerchantService);
  private readonly navigationService = inject(NavigationService);
  private readonly sender = inject(BetSender);
  private readonly settingsService = inject(BetslipSettingsService);
  private readonly snackbarService = inject(SnackbarService);
  private readonly store = inject(LocalStorageService);
  private readonly terminalCash = inject(TerminalCash);
  private readonly toggleService = inject(ToggleService);
  private readonly typeService = inject(TypeService);
  private readonly userService = inject(UserService);
  private readonly placements = inject(BetPlacements);
  private readonly single = inject(TypeSingleService);
  private readonly combi = inject(TypeCombiService);
  private readonly system = inject(TypeSystemService);
  private readonly showConfirm = new Subject<boolean>();
  private readonly confirmed = new Subject<boolean>();
  private readonly cashierPresses = new Subject<ShownBetslip>();
  /** The betslip as it was last sent to the sportsbook in this run of the app. */
  private readonly placed = signal<ShownBetslip>({ rates: new Map(), coupon: '' });

  /** False after a login until it is known who has logged in: a cashier must first confirm that he has the stake. */
  private readonly isSellerKnown = computed(
    () => !this.userService.logged() || this.authorizationService.userType() !== null,
  );
  /**
   * The betslip is complete, whether or not there is money for the stake. That is enough for an e-coupon, which is paid
   * at the counter.
   */
  readonly isComplete = computed(
    () =>
      this.bets.bets().length > 0 &&
      !!this.settingsService.settings() &&
      !this.typeService.isBonusRestricted() &&
      this.typeService.activeMoney().canBePlaced(),
  );
  readonly canBePlaced = computed(() => this.isComplete() && this.terminalCash.allowsBets() && this.isSellerKnown());
  /** A bet was sent, and the sportsbook hasn't answered yet. */
  readonly showProcessingModal = computed(() => !!this.placements.current() && !this.placements.result());
  /** The odds changed: "potwierdź" and "anuluj" replace the place button. */
  readonly showConfirmOrCancelButtons = signal(false);
  /** Changed odds that the player is asked to accept, until he has decided. */
  readonly changedRates = computed(() =>
    !this.showConfirmOrCancelButtons()
      ? []
      : this.bets.bets().flatMap(({ match, selection }) => {
          const before = this.placed().rates.get(selection.id);
          const isChanged = before && before.decimal !== selection.rate.decimal;
          return isChanged ? { id: selection.id, match, name: selection.name, before, now: selection.rate } : [];
        }),
  );
  readonly isAnswerAwaited = this.sender.isAnswerAwaited;
  readonly betPlacedSubject = this.sender.betPlacedSubject;
  readonly betRejectedSubject = this.sender.betRejectedSubject;
  /** Preview receipts to print. */
  readonly couponInitialized = new Subject<BetslipCouponData>();

  constructor() {
    this.bets.betsChanged.subscribe(({ bets, reason }) => {
      // The buttons to accept changed odds disappear once the bets with these odds are removed. An empty `changedRates`
      // alone doesn't prove that they were: a refusal may name no changed odds.
      const isAnswered = reason === BetsReason.RemoveBet && this.changedRates().length === 0;
      if (bets.length === 0 || isAnswered) this.hideCancelOrConfirmButtons();
    });
    // The buttons to accept changed odds were meant for the earlier player, and they hide "zaloguj się".
    inject(PlayerSession).changed$.subscribe(() => this.hideCancelOrConfirmButtons());
    // A cashier's new press replaces an earlier one that still waits for "otrzymano": one answer must not place two
    // bets.
    this.cashierPresses
      .pipe(
        switchMap((read) => {
          const answer = this.confirmed.pipe(take(1), filter(Boolean));
          const question = defer(() => {
            this.showConfirm.next(true);
            return EMPTY;
          });
          // The cashier may answer while the dialog is still opening, so `answer` is subscribed to first.
          return merge(answer, question).pipe(map(() => read));
        }),
      )
      .subscribe((read) => {
        if (this.placeBet(read)) this.merchant.pullOutCashbox();
      });
  }

  getUrl(): string {
    return this.sender.getUrl();
  }

  /** The betslip as it can be read on the screen at the moment. */
  get shown(): ShownBetslip {
    const bets = this.bets.bets().filter(({ isSuspended }) => !isSuspended);
    const rates = new Map(bets.map(({ selection }) => [selection.id, selection.rate]));
    const stake = this.typeService.activeMoney().totalStake();
    return { rates, coupon: [this.typeService.activeType(), stake, ...rates.keys()].join() };
  }

  /**
   * Places the betslip; false when nothing was sent. `read` is the betslip that the player saw as he pressed. If odds
   * have changed since, his odds policy decides, or he is asked.
   */
  placeBet(read = this.shown): boolean {
    // Another tab may have placed the coupon, or changed what this one still shows.
    this.store.syncFromOtherTabs(LocalStorageNamespace.PLACING);
    const isOther = this.store.syncFromOtherTabs(LocalStorageNamespace.BETSLIP);
    // A second tap may come before the screen shows that the bet was sent, or how it was answered.
    if (this.isAnswerAwaited() || this.showConfirmOrCancelButtons()) return false;
    if (!this.authorizationService.checkNewTermsHasBeenAccepted()) {
      void this.navigationService.navigateToAcceptNewTerms();
      return false;
    }
    if (isOther || read.coupon !== this.shown.coupon || !this.canBePlaced()) {
      // The betslip is no longer the one that the player saw when he pressed, or that a cashier's customer has paid
      // for.
      this.snackbarService.show({ content: CHANGED });
      return false;
    }
    // A banner about a suspended bet belongs to an earlier press.
    this.errorsService.hideErrorImmediately(eError.Suspended);
    this.combi.settleStake();
    this.placed.set(read);
    const request = this.prepareRequest(this.typeService.activeType());
    for (const item of request.bets.flatMap(({ bet_items }) => bet_items))
      item.rate = read.rates.get(item.id) ?? item.rate;
    this.sender.send(request, 'betslip', (refusal) => this.onRefusal(refusal));
    return true;
  }

  /**
   * Whether this betslip is the one that was last sent, apart from its odds: a cashier has collected its stake already.
   */
  isSentBefore({ coupon } = this.shown): boolean {
    return coupon === this.placed().coupon;
  }

  /** "potwierdź": places the bet again with the new odds. */
  confirmNewRates(read?: ShownBetslip): void {
    this.hideCancelOrConfirmButtons();
    this.placeBet(read);
  }

  /** Hides the buttons to accept changed odds. Also called by one of them, "anuluj". */
  hideCancelOrConfirmButtons(): void {
    this.showConfirmOrCancel(false);
  }

  /**
   * Called when a cashier presses the place button: asks whether he has received the stake, places the bet on
   * "otrzymano", then opens the cash drawer. The customer pays for what was shown at the press, however long he counts
   * his money.
   */
  placeBetWhenPaid(read = this.shown): void {
    if (!this.canBePlaced() || this.isAnswerAwaited()) return;
    this.combi.settleStake();
    this.cashierPresses.next(read);
  }
  /** Emits when the cashier has to be asked whether he has received the stake. */
  betPlaceShowConfirm(): Observable<boolean> {
    return this.showConfirm.asObservable();
  }
  /** The cashier's answer whether he has received the stake. Only his first answer to each dialog counts. */
  setBetPlaceConfirm(isReceived: boolean): void {
    this.confirmed.next(isReceived);
  }

  /** Removes the placed bets from the betslip, and all stakes. */
  clearBetslipData(placed: readonly number[] = this.bets.getSelectionsIds()): void {
    // The total is cleared before the bets are removed: else it would be split over bets that were picked since.
    this.single.copyTotalStake(0);
    this.typeService.forgetAmounts();
    for (const id of placed) this.bets.deleteBetId(id);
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
        systemData: systemDataOf(this.system.playedSystems(), this.bets.getNumberOfBets()),
      }),
    };
  }

  /**
   * Prints the betslip as a preview receipt and empties it. Without a `code` the receipt gets a new one. A betslip that
   * can't be placed stays.
   */
  printAnonymousCoupon(code?: string): void {
    if (!this.isComplete()) return;
    const prepared = this.eBetslipService.prepare();
    const eCoupon = prepared && { ...prepared, code };
    this.couponInitialized.next({ ...this.getCouponData(this.typeService.activeType()), eCoupon });
    this.bets.clearBets();
  }

  private prepareRequest(type: Type): PlaceBetRequest {
    const isBonus = type === Type.Combi && this.userService.isActivMultiplier();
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

  /** Returns true if the betslip itself shows the refusal, so that no dialog is needed. */
  private onRefusal({ code, selections }: PlacingRefusal): boolean {
    // After a refusal a cashier's customer gets his money back.
    if (this.authorizationService.isLoggedInAsMerchant()) this.merchant.pullOutCashbox();
    void this.typeService.validateSelections();
    if (selections) this.updateSelectionsFromServer(selections);
    // Nobody would see the banner of a closed betslip.
    if (!this.toggleService.betslipActive) return false;
    if (code === RATES_CHANGED) this.showConfirmOrCancel(true);
    else if (code === SUSPENDED) this.errorsService.showError(eError.Suspended, true);
    else return false;
    return true;
  }

  private showConfirmOrCancel(isShown: boolean): void {
    this.showConfirmOrCancelButtons.set(isShown);
    if (isShown) this.errorsService.showError(eError.RatesChanged);
    else this.errorsService.hideError(eError.RatesChanged);
  }

  /** Applies the sportsbook's odds and marks them as risen or fallen since the player pressed. */
  private updateSelectionsFromServer(current: NonNullable<PlacingRefusal['selections']>): void {
    const isChanged = this.bets.change(({ selection }) => {
      const now = { ...selection, ...current.find(({ id }) => id === selection.id) };
      const { decimal, fractional } = now.rate;
      const before = this.placed().rates.get(selection.id)?.decimal ?? decimal;
      const marks = before === decimal ? {} : { isIncreased: before < decimal, isDecreased: before > decimal };
      return {
        selection: { isSuspended: now.isSuspended, rate: { ...selection.rate, decimal, fractional, ...marks } },
      };
    });
    if (isChanged) this.bets.announce(BetsReason.Update);
  }
}
