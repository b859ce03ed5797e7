import { LocationStrategy } from '@angular/common';
import { DOCUMENT, Service, inject } from '@angular/core';
import { Router } from '@angular/router';
import { BehaviorSubject, firstValueFrom } from 'rxjs';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { BaseService } from '../sportsbook/base.service';
import { MobileGuardService } from '../device/mobile-guard.service';

interface AppVersionInfo {
  /** Major, minor and patch, joined by ".". */
  version?: unknown;
}

/**
 * Compares the phone app's version with the published one. After a new major version the installed app is blocked; any
 * other update is offered.
 */
@Service()
export class AppVersionService extends BaseService {
  readonly VERSION = config.version;
  readonly localVersion = new BehaviorSubject<string | null>(null);
  readonly currentVersion = new BehaviorSubject<string | null>(null);
  /** `blockApp` and `updateApp`, once true, stay true until the app starts again. */
  readonly blockApp = new BehaviorSubject(false);
  readonly updateApp = new BehaviorSubject(false);

  private readonly document = inject(DOCUMENT);
  private readonly router = inject(Router);
  private readonly locationStrategy = inject(LocationStrategy);

  constructor() {
    super();
    this.url = environment.mobileApp.versionUrl;
    // Only the Android app compares its version with the published one: iPhones can't install the published package,
    // and pages and terminals are always as new as their server.
    if (!inject(MobileGuardService).isMobileApp || MobileGuardService.isMobileAppIOS()) return;
    void this.checkCurrentVersion();
    this.visibilityChange();
  }

  async checkCurrentVersion(): Promise<void> {
    this.localVersion.next(this.VERSION);
    const info = await this.getDataFromJson().catch(() => null);
    const published = String(info?.version);
    // A typo in the published version must not lock players out of the app.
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
    // The in-app browser may already be downloading the new app: leaving its page would abort the download.
    if (!this.router.url.startsWith('/in-app-browser')) void this.router.navigateByUrl('/pl/wersja-aplikacji');
  }

  /** Once the app is blocked as too old, the back button only reloads it, which compares the versions again. */
  private disableBackButton(): void {
    this.locationStrategy.onPopState(() => this.document.location.reload());
  }
}

const majorOf = (version: string): number => Number(version.split('.')[0]);
