import { Service } from '@angular/core';
import type { Observable } from 'rxjs';
import type { ClientRecord, OddsChangePolicy } from '../../shared/models/system-settings.model';
import { notBuilt } from '../not-built';
import { BaseService } from './base.service';

/** The logged-in player's record at the sportsbook; forgotten when the user changes or a new policy is saved. */
@Service()
export class ClientService extends BaseService {
  getClient(force = false): Promise<ClientRecord> {
    return notBuilt(force);
  }
  /** Sent when subscribed. */
  setOddsChange(value: OddsChangePolicy): Observable<unknown> {
    return notBuilt(value);
  }
}
