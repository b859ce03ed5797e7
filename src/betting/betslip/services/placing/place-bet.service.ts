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
import { type PlaceBetRequest, prepareEntries, withoutMarks } from './place-bet-request';
import { BetPlacements } from './bet-placements.service';

const RATES_CHANGED = 5001;
const SUSPENDED = 5006;
const CHANGED = 'Zakład nie został postawiony: kupon zmienił się w międzyczasie';

/** The betslip as the player saw it when he pressed a button. */
export interface ShownBetslip {
  readonly rates: ReadonlyMap<number, Rate>;
  /** Bet type, stake and all selections that aren't suspended, joined into one string. Used to compare two betslips. */
  readonly content: string;
}

/**
 * Checks whether the betslip can be placed. If necessary, asks the cashier to confirm the payment, or the player to
 * accept new odds. `BetSender` then sends the bet.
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
  /** The betslip as it was last sent to the sportsbook. */
  private readonly placed = signal<ShownBetslip>({ rates: new Map(), content: '' });

  /**
   * False after a login until the app knows whether the user is a cashier. Until then no bet can be placed, because
   * cashiers must confirm the payment first.
   */
  private readonly isSellerKnown = computed(
    () => !this.userService.logged() || this.authorizationService.userType() !== null,
  );
  /** Whether the bets and stakes are complete. This is enough for an e-coupon, which is paid later. */
  readonly isComplete = computed(
    () =>
      this.bets.bets().length > 0 &&
      !!this.settingsService.settings() &&
      !this.typeService.isBonusRestricted() &&
      this.typeService.activeMoney().canBePlaced(),
  );
  readonly canBePlaced = computed(() => this.isComplete() && this.terminalCash.allowsBets() && this.isSellerKnown());
  /** True while a bet is being placed. */
  readonly showProcessingModal = computed(() => !!this.placements.current() && !this.placements.result());
  /** True if the player has to accept new odds. The buttons "potwierdź" and "anuluj" then replace the place button. */
  readonly showConfirmOrCancelButtons = signal(false);
  /** The bets whose new odds the player has to accept. */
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
  /** Emits a betslip that is to be printed without being placed. The printout shows the code of its e-coupon. */
  readonly couponInitialized = new Subject<BetslipCouponData>();

  constructor() {
    this.bets.betsChanged.subscribe(({ bets, reason }) => {
      // Whether the player has removed all bets with new odds. `reason` must be checked, because `changedRates` is also
      // empty before the new odds arrive.
      const areNewOddsRemoved = reason === BetsReason.RemoveBet && this.changedRates().length === 0;
      if (bets.length === 0 || areNewOddsRemoved) this.hideCancelOrConfirmButtons();
    });
    // When the player changes, the buttons for accepting new odds disappear. They belong to the previous player's bet.
    inject(PlayerSession).changed$.subscribe(() => this.hideCancelOrConfirmButtons());
    // A cashier may press the place button twice before he confirms the payment. `switchMap` cancels the first press,
    // so that only one bet is placed.
    this.cashierPresses
      .pipe(
        switchMap((seen) => {
          const answer = this.confirmed.pipe(take(1), filter(Boolean));
          const question = defer(() => {
            this.showConfirm.next(true);
            return EMPTY;
          });
          // `answer` must be subscribed to before the dialog opens. Otherwise, a quick answer could be missed.
          return merge(answer, question).pipe(map(() => seen));
        }),
      )
      .subscribe((seen) => {
        if (this.placeBet(seen)) this.merchant.pullOutCashbox();
      });
  }

  getUrl(): string {
    return this.sender.getUrl();
  }

  /** The betslip as it is currently shown on the screen. */
  get shown(): ShownBetslip {
    const bets = this.bets.bets().filter(({ isSuspended }) => !isSuspended);
    const rates = new Map(bets.map(({ selection }) => [selection.id, selection.rate]));
    const stake = this.typeService.activeMoney().totalStake();
    return { rates, content: [this.typeService.activeType(), stake, ...rates.keys()].join() };
  }

  /**
   * Places the bet with the odds that the player saw when he pressed the button (`seen`), not with newer ones. The
   * sportsbook compares them with the current odds, and refuses changes that he doesn't accept. Returns whether a
   * request was sent.
   */
  placeBet(seen = this.shown): boolean {
    // Another tab may already have placed the bet or changed the betslip.
    this.store.syncFromOtherTabs(LocalStorageNamespace.PLACING);
    const isOther = this.store.syncFromOtherTabs(LocalStorageNamespace.BETSLIP);
    // Ignores a second tap while the bet is being placed, or while the player has to accept new odds.
    if (this.isAnswerAwaited() || this.showConfirmOrCancelButtons()) return false;
    if (!this.authorizationService.checkNewTermsHasBeenAccepted()) {
      void this.navigationService.navigateToAcceptNewTerms();
      return false;
    }
    if (isOther || seen.content !== this.shown.content || !this.canBePlaced()) {
      // The betslip has changed since the player pressed the button, or since the customer paid the cashier.
      this.snackbarService.show({ content: CHANGED });
      return false;
    }
    // This banner may still be visible from an earlier attempt.
    this.errorsService.hideErrorImmediately(eError.Suspended);
    this.combi.fixStake();
    this.placed.set(seen);
    const request = this.prepareRequest(this.typeService.activeType());
    for (const item of request.bets.flatMap(({ bet_items }) => bet_items))
      item.rate = withoutMarks(seen.rates.get(item.id) ?? item.rate);
    this.sender.send(request, 'betslip', (refusal) => this.onRefusal(refusal));
    return true;
  }

  /**
   * Whether this betslip has the same bet type, selections and stake as the last betslip that was sent. The odds may
   * differ. At a cashier station, the customer has already paid for such a betslip, and mustn't be asked to pay again.
   */
  isSentBefore({ content } = this.shown): boolean {
    return content === this.placed().content;
  }

  /** Called by the button "potwierdź". Places the bet with the new odds. */
  confirmNewRates(seen?: ShownBetslip): void {
    this.hideCancelOrConfirmButtons();
    this.placeBet(seen);
  }

  /** Called by the button "anuluj", and when there are no new odds left to accept. */
  hideCancelOrConfirmButtons(): void {
    this.showConfirmOrCancel(false);
  }

  /**
   * Called when a cashier presses the place button. When he has confirmed the payment, the bet is placed and the cash
   * drawer opens. `seen` is the betslip at the time of the press. The customer pays for this betslip, so no other may
   * be placed.
   */
  placeBetWhenPaid(seen = this.shown): void {
    if (!this.canBePlaced() || this.isAnswerAwaited()) return;
    this.combi.fixStake();
    this.cashierPresses.next(seen);
  }
  /** Emits when the cashier has to confirm that he has received the stake. */
  betPlaceShowConfirm(): Observable<boolean> {
    return this.showConfirm.asObservable();
  }
  /** `isReceived` says whether the cashier has received the stake. Only the first answer in each dialog counts. */
  setBetPlaceConfirm(isReceived: boolean): void {
    this.confirmed.next(isReceived);
  }

  /** Removes the placed bets and all stakes from the betslip. */
  clearBetslipData(placed: readonly number[] = this.bets.getSelectionsIds()): void {
    // The total stake is cleared before the placed bets are removed. Otherwise, it would be divided among any bets that
    // the player has picked in the meantime.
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
   * Prints the betslip with the code of its e-coupon, without placing a bet, and then empties the betslip. Without
   * `code`, the betslip is first stored as a new e-coupon.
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

  /** Returns true if the betslip itself shows the reason, so that no error dialog is needed. */
  private onRefusal({ code, selections }: PlacingRefusal): boolean {
    // Opens the cash drawer, so that the cashier can return the stake.
    if (this.authorizationService.isLoggedInAsMerchant()) this.merchant.pullOutCashbox();
    void this.typeService.validateSelections();
    if (selections) this.updateSelectionsFromServer(selections);
    // A closed betslip can't show a banner, so the error dialog is needed.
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

  /** Applies the sportsbook's new odds. Marks whether they have risen or fallen since the player pressed the button. */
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
