import { Service } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Market } from '../../shared/models/market.model';
import { notBuilt } from '../not-built';
import { BaseApiService } from '../sportsbook/base-api.service';

@Service()
export class MarketsService extends BaseApiService {
  getMarketsByIds(ids: number[]): Observable<Market[]> {
    return notBuilt(ids);
  }
}
