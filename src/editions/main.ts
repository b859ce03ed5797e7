import { registerLocaleData } from '@angular/common';
import pl from '@angular/common/locales/pl';
import { runInInjectionContext } from '@angular/core';
import { createApplication } from '@angular/platform-browser';
import { applyContentPolicy, contentPolicy } from '../environments/content-policy';
import { environment } from '../environments/environment';
import { installation } from '../environments/installation';
import { prepareShell } from '../native/shell';
import { LocalStorageService } from '../core/device/local-storage.service';
import { FirstOdds } from '../core/page/first-odds.service';
import { hideBrokenIcons } from './broken-icons';
import { edition } from './edition';
import { startErrorReports } from './error-reports/error-reports';
import { mainProviders } from './main.providers';
import { AppRootComponent } from './root/app-root.component';
import { MobileMenuComponent } from '../frame/menus/mobile-menu.component';
import { ModalContainerComponent } from './root/modal-container.component';

applyContentPolicy(contentPolicy(environment.gatewaysUrl, installation));
registerLocaleData(pl);
startErrorReports();
hideBrokenIcons();

// Logs only after this script has finished. An earlier log call would be slow: to find the line number, the browser has
// to parse the whole script again.
queueMicrotask(() => console.info('Waiting for "deviceready"'));
document.addEventListener('deviceready', () => void start(), { once: true });
prepareShell();

async function start(): Promise<void> {
  const app = await createApplication({ providers: mainProviders });
  // The data stored on the device must be loaded first, because services read them as soon as they are created.
  const stores = app.injector.get(LocalStorageService);
  await Promise.all([stores.loadSecureStores(), stores.loadDiskCopies()]);
  runInInjectionContext(app.injector, () => edition.prepare?.());
  const firstOdds = app.injector.get(FirstOdds);
  app.bootstrap(AppRootComponent);
  await firstOdds.turnOf('header');
  document.querySelector('mobile-menu')?.classList.remove('is-coming');
  app.bootstrap(MobileMenuComponent);
  app.bootstrap(ModalContainerComponent);
}
