import { Service, inject } from '@angular/core';
import { type Observable, catchError, map, of } from 'rxjs';
import type { Outcome } from '../../../../core/requests/command';
import { environment } from '../../../../environments/environment';
import type { PlacingRefusal } from '../../../../records/betslip-answers.model';
import type { MyBet } from '../../../../records/my-bet.model';
import { PlayerSession } from '../../../../session/player-session';
import { UnreadNotices } from '../../../pending-operations/unread-notices.service';
import { CouponSearch } from './coupon-search.service';
import type { BetPlacement } from './bet-placements.service';

type PlacingOutcome = Outcome<MyBet, PlacingRefusal>;

const UNKNOWN: PlacingOutcome = { state: 'unknown' };
const sentTwice = (id: number): string =>
  `Zapisano też drugi taki sam kupon, numer ${id}. Przez zerwane połączenie zakład mógł dotrzeć do nas dwa razy.`;

/**
 * Finds bets that were placed twice because the browser repeated the request after a lost connection. With idempotency
 * keys, this can't happen.
 */
@Service()
export class SecondRequests {
  private readonly coupons = inject(CouponSearch);
  private readonly notices = inject(UnreadNotices);
  private readonly session = inject(PlayerSession);

  /**
   * Checks whether a refused bet was placed after all: the browser may have sent the request twice, and only the second
   * one was refused.
   */
  check(placement: BetPlacement, outcome: PlacingOutcome): Observable<PlacingOutcome> {
    if (environment.idempotencyKeys || outcome.state !== 'refused' || outcome.status === 401) return of(outcome);
    if (!this.isPlayerHere(placement)) return of(UNKNOWN);
    return this.coupons.find(placement.trace).pipe(
      map((found) => (found ? UNKNOWN : outcome)),
      catchError(() => of(UNKNOWN)),
    );
  }

  /** Called after a bet was placed. If there is a second, identical coupon, the player is notified. */
  warnIfDuplicate(placement: BetPlacement): void {
    if (environment.idempotencyKeys || !this.isPlayerHere(placement)) return;
    this.coupons.find(placement.trace).subscribe({
      next: (twin) => {
        if (!twin) return;
        this.coupons.markKnown(twin);
        this.notices.add(placement, sentTwice(twin.id));
      },
      error: () => undefined,
    });
  }

  /**
   * Whether the player who placed the bet is still logged in. Only then can his coupon be found, because the sportsbook
   * returns only the current player's coupons.
   */
  private isPlayerHere({ player }: BetPlacement): boolean {
    return player === this.session.playerHash();
  }
}
