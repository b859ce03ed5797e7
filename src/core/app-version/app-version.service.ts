import { LocationStrategy } from '@angular/common';
import { DOCUMENT, Service, inject } from '@angular/core';
import { Router } from '@angular/router';
import { BehaviorSubject, firstValueFrom } from 'rxjs';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { BaseService } from '../sportsbook/base.service';
import { MobileGuardService } from '../device/mobile-guard.service';

interface AppVersionInfo {
  /** Version number such as "2.14.0". */
  version?: unknown;
}

/**
 * Compares the phone app's version with the published one. A higher major version blocks the app until it is updated.
 * Any other new version is only offered.
 */
@Service()
export class AppVersionService extends BaseService {
  readonly VERSION = config.version;
  readonly localVersion = new BehaviorSubject<string | null>(null);
  readonly currentVersion = new BehaviorSubject<string | null>(null);
  /** `blockApp` and `updateApp` never change back to false while the app is running. */
  readonly blockApp = new BehaviorSubject(false);
  readonly updateApp = new BehaviorSubject(false);

  private readonly document = inject(DOCUMENT);
  private readonly router = inject(Router);
  private readonly locationStrategy = inject(LocationStrategy);

  constructor() {
    super();
    this.url = environment.mobileApp.versionUrl;
    // Only the Android app needs this check: iPhones can't install the published package, and the other editions always
    // load the latest version from their server.
    if (!inject(MobileGuardService).isMobileApp || MobileGuardService.isMobileAppIOS()) return;
    void this.checkCurrentVersion();
    this.visibilityChange();
  }

  async checkCurrentVersion(): Promise<void> {
    this.localVersion.next(this.VERSION);
    const info = await this.getDataFromJson().catch(() => null);
    const published = String(info?.version);
    // A typo in the published version must not block the app for all players.
    if (!/^\d+(\.\d+)*$/.test(published)) return;
    this.currentVersion.next(published);
    this.compareVersions(this.VERSION, published);
  }

  getDataFromJson(): Promise<AppVersionInfo> {
    return firstValueFrom(this.http.get<AppVersionInfo>(this.url)).catch((error: unknown) => this.handleError(error));
  }

  private visibilityChange(): void {
    this.document.addEventListener('visibilitychange', () => {
      if (!this.document.hidden) void this.checkCurrentVersion();
    });
  }

  private compareVersions(installed: string, published: string): void {
    if (installed === published) return;
    if (majorOf(installed) >= majorOf(published)) {
      this.updateApp.next(true);
      return;
    }
    if (!this.blockApp.value) this.disableBackButton();
    this.blockApp.next(true);
    // The page "/in-app-browser" may be downloading the new version. Leaving this page would abort the download.
    if (!this.router.url.startsWith('/in-app-browser')) void this.router.navigateByUrl('/pl/wersja-aplikacji');
  }

  /**
   * A player whose app is too old must not leave the update page. So the back button reloads the app, and the app
   * checks its version again.
   */
  private disableBackButton(): void {
    this.locationStrategy.onPopState(() => this.document.location.reload());
  }
}

const majorOf = (version: string): number => Number(version.split('.')[0]);
