import { registerLocaleData } from '@angular/common';
import { provideHttpClient, withInterceptors } from '@angular/common/http';
import pl from '@angular/common/locales/pl';
import {
  type EnvironmentProviders,
  ErrorHandler,
  LOCALE_ID,
  type Provider,
  provideBrowserGlobalErrorListeners,
} from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { PreloadAllModules, type Routes, provideRouter, withPreloading } from '@angular/router';
import { DIALOG_OUTLET } from '../../core/dialogs/dialog-address';
import { requestPipeline } from '../../core/requests/request-pipeline';
import { config } from '../../environments/config';
import { applyContentPolicy, contentPolicy } from '../../environments/content-policy';
import { environment } from '../../environments/environment';
import { installation } from '../../environments/installation';
import { hideBrokenIcons } from '../broken-icons';
import { ReportingErrorHandler, startErrorReports } from '../error-reports/error-reports';
import { DisplayRootComponent } from './display-root.component';

const dialogs: Routes = [
  {
    path: 'confirmation',
    outlet: DIALOG_OUTLET,
    loadComponent: () =>
      import('../../ui/dialogs/confirmation-modal.component').then((m) => m.ConfirmationModalComponent),
  },
  {
    path: 'error',
    outlet: DIALOG_OUTLET,
    loadComponent: () => import('../../ui/dialogs/error-modal.component').then((m) => m.ErrorModalComponent),
  },
];

/**
 * Starts the page of a screen that everybody in a shop sees. It loads only the offer, so it can neither show a player's
 * data nor process a bet or payment.
 */
export function startDisplay(routes: Routes, providers: (Provider | EnvironmentProviders)[] = []): void {
  applyContentPolicy(contentPolicy(environment.gatewaysUrl, installation));
  registerLocaleData(pl);
  startErrorReports();
  hideBrokenIcons();
  void bootstrapApplication(DisplayRootComponent, {
    providers: [
      provideBrowserGlobalErrorListeners(),
      { provide: ErrorHandler, useExisting: ReportingErrorHandler },
      provideHttpClient(withInterceptors(requestPipeline)),
      // All code is loaded at the start. A screen runs for weeks, and a new release removes the old files from the
      // server.
      provideRouter([...dialogs, ...routes], withPreloading(PreloadAllModules)),
      { provide: LOCALE_ID, useValue: config.locale },
      ...providers,
    ],
  });
}
