import { Component, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { config } from '../../environments/config';
import { environment } from '../../environments/environment';
import { AppVersionService } from '../../core/app-version/app-version.service';

/** The page "Wersja aplikacji". It shows the installed version, the latest version and a link to the update. */
@Component({
  selector: 'app-version',
  templateUrl: './app-version.component.html',
  styleUrl: './app-version.component.css',
})
export class AppVersionComponent {
  private readonly appVersionService = inject(AppVersionService);
  protected readonly localVersion = toSignal(this.appVersionService.localVersion);
  protected readonly currentVersion = toSignal(this.appVersionService.currentVersion);
  /** No update is offered while the latest version isn't known. */
  protected readonly isOutdated = computed(
    () => !!this.currentVersion() && this.currentVersion() !== this.localVersion(),
  );
  protected readonly domain = new URL(environment.gatewaysUrl.cms, 'https://localhost').hostname;
  protected readonly packageUrl = `${environment.gatewaysUrl.cms}mobile/${config.brand}-${config.locale}.apk`;
}
