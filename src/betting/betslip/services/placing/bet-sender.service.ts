import { Service, computed, inject } from '@angular/core';
import { Subject, switchMap } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../../../core/device/local-storage.service';
import { TapShieldService } from '../../../../core/page/tap-shield.service';
import { COMMAND_TIMEOUT, Command, ifValid, outcome } from '../../../../core/requests/command';
import { BaseApiService } from '../../../../core/sportsbook/base-api.service';
import { config } from '../../../../environments/config';
import type { PlacingRefusal } from '../../../../records/betslip-answers.model';
import type { MyBet } from '../../../../records/my-bet.model';
import { AuthorizationService } from '../../../../session/authorization.service';
import { BonusService } from '../../../bonus/bonus.service';
import { BetsService } from '../bets/bets.service';
import { CouponSearch } from './coupon-search.service';
import type { PlaceBetRequest } from './place-bet-request';
import { SecondRequests } from './second-requests.service';
import { type BetPlacement, BetPlacements } from './bet-placements.service';

/** Sends bets to the sportsbook and stores the results until the players have seen them. */
@Service()
export class BetSender extends BaseApiService {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly bets = inject(BetsService);
  private readonly bonusService = inject(BonusService);
  private readonly couponSearch = inject(CouponSearch);
  private readonly secondRequests = inject(SecondRequests);
  private readonly store = inject(LocalStorageService);
  private readonly tapShield = inject(TapShieldService);
  private readonly placements = inject(BetPlacements);

  /** True from sending a bet until the player has seen the result. No other bet can be sent during this time. */
  readonly isAnswerAwaited = computed(() => !!this.placements.current());
  readonly betPlacedSubject = new Subject<MyBet>();
  readonly betRejectedSubject = new Subject<Partial<PlacingRefusal>>();

  getUrl(): string {
    return this.url + this.betslipUrl;
  }

  /**
   * Sends a bet. If the sportsbook supports idempotency keys, the request is repeated until the result is known.
   * `isShownElsewhere` returns true for refusals that don't need an error dialog.
   */
  send(
    coupon: PlaceBetRequest,
    source: NonNullable<MyBet['source']>,
    isShownElsewhere: (refusal: PlacingRefusal) => boolean = () => false,
  ): void {
    const placement = this.placements.add({
      source,
      selections: source === 'betslip' ? this.bets.getSelectionsIds() : [],
      trace: this.couponSearch.fingerprintOf(coupon),
      soldBy: this.seller,
    });
    const isPlayerHere = () => this.placements.current()?.key === placement.key;
    const command = new Command<MyBet, PlacingRefusal>(
      (keyHeader) => {
        const headers = { 'Content-Type': 'application/json', 'Accept-Language': config.locale, ...keyHeader };
        return this.http.post(this.getUrl(), coupon, { headers, withCredentials: true, timeout: COMMAND_TIMEOUT });
      },
      { read: ifValid(isPlacedCoupon), key: placement.key },
    );
    // The request is repeated only while `isPlayerHere` returns true. After a logout, a repeated request could place
    // the bet for the next player.
    const result$ = outcome(command, isPlayerHere).pipe(
      switchMap((result) => this.secondRequests.check(placement, result)),
    );
    result$.subscribe((result) => {
      if (isPlayerHere()) this.tapShield.pauseBackButton();
      if (isPlayerHere() && result.state !== 'refused') this.refreshBalance(coupon.bet_mode, result.state);
      if (result.state === 'done') {
        this.takePlaced(placement, result.answer);
        this.secondRequests.warnIfDuplicate(placement);
      } else if (result.state === 'unknown') {
        this.placements.finish(placement, result);
      } else if (isPlayerHere() && isShownElsewhere(result.refusal)) {
        this.placements.remove(placement);
      } else {
        this.placements.finish(placement, { state: 'rejected', error: result.refusal });
        this.betRejectedSubject.next(result.refusal);
      }
    });
  }

  /** Called when the response to a sale was lost, but the cashier has found the coupon that was sold. */
  confirmSale(coupon: MyBet): void {
    // Loads the changes from other tabs. If another tab has already confirmed this sale and printed the ticket,
    // `unconfirmed()` returns undefined, so the ticket isn't printed twice.
    this.store.syncFromOtherTabs(LocalStorageNamespace.PLACING);
    const placement = this.placements.unconfirmed();
    if (placement) this.takePlaced(placement, coupon);
  }

  private get seller(): BetPlacement['soldBy'] {
    if (this.authorizationService.isLoggedInAsTerminal()) return 'terminal';
    return this.authorizationService.isLoggedInAsMerchant() ? 'cashier' : undefined;
  }

  private takePlaced(placement: BetPlacement, answer: MyBet): void {
    const coupon = { ...answer, source: placement.source };
    this.placements.finish(placement, { state: 'placed', coupon });
    this.couponSearch.markKnown(coupon);
    this.betPlacedSubject.next(coupon);
  }

  /**
   * Updates the balance after a bet. If the bet used a bonus, the bonus is disabled, because it can be used only once.
   * If the result of the bet is unknown, the app asks the sportsbook whether the bonus still exists.
   */
  private refreshBalance(mode: PlaceBetRequest['bet_mode'], state: 'done' | 'unknown'): void {
    this.authorizationService.intervalBalanceRequest();
    if (mode === 'real') return;
    if (state === 'done') this.bonusService.disableBonus();
    else void this.bonusService.reload();
  }
}

/**
 * Whether the response contains everything that the dialog of a placed coupon needs. If not, the result counts as
 * unknown.
 */
function isPlacedCoupon(body: unknown): body is MyBet {
  const { id, bets, totalStake, possibleWinnings } = (body ?? {}) as Partial<MyBet>;
  const hasBets = Array.isArray(bets) && bets.length > 0 && bets.every((bet) => Array.isArray(bet?.betItems));
  return !!id && hasBets && !!totalStake && !!possibleWinnings;
}
