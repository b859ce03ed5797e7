/*
 * Publishes the odds format through `type`, which starts as "decimal" so that readers have a value
 * at once. A stored choice replaces it during construction, and the server is then not asked.
 * Otherwise the settings are requested when `FirstOdds` gives the turn to "services".
 */
import { Service, inject } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import type { RateType } from '../../records/betslip.enums';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { FirstOdds } from '../../core/page/first-odds.service';
import { SettingsService } from '../../core/sportsbook/settings.service';

/** The current odds format: the player's stored choice or, without one, the server's default. */
@Service()
export class RateService {
  private readonly settingsService = inject(SettingsService);
  readonly type = new BehaviorSubject<RateType>('decimal');

  constructor() {
    const store = inject(LocalStorageService);
    store.initialize(LocalStorageNamespace.BETSLIP_SETTINGS);
    const chosen = store.getValue<RateType>(LocalStorageNamespace.BETSLIP_SETTINGS, 'rateFormatState');
    if (chosen) this.type.next(chosen);
    else
      void inject(FirstOdds)
        .turnOf('services')
        .then(() => this.takeServerFormat());
  }

  private async takeServerFormat(): Promise<void> {
    // A failed request counts as no settings, so the format stays "decimal". Only the server's
    // "fraction" changes it, to "fractional".
    const settings = await this.settingsService.getSettings().catch(() => undefined);
    if (settings?.oddsFormat === 'fraction') this.type.next('fractional');
  }
}
