/*
 * Loads markets by their ids with a single GET request for all of them.
 */
import { Service } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Market } from '../../records/market.model';
import { expectList } from '../../core/sportsbook/answers';
import { BaseApiService } from '../../core/sportsbook/base-api.service';

@Service()
export class MarketsService extends BaseApiService {
  constructor() {
    super();
    this.url += `${this.offerUrl}markets/`;
  }

  getMarketsByIds(ids: number[]): Observable<Market[]> {
    // Ids 3 and 8 travel as `3,8`. An empty array still leads to a request.
    const params = { markets_list_ids: ids.join(',') };
    return this.http.get(this.url, { headers: this.headers, params }).pipe(expectList<Market>());
  }
}
