import { Service, signal } from '@angular/core';
import { notBuilt } from '../../../core/not-built';

export type EBetslipResult =
  { state: 'stored'; id: string } | { state: 'rejected'; error: { title?: string; detail?: string } };

/** Stores the betslip at the sportsbook under a short code. */
@Service()
export class EBetslipService {
  readonly showProcessingModal = signal(false);
  /** The last answer, until its dialog dismisses it by setting undefined. */
  readonly result = signal<EBetslipResult | undefined>(undefined);

  postBetslipCacheWithModal(): void {
    notBuilt();
  }
}
