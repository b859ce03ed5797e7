import { Service } from '@angular/core';
import type { Observable } from 'rxjs';
import type { PrimaryMarketType } from '../../shared/models/market.model';
import { notBuilt } from '../not-built';

@Service()
export class PrimaryMarketTypesService {
  /** Column titles of a market by its `primaryColumn`; says nothing for an unknown id. */
  getPrimaryMarketType(id: number): Observable<PrimaryMarketType> {
    return notBuilt(id);
  }
}
