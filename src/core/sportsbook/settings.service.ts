import { Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { terminalHost } from '../../native/terminal-host';
import type { SystemSettings } from '../../records/system-settings.model';
import { BaseApiService } from './base-api.service';

/** Loads the sportsbook's settings. They are loaded only once, unless `force` is true. */
@Service()
export class SettingsService extends BaseApiService {
  private held?: SystemSettings;

  constructor() {
    super();
    this.url += `${this.systemUrl}settings/`;
  }

  get terminalSerialNumber(): string {
    return terminalHost.TerminalSerialNumber?.() ?? '';
  }

  async getSettings(force = false): Promise<SystemSettings> {
    if (this.held && !force) return this.held;
    const headers = this.headers.set('X-Terminal-Name', this.terminalSerialNumber);
    const answer = this.http.get<SystemSettings>(this.url, { headers, withCredentials: true });
    return (this.held = await firstValueFrom(answer).catch((error: unknown) => this.handleError(error)));
  }
}
