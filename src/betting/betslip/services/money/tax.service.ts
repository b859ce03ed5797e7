import { Service, inject } from '@angular/core';
import {
  type Taxes,
  floorStake,
  roundStake,
  stakeAfterTax,
  stakeBeforeTax,
  winAfterTax,
  winBeforeTax,
} from '../../../../core/money/money';
import { BetslipSettingsService } from './betslip-settings.service';

const UNKNOWN: Taxes = { stake: NaN, payout: NaN, payoutThreshold: NaN };

/** Applies the taxes in force to stakes and wins. Until the settings are there, all results are NaN. */
@Service()
export class TaxService {
  private readonly settingsService = inject(BetslipSettingsService);

  /** What is left of a stake after the stake tax. */
  adjustTax(stake: number, mode: 'round' | 'floor' = 'round'): number {
    return stakeAfterTax(stake, this.taxes, mode === 'floor' ? floorStake : roundStake);
  }
  /** The stake that leaves `playing` after the stake tax. */
  subtractTax(playing: number): number {
    return stakeBeforeTax(playing, this.taxes);
  }
  /** What is left of a win after the payout tax. */
  adjustExtraTax(win: number): number {
    return winAfterTax(win, this.taxes);
  }
  /** The win that leaves the given amount after the payout tax. */
  subtractExtraTax(win: number): number {
    return winBeforeTax(win, this.taxes);
  }

  private get taxes(): Taxes {
    return this.settingsService.taxes() ?? UNKNOWN;
  }
}
