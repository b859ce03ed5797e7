import { Service, inject } from '@angular/core';
import { BehaviorSubject, firstValueFrom } from 'rxjs';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { MobileGuardService } from '../../core/device/mobile-guard.service';

/** What a virtual game's route says of itself. */
export interface VirtualSportData {
  /** Key of the game in the server settings. */
  sportIdAttribute?: string;
  fullscreen?: boolean;
}

/** Where the start page of a game sends a phone on to. */
const REDIRECT = /window\.location='(.*)';return false;/;

/** Source of the frame that shows a virtual game. */
@Service()
export class LeapService {
  readonly iframe = new BehaviorSubject<string | null>(null);
  readonly height = new BehaviorSubject<number | null>(null);
  readonly width = new BehaviorSubject<number | null>(null);
  readonly fullscreen = new BehaviorSubject<boolean | null>(null);
  readonly showPreloaded = new BehaviorSubject<string | null>(null);

  private readonly settingsService = inject(SettingsService);
  private readonly http = inject(HttpUserManagerService);
  private readonly isMobile = inject(MobileGuardService).isMobile;

  constructor() {
    if (this.isMobile) addEventListener('resize', () => this.fillWindow());
  }

  async updateLeap({ sportIdAttribute = '', fullscreen = false }: VirtualSportData): Promise<void> {
    if (this.isMobile) this.fullscreen.next(fullscreen);
    this.iframe.next(await this.fetchIframeUrl(sportIdAttribute));
    if (this.isMobile) this.fillWindow();
  }

  /** Address of the game that the settings name under the key. */
  async fetchIframeUrl(sportIdAttribute: string): Promise<string> {
    const id = (await this.settingsService.getSettings()).integrations.leap?.[sportIdAttribute];
    if (!id) throw new Error(`missing id: ${sportIdAttribute} in leapSettings`);
    const lang = config.locale === 'sr' ? 'rs' : config.locale;
    const start = `${environment.gatewaysUrl.walletApi}games/start/${id}/?lang=${lang}`;
    if (!this.isMobile) return start;
    const page = await firstValueFrom(
      this.http.get<string>(`${start}&is_mobile=`, { loadingBar: true, responseType: 'text' }),
    );
    const target = REDIRECT.exec(page)?.[1];
    if (!target) throw new Error('the game has no start page');
    const address = new URL(target, start);
    address.searchParams.set('mobileapp', '1');
    return address.href;
  }

  protected fillWindow(): void {
    this.height.next(innerHeight);
    this.width.next(innerWidth);
  }
}
