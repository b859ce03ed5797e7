import type { HttpErrorResponse } from '@angular/common/http';
import { Service, computed, inject } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { EMPTY, type Observable, catchError, combineLatest, defer, from, merge, retry, switchMap, tap } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { WebsocketService } from '../../core/live/websocket.service';
import { poll } from '../../core/requests/poll';
import { expectList } from '../../core/sportsbook/answers';
import { BaseApiService } from '../../core/sportsbook/base-api.service';
import { splitList } from '../../core/device/stored-list';
import { backoff } from '../../core/requests/backoff';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { DisplayKind } from '../../records/app.enums';
import type { MyBet } from '../../records/my-bet.model';
import { AuthorizationService } from '../../session/authorization.service';
import { DisplayLink } from '../../session/ports';
import { BetPlacements } from '../betslip/services/placing/bet-placements.service';
import { CouponService } from './receipt-queue.service';

const { PRINTED_COUPONS } = LocalStorageNamespace;
/**
 * Seconds between two reads of the unprinted coupons while a bet is unconfirmed. The customer is waiting for the
 * receipt.
 */
const WHILE_AWAITED = 2;

/**
 * Prints the coupons that the sportsbook lists as unprinted, and reports each printed coupon. Runs only on a terminal's
 * main display.
 */
@Service()
export class PersonalWebsocketService extends BaseApiService {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly couponService = inject(CouponService);
  private readonly display = inject(DisplayLink).currentDisplay;
  private readonly settingsService = inject(SettingsService);
  private readonly store = inject(LocalStorageService);
  private readonly websocketService = inject(WebsocketService);
  private readonly unconfirmedBet = inject(BetPlacements).unconfirmed;
  private readonly isAwaited = toObservable(computed(() => !!this.unconfirmedBet()));
  /** Numbers of the coupons that are printed or in the print queue. */
  private readonly printedMyBets: Set<number>;

  constructor() {
    super();
    this.url += this.betslipUrl;
    this.store.initialize(PRINTED_COUPONS);
    this.printedMyBets = new Set([...this.unconfirmed, ...this.couponService.unfinishedCoupons]);
    this.couponService.printedLate$.subscribe((id) => this.recordPrint(id));
    this.display
      .pipe(
        switchMap(() =>
          this.isMainDisplay
            ? merge(this.websocketService.personalWs$ as Observable<unknown>, this.unprinted())
            : EMPTY,
        ),
      )
      .subscribe((coupon) => this.printCoupon(coupon as MyBet));
  }

  get isMainDisplay(): boolean {
    return this.display.value === DisplayKind.MAIN;
  }

  /** Prints a coupon once, even if both the betslip and the sportsbook report it. */
  printCoupon(coupon: MyBet): void {
    const { id } = coupon;
    if (this.printedMyBets.has(id)) return this.couponService.printKeptCoupon(coupon);
    this.printedMyBets.add(id);
    this.couponService.addCouponDataToQueue(coupon, false, () => this.recordPrint(id));
  }

  private recordPrint(id: number): void {
    this.printedMyBets.add(id);
    this.unconfirmed = [...this.unconfirmed, id];
    this.confirmPrint(id);
  }

  /**
   * Polls for the terminal's unprinted coupons while the terminal's own account is logged in. The sportsbook's settings
   * define the interval.
   */
  private unprinted(): Observable<MyBet> {
    const read = () => {
      this.unconfirmed.forEach((id) => this.confirmPrint(id));
      return this.http
        .get(`${this.url}details/unprinted`, { headers: this.headers, withCredentials: true })
        .pipe(expectList<MyBet>());
    };
    const settings = defer(() => this.settingsService.getSettings()).pipe(
      retry({ delay: (_, attempt) => backoff(attempt, this.websocketService.opened$) }),
    );
    const atIntervals = combineLatest([settings, this.isAwaited]).pipe(
      switchMap(([{ terminal }, isAwaited]) => {
        const seconds = isAwaited ? WHILE_AWAITED : terminal?.unprintedIntervalSeconds;
        return seconds ? poll(1_000 * seconds, read) : read().pipe(catchError(() => EMPTY));
      }),
    );
    return this.authorizationService.isLoggedIn.pipe(
      switchMap(() => (this.authorizationService.isLoggedInAsTerminal() ? atIntervals : EMPTY)),
      switchMap((coupons) => from(coupons.filter((coupon) => coupon?.id))),
    );
  }

  /**
   * Tells the sportsbook that a coupon was printed, so that it isn't printed again. A failed report is repeated later,
   * even after a restart.
   */
  private confirmPrint(id: number): void {
    const isTerminal = this.authorizationService.isLoggedInAsTerminal();
    const stopReporting = () => (this.unconfirmed = this.unconfirmed.filter((one) => one !== id));
    this.http
      .put(`${this.url}${id}`, { printed: true }, { headers: this.headers, withCredentials: true })
      .pipe(tap(stopReporting))
      .subscribe({
        error: ({ status }: HttpErrorResponse) => {
          // Status 404 means that the coupon belongs to somebody else. If that is the terminal's own account, the report
          // is repeated once that account is back. Otherwise the coupon's owner has logged out, and without his login
          // the sportsbook would refuse every further report.
          if (status === 404 && isTerminal) stopReporting();
        },
      });
  }

  private get unconfirmed(): readonly number[] {
    return splitList<number>(this.store.getValue(PRINTED_COUPONS, 'unconfirmed'), Number.isInteger)[0];
  }
  private set unconfirmed(ids: readonly number[]) {
    this.store.setValue(PRINTED_COUPONS, 'unconfirmed', ids);
  }
}
