import { registerLocaleData } from '@angular/common';
import { provideHttpClient, withInterceptors } from '@angular/common/http';
import pl from '@angular/common/locales/pl';
import { ErrorHandler, LOCALE_ID, provideBrowserGlobalErrorListeners } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { PreloadAllModules, provideRouter, withPreloading } from '@angular/router';
import { requestPipeline } from '../core/requests/request-pipeline';
import { config } from '../environments/config';
import { applyContentPolicy, contentPolicy } from '../environments/content-policy';
import { environment } from '../environments/environment';
import { installation } from '../environments/installation';
import { hideBrokenIcons } from './broken-icons';
import { ReportingErrorHandler, startErrorReports } from './error-reports/error-reports';
import { TvRootComponent } from './tv/tv-root.component';
import { tvRootRoutes } from './tv/tv-root.routes';

/*
 * Entry point of the shop's screens. They share the offer with the other editions and nothing else: no player, no
 * betslip, no shell.
 */
applyContentPolicy(contentPolicy(environment.gatewaysUrl, installation));
registerLocaleData(pl);
startErrorReports();
hideBrokenIcons();

void bootstrapApplication(TvRootComponent, {
  providers: [
    provideBrowserGlobalErrorListeners(),
    { provide: ErrorHandler, useExisting: ReportingErrorHandler },
    provideHttpClient(withInterceptors(requestPipeline)),
    // A screen runs for weeks: by the time it changes views, the files of its version may be gone from the server.
    provideRouter(tvRootRoutes, withPreloading(PreloadAllModules)),
    { provide: LOCALE_ID, useValue: config.locale },
  ],
});
