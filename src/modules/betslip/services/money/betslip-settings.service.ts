import { Service, computed, signal } from '@angular/core';
import { notBuilt } from '../../../core/not-built';
import { rateFormat, taxTypePresentation } from '../../../shared/enums/betslip.enums';
import type { SystemSettings } from '../../../shared/models/system-settings.model';
import type { Taxes } from '../../../shared/money';

/** The betslip's view of the server settings. All getters read signals: templates and computed values follow them. */
@Service()
export class BetslipSettingsService {
  readonly settings = signal<SystemSettings | undefined>(undefined);
  readonly showLimit = signal(false);
  readonly taxPresentation = signal<taxTypePresentation>(taxTypePresentation.normal);
  /** Undefined until the settings are there: nothing can be staked before. */
  readonly taxes = computed<Taxes | undefined>(() => notBuilt());
  /** Milliseconds of quiet before stakes are worked out anew and before bets are saved; throttle of revalidation. */
  readonly delayTime = { calculations: 500, localStorage: 2_000, validation: 5_000 } as const;

  /** Stake tax in force, as a fraction. */
  getTax(): number | null | undefined {
    return notBuilt();
  }
  /** 12 for 0.12, without binary leftovers; null without a tax. */
  getTaxPercentage(): number | null {
    return notBuilt();
  }
  getTaxFromWin(): number | null {
    return notBuilt();
  }
  getTaxFromWinThreshold(): number | null {
    return notBuilt();
  }
  /** The sportsbook's own name of the odds format. */
  getStringRateFormat(): 'decimal' | 'fraction' | null {
    return notBuilt();
  }
  getRateFormat(): rateFormat | undefined {
    return notBuilt();
  }
  /** The player's currency, else the default one. */
  getCurrency(): string | null {
    return notBuilt();
  }
  getMinimumStake(): number | null | undefined {
    return notBuilt();
  }
  isEBetslipVisible(): boolean {
    return notBuilt();
  }
  toggleShowLimit(): boolean {
    return notBuilt();
  }
}
