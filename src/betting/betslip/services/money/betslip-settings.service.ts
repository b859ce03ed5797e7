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

/** Converts the sportsbook's names of the odds formats to the app's names. */
const RATE_FORMATS = { decimal: rateFormat.decimal, fraction: rateFormat.fractional } as const;

/**
 * The server settings that the betslip needs. All getters read signals, so they can be used in templates and
 * `computed`.
 */
@Service()
export class BetslipSettingsService {
  private readonly settingsService = inject(SettingsService);
  private readonly current = signal<SystemSettings | undefined>(undefined);
  private readonly playerCurrency = signal<string | undefined>(undefined);
  /** Stake tax from the last validation. It applies until the settings are loaded again. */
  private readonly customTax = signal<number | undefined>(undefined);
  private readonly limitShown = signal(false);
  private readonly presentation = signal<taxTypePresentation>(taxTypePresentation.normal);

  readonly settings = this.current.asReadonly();
  readonly settingsRead = new Subject<void>();
  /** Whether the betslip shows the stake limits. The button "pokaż limity" changes this. */
  readonly showLimit = this.limitShown.asReadonly();
  readonly taxPresentation = this.presentation.asReadonly();
  /** Undefined until the settings have been loaded. Taxes that are missing from the settings are 0. */
  readonly taxes = computed<Taxes | undefined>(
    () =>
      this.settings() && {
        stake: this.getTax() ?? 0,
        payout: this.getTaxFromWin() ?? 0,
        payoutThreshold: this.getTaxFromWinThreshold() ?? 0,
      },
  );
  /** Delays in milliseconds for calculating stakes, saving bets and validating bets. */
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
          // At the start of the app, settings from the cache are good enough. After a login or logout, the settings are
          // loaded again.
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

  /** Current stake tax as a fraction: 0.12 means 12%. */
  getTax(): number | null {
    return this.customTax() ?? this.settings()?.tax?.stake ?? null;
  }
  /** Current stake tax in percent, or null if there is none. */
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
  /** Name of the odds format in the sportsbook's API. */
  getStringRateFormat(): 'decimal' | 'fraction' | null {
    return this.settings()?.oddsFormat ?? null;
  }
  getRateFormat(): RateType | undefined {
    return RATE_FORMATS[this.getStringRateFormat() ?? 'decimal'];
  }
  /** The player's currency, or the default currency if nobody is logged in. */
  getCurrency(): string | null {
    return this.playerCurrency() ?? this.settings()?.betslip?.defaultCurrency ?? null;
  }
  /** Undefined if the settings contain no minimum stake for the current currency. */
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
