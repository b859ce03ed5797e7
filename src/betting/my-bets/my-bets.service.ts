import { Service } from '@angular/core';
import { BehaviorSubject, type Observable, map, tap } from 'rxjs';
import { BaseApiService } from '../../core/sportsbook/base-api.service';
import type { MyBet } from '../../records/my-bet.model';

/** Client of the player's placed coupons. */
@Service()
export class MyBetsService extends BaseApiService {
  /** Coupons that can be cashed out early. */
  readonly earlyCashoutCount$ = new BehaviorSubject<number | null>(null);

  constructor() {
    super();
    this.url += this.betslipUrl;
  }

  earlyCashoutInfo(): Observable<number> {
    return this.http.get<{ count: number }>(`${this.url}cashout/early/info`, { withCredentials: true }).pipe(
      map(({ count }) => count),
      tap((count) => this.earlyCashoutCount$.next(count)),
    );
  }

  /** The coupon of that id; a record without an id when there is none. */
  getDataByUuid(uuid: string): Observable<Partial<MyBet>> {
    const address = `${this.url}details/${encodeURIComponent(uuid)}`;
    return this.http.get<Partial<MyBet>>(address, { withCredentials: true });
  }
}
