import { Service, inject } from '@angular/core';
import { type Observable, catchError, map, of } from 'rxjs';
import type { Outcome } from '../../../../core/requests/command';
import { environment } from '../../../../environments/environment';
import type { PlacingRefusal } from '../../../../records/betslip-answers.model';
import type { MyBet } from '../../../../records/my-bet.model';
import { PlayerSession } from '../../../../session/player-session';
import { KeptNotices } from '../../../wishes/kept-notices.service';
import { CouponSearch } from './coupon-search.service';
import type { Placing } from './wishes.service';

type Told = Outcome<MyBet, PlacingRefusal>;

const UNKNOWN: Told = { state: 'unknown' };
const sentTwice = (id: number): string =>
  `Zapisano też drugi taki sam kupon, numer ${id}. Przez zerwane połączenie zakład mógł dotrzeć do nas dwa razy.`;

/**
 * Finds bets that were placed twice: a browser whose connection has closed sends a request again by itself. Where the
 * sportsbook books no keys, the page hears only what has become of the second request.
 */
@Service()
export class SecondRequests {
  private readonly coupons = inject(CouponSearch);
  private readonly notices = inject(KeptNotices);
  private readonly session = inject(PlayerSession);

  /** A sportsbook's "no" stands only when no such coupon is on record: the first request may have used the money. */
  check(wish: Placing, told: Told): Observable<Told> {
    if (environment.idempotencyKeys || told.state !== 'refused' || told.status === 401) return of(told);
    if (!this.isPlayerHere(wish)) return of(UNKNOWN);
    return this.coupons.find(wish.trace).pipe(
      map((found) => (found ? UNKNOWN : told)),
      catchError(() => of(UNKNOWN)),
    );
  }

  /**
   * Called after the sportsbook's "yes", when the bet's own coupon is known: tells the player of a second coupon like
   * it.
   */
  tellIfTwice(wish: Placing): void {
    if (environment.idempotencyKeys || !this.isPlayerHere(wish)) return;
    this.coupons.find(wish.trace).subscribe({
      next: (twin) => {
        if (!twin) return;
        this.coupons.markKnown(twin);
        this.notices.add(wish, sentTwice(twin.id));
      },
      error: () => undefined,
    });
  }

  /** The list of coupons is read for whoever is here: another player's list says nothing of this bet. */
  private isPlayerHere({ player }: Placing): boolean {
    return player === this.session.mark();
  }
}
