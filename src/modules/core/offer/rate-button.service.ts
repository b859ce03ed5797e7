import { type DestroyRef, Service, type Signal } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Market, Selection } from '../../shared/models/market.model';
import type { Match } from '../../shared/models/match.model';
import type { RateButtonData } from '../../shared/models/rate-button-data.model';
import { notBuilt } from '../not-built';

/** One state per selection id, shared by every button of it; it ends 5 s after its last reader. */
@Service()
export class RateButtonService {
  /** For views: the button's state as a signal, held until the view is destroyed. */
  follow(match: Match, market: Market, selection: Selection, until: DestroyRef): Signal<RateButtonData> {
    return notBuilt(match, market, selection, until);
  }
  /** For services: the same state as a stream that gives the latest value at once. */
  getRateButtonSubject(match: Match, market: Market, selection: Selection): Observable<RateButtonData> {
    return notBuilt(match, market, selection);
  }
}
