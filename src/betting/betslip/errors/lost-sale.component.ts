import { Component, inject, input } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { Subject, catchError, combineLatest, map, of, startWith, switchMap, takeWhile, tap } from 'rxjs';
import { TapShieldService } from '../../../core/page/tap-shield.service';
import { poll } from '../../../core/requests/poll';
import type { MyBet } from '../../../records/my-bet.model';
import { unknownOutcomeMessage } from '../../../session/commands';
import { DateTextPipe } from '../../../ui/pipes/date-text.pipe';
import { StakePipe } from '../../../ui/pipes/stake.pipe';
import { BetSender } from '../services/placing/bet-sender.service';
import { CouponSearch, type CouponFingerprint } from '../services/placing/coupon-search.service';
import { SeenResults } from '../services/placing/seen-results.service';

const POLL_INTERVAL = 3_000;

/**
 * Searches for a cashier's sale whose response was lost. The ticket is worth money, so it is printed only after the
 * cashier has confirmed that it is the right one.
 */
@Component({
  selector: 'lost-sale',
  imports: [DateTextPipe, StakePipe],
  template: `
    @if (search()?.found; as coupon) {
      <p role="alert">
        Odpowiedź serwera nie dotarła i kupon nie został wydrukowany. Na serwerze zapisano taki zakład:
      </p>
      <p class="coupon">
        Kupon numer {{ coupon.id }}<br />
        {{ coupon.created | date: 'short' }}<br />
        {{ coupon.totalStake.gross | stake: coupon.currency }}
      </p>
      <button type="button" class="qv-btn qv-btn-main" (click)="sender.confirmSale(coupon)">
        To ta sprzedaż, wydrukuj kupon
      </button>
      <button type="button" class="qv-btn" (click)="rejectCoupon(coupon)">To inna sprzedaż</button>
    } @else {
      <p class="qv-banner" role="alert">
        @if (search()) {
          Odpowiedź serwera nie dotarła, a tego zakładu na razie nie ma wśród sprzedanych. Szukamy dalej: jeśli nie
          pojawi się w ciągu minuty, nie został przyjęty.
        } @else {
          {{ unknown }}
        }
      </p>
      <button type="button" class="qv-btn" (click)="results.closeResult()"><span class="qv-cap">zamknij</span></button>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    .coupon {
      font-weight: var(--qv-bold);
    }
  `,
})
export class LostSaleComponent {
  readonly sale = input.required<CouponFingerprint>();
  protected readonly results = inject(SeenResults);
  protected readonly sender = inject(BetSender);
  protected readonly unknown = unknownOutcomeMessage('Szukamy zakładu na serwerze, nie stawiaj go jeszcze ponownie.');
  private readonly coupons = inject(CouponSearch);
  private readonly tapShield = inject(TapShieldService);
  private readonly again = new Subject<void>();

  /**
   * Result of the latest search for the bet. Undefined until the list of coupons has been loaded, or if loading has
   * failed.
   */
  protected readonly search = toSignal(
    combineLatest([toObservable(this.sale), this.again.pipe(startWith(undefined))]).pipe(
      switchMap(([sale]) =>
        poll(POLL_INTERVAL, () =>
          this.coupons.find(sale).pipe(
            map((found) => ({ found })),
            catchError(() => of(undefined)),
          ),
        ).pipe(
          takeWhile((search) => !search?.found, true),
          startWith(undefined),
        ),
      ),
      tap(() => this.tapShield.guard()),
    ),
  );

  protected rejectCoupon(coupon: MyBet): void {
    this.coupons.markKnown(coupon);
    this.again.next();
  }
}
