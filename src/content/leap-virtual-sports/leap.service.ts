import { Service, inject, signal } from '@angular/core';
import { BehaviorSubject, distinctUntilChanged, firstValueFrom, map, skip } from 'rxjs';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import type { VirtualSports } from '../../environments/virtual-sports.enum';
import { MobileGuardService } from '../../core/device/mobile-guard.service';
import { SnackContentEnum, SnackbarService } from '../../core/messages/snackbar.service';
import { isWebPage } from '../../core/page/web-address';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { CONNECTION_PROBLEM, type Loaded } from '../../core/requests/loaded';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { AuthorizationService } from '../../session/authorization.service';
import { PlayerSession } from '../../session/player-session';
import { DisplayLink } from '../../session/ports';

export interface VirtualSportData {
  /** Name of the server setting that contains the game's id. */
  sportIdAttribute?: string;
  sport?: VirtualSports;
  fullscreen?: boolean;
  /** Whether the game uses the terminal's top display. */
  externalTopDisplay?: boolean;
  /** Set only for the lottery, which this app can't show. All other games have a `sportIdAttribute` instead. */
  id?: string;
}

/** Finds the redirect in the start page that phones receive for a game. */
const REDIRECT = /window\.location='(.*)';return false;/;

/** Height of the iframe in pixels, for each game. */
const heightMap: Partial<Record<string, number>> = {
  racingId: 2000,
  tennisId: 1400,
  footballId: 1400,
  instantRacingId: 850,
  dogRaceId: 900,
  instantFootballId: 850,
};

/** Provides the address and size of the iframe that shows a virtual game. */
@Service()
export class LeapService {
  readonly iframe = new BehaviorSubject<string | null>(null);
  readonly height = new BehaviorSubject<number | null>(null);
  readonly width = new BehaviorSubject<number | null>(null);
  readonly fullscreen = new BehaviorSubject<boolean | null>(null);
  readonly showPreloaded = new BehaviorSubject<string | null>(null);
  /** Whether the open game uses the terminal's top display. */
  isExternalTopDisplay = false;
  /** Loading state of the game's address. Undefined if no game is open. */
  readonly progress = signal<Loaded<string> | undefined>(undefined);

  protected readonly isMobile = inject(MobileGuardService).isMobile;
  private readonly settingsService = inject(SettingsService);
  private readonly http = inject(HttpUserManagerService);
  private readonly snackbar = inject(SnackbarService);
  private readonly displays = inject(DisplayLink);
  /** The game that was requested last. If the address of an earlier game arrives later, it is ignored. */
  private requestedGame?: { sportIdAttribute: string };

  constructor() {
    if (this.isMobile) this.initMobile();
    const session = inject(PlayerSession);
    inject(AuthorizationService)
      .isLoggedIn.pipe(
        map((isLoggedIn) => (isLoggedIn ? (session.playerHash() ?? '') : null)),
        distinctUntilChanged(),
        skip(1),
      )
      // Reloads the open game when somebody logs in or out, because its address belongs to the previous user.
      .subscribe(() => this.requestedGame && void this.openGame(this.requestedGame.sportIdAttribute));
  }

  async updateLeap({ sportIdAttribute = '', fullscreen = false, externalTopDisplay }: VirtualSportData): Promise<void> {
    if (this.isMobile) this.fullscreen.next(fullscreen);
    if (this.isExternalTopDisplay && !externalTopDisplay) this.revertTopDisplay();
    this.isExternalTopDisplay = !!externalTopDisplay;
    await this.openGame(sportIdAttribute);
  }

  closeGame(): void {
    this.requestedGame = undefined;
    this.progress.set(undefined);
    this.iframe.next(null);
    if (this.isExternalTopDisplay) this.revertTopDisplay();
    this.isExternalTopDisplay = false;
  }

  revertTopDisplay(): void {
    this.displays.initMainDisplay();
  }

  /**
   * Returns the address of a virtual game. `sportIdAttribute` is the name of the server setting that contains the
   * game's id.
   */
  async fetchIframeUrl(sportIdAttribute: string): Promise<string> {
    const id = (await this.settingsService.getSettings()).integrations.leap?.[sportIdAttribute];
    if (!id) throw new Error(`missing id: ${sportIdAttribute} in leapSettings`);
    const lang = this.manipulateLanguage(config.locale);
    const start = `${environment.gatewaysUrl.walletApi}games/start/${id}/?lang=${lang}`;
    if (!this.isMobile) return start;
    const page = await firstValueFrom(
      this.http.get<string>(`${start}&is_mobile=`, { loadingBar: true, responseType: 'text' }),
    );
    const target = REDIRECT.exec(page)?.[1];
    if (!isWebPage(target)) throw new Error('the game has no start page');
    const address = new URL(target);
    // Appends the parameter as text. Encoding the existing parameters again could break their signature.
    address.search += `${address.search ? '&' : '?'}mobileapp=1`;
    return address.href;
  }

  /** The provider of the games expects "rs" for Serbian. */
  manipulateLanguage(locale: string): string {
    return locale === 'sr' ? 'rs' : locale;
  }

  protected async openGame(sportIdAttribute: string): Promise<void> {
    const requestedGame = (this.requestedGame = { sportIdAttribute });
    this.iframe.next(null);
    this.progress.set({ state: 'loading' });
    try {
      const address = await this.fetchIframeUrl(sportIdAttribute);
      if (requestedGame !== this.requestedGame) return;
      this.progress.set({ state: 'ready', value: address });
      this.iframe.next(address);
      if (this.isMobile) this.fillWindow();
      else this.height.next(heightMap[sportIdAttribute] ?? null);
    } catch (error) {
      if (requestedGame !== this.requestedGame) return;
      if (error instanceof Error) console.error(error);
      this.progress.set({ state: 'failed', reason: CONNECTION_PROBLEM });
      this.snackbar.show({ content: SnackContentEnum.CONNECTION_PROBLEM });
    }
  }

  private initMobile(): void {
    addEventListener('resize', () => this.fillWindow());
  }

  private fillWindow(): void {
    this.height.next(innerHeight);
    this.width.next(innerWidth);
  }
}
