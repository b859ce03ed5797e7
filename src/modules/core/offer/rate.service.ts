import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import type { RateType } from '../../shared/models/rate-button-data.model';

/** The current odds format: the player's stored choice, else the server's. */
@Service()
export class RateService {
  readonly type = new BehaviorSubject<RateType>('decimal');
  /** While true, the bet-placed dialog ignores a change of format. */
  blockModal = false;

  setBlockModal(value: boolean): void {
    this.blockModal = value;
  }
}
