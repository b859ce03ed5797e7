import { Service } from '@angular/core';
import type { SystemSettings } from '../../shared/models/system-settings.model';
import { notBuilt } from '../not-built';
import { BaseApiService } from './base-api.service';

/** Server settings: read once per run, the same record for every caller. Also the base of the betslip's settings. */
@Service()
export class SettingsService extends BaseApiService {
  get terminalSerialNumber(): string {
    return notBuilt();
  }
  getSettings(force = false): Promise<SystemSettings> {
    return notBuilt(force);
  }
}
