import { Service } from '@angular/core';
import { Subject } from 'rxjs';
import { notBuilt } from '../../../core/not-built';
import type { Type } from '../../../shared/enums/betslip.enums';
import type { Participants } from '../../../shared/models/match.model';

/** What differs between a loaded e-coupon and the betslip that could be made of it. */
export interface BetslipDifferences {
  rate?: {
    /** Market. */
    name: string;
    participants: Participants;
    before: number | string;
    after: number;
    isSuspended: boolean;
    increased: boolean;
    decreased: boolean;
  }[];
  selectionsLength?: { before: number; after: number; difference: number };
  activeType?: { before: Type; after: Type };
  noBets?: true;
}

/** Loads an e-coupon into the betslip. */
@Service()
export class AnonymousBetService {
  /** Only reports that name a difference. */
  readonly dataReadySubject = new Subject<BetslipDifferences>();

  /** Replaces the betslip by the e-coupon of that code; a failure changes and shows nothing. */
  handleAnonymousBet(code: string): void {
    notBuilt(code);
  }
}
