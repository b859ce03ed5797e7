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

/** Calculates stakes and wins before and after tax. All results are NaN until the settings have been loaded. */
@Service()
export class TaxService {
  private readonly settingsService = inject(BetslipSettingsService);

  /** Deducts the stake tax from a stake. */
  adjustTax(stake: number, mode: 'round' | 'floor' = 'round'): number {
    return stakeAfterTax(stake, this.taxes, mode === 'floor' ? floorStake : roundStake);
  }
  /** Despite its name, adds the stake tax. Returns the stake to pay so that `netStake` is left after tax. */
  subtractTax(netStake: number): number {
    return stakeBeforeTax(netStake, this.taxes);
  }
  /** Deducts the payout tax from a win. */
  adjustExtraTax(win: number): number {
    return winAfterTax(win, this.taxes);
  }
  /** The reverse of `adjustExtraTax`: returns the win before tax. */
  subtractExtraTax(win: number): number {
    return winBeforeTax(win, this.taxes);
  }

  private get taxes(): Taxes {
    return this.settingsService.taxes() ?? UNKNOWN;
  }
}
