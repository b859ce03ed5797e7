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
 * Finds bets that were placed twice: a browser repeats a request by itself when the connection was closed. Where the
 * sportsbook doesn't support idempotency keys, the page gets only the answer to the second request.
 */
@Service()
export class SecondRequests {
  private readonly coupons = inject(CouponSearch);
  private readonly notices = inject(UnreadNotices);
  private readonly session = inject(PlayerSession);

  /**
   * A refusal counts only if no such coupon is on record: the first request may have placed the bet and used the money.
   */
  check(placement: BetPlacement, outcome: PlacingOutcome): Observable<PlacingOutcome> {
    if (environment.idempotencyKeys || outcome.state !== 'refused' || outcome.status === 401) return of(outcome);
    if (!this.isPlayerHere(placement)) return of(UNKNOWN);
    return this.coupons.find(placement.trace).pipe(
      map((found) => (found ? UNKNOWN : outcome)),
      catchError(() => of(UNKNOWN)),
    );
  }

  /**
   * Called once the bet is placed and its own coupon is known: notifies the player if there is a second coupon just
   * like it.
   */
  tellIfTwice(placement: BetPlacement): void {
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

  /** The server lists the coupons of whoever is logged in: another player's list says nothing about this bet. */
  private isPlayerHere({ player }: BetPlacement): boolean {
    return player === this.session.playerHash();
  }
}
