import { Service, computed, inject, signal } from '@angular/core';
import { Subject, defer, filter, retry, skip, switchMap, tap } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { backoff } from '../../../../core/requests/backoff';
import { VisibilityService } from '../../../../core/live/visibility.service';
import { WebsocketService } from '../../../../core/live/websocket.service';
import { AuthorizationService } from '../../../../session/authorization.service';
import { SettingsService } from '../../../../core/sportsbook/settings.service';
import { type RateType, rateFormat, taxTypePresentation } from '../../../../records/betslip.enums';
import type { SystemSettings } from '../../../../records/system-settings.model';
import { type Taxes, percentage } from '../../../../core/money/money';

/** The sportsbook says "fraction" where rate records say "fractional". */
const RATE_FORMATS = { decimal: rateFormat.decimal, fraction: rateFormat.fractional } as const;

/** The betslip's view of the server settings. All getters read signals: templates and computed values follow them. */
@Service()
export class BetslipSettingsService {
  private readonly settingsService = inject(SettingsService);
  private readonly current = signal<SystemSettings | undefined>(undefined);
  private readonly playerCurrency = signal<string | undefined>(undefined);
  /** Stake tax that the last validation has named; it holds until the settings are read again. */
  private readonly customTax = signal<number | undefined>(undefined);
  private readonly limitShown = signal(false);
  private readonly presentation = signal<taxTypePresentation>(taxTypePresentation.normal);

  readonly settings = this.current.asReadonly();
  /** Emits whenever the sportsbook has sent its settings. */
  readonly settingsRead = new Subject<void>();
  /** Whether the betslip shows the stake limits: the button "pokaż limity" switches them on and off. */
  readonly showLimit = this.limitShown.asReadonly();
  readonly taxPresentation = this.presentation.asReadonly();
  /** Undefined until the settings are there: nothing can be staked before. A missing rate or threshold counts as 0. */
  readonly taxes = computed<Taxes | undefined>(
    () =>
      this.settings() && {
        stake: this.getTax() ?? 0,
        payout: this.getTaxFromWin() ?? 0,
        payoutThreshold: this.getTaxFromWinThreshold() ?? 0,
      },
  );
  /**
   * In milliseconds: how long to debounce new calculations of stakes and the saving of bets, and to throttle
   * validations.
   */
  readonly delayTime = { calculations: 500, localStorage: 2_000, validation: 5_000 } as const;

  constructor() {
    const authorization = inject(AuthorizationService);
    const { opened$ } = inject(WebsocketService);
    const hasReturned = inject(VisibilityService).isAppActive().pipe(skip(1), filter(Boolean));
    authorization.isLoggedIn
      .pipe(
        tap((isLoggedIn) => {
          if (isLoggedIn) return;
          this.playerCurrency.set(undefined);
          this.limitShown.set(false);
        }),
        switchMap(() =>
          // The settings that the app loaded at its start will do at first. After a login or logout they are loaded
          // again, as they may have changed.
          defer(() => this.settingsService.getSettings(!!this.settings())).pipe(
            retry({ delay: (_, attempt) => backoff(attempt, opened$, hasReturned) }),
          ),
        ),
      )
      .subscribe((settings) => this.take(settings));
    authorization.currency.subscribe((currency) => {
      if (currency) this.playerCurrency.set(currency);
    });
  }

  /** Stake tax in force, as a fraction. */
  getTax(): number | null {
    return this.customTax() ?? this.settings()?.tax?.stake ?? null;
  }
  /** 12 for 0.12; null without a tax. */
  getTaxPercentage(): number | null {
    return percentage(this.getTax() ?? 0) || null;
  }
  setCustomTax(tax: unknown): void {
    this.customTax.set(typeof tax === 'number' ? tax : undefined);
  }
  getTaxFromWin(): number | null {
    return this.settings()?.tax?.payout?.value ?? null;
  }
  getTaxFromWinThreshold(): number | null {
    return this.settings()?.tax?.payout?.threshold ?? null;
  }
  /** The sportsbook's own name of the odds format. */
  getStringRateFormat(): 'decimal' | 'fraction' | null {
    return this.settings()?.oddsFormat ?? null;
  }
  getRateFormat(): RateType | undefined {
    return RATE_FORMATS[this.getStringRateFormat() ?? 'decimal'];
  }
  /** The player's currency, else the default one. */
  getCurrency(): string | null {
    return this.playerCurrency() ?? this.settings()?.betslip?.defaultCurrency ?? null;
  }
  /** Undefined for a currency that the settings don't list. */
  getMinimumStake(): number | undefined {
    return this.settings()?.betslip?.minimumStakes[this.getCurrency() ?? ''];
  }
  isEBetslipVisible(): boolean {
    return this.settings()?.betslip?.ebetslip ?? false;
  }
  toggleShowLimit(): boolean {
    this.limitShown.update((shown) => !shown);
    return this.showLimit();
  }

  private take(settings: SystemSettings): void {
    this.current.set(settings);
    this.customTax.set(undefined);
    const country = settings.tax?.country;
    if (country) this.presentation.set(environment.betslipTaxPresentation[country] ?? taxTypePresentation.normal);
    this.settingsRead.next();
  }
}
