import { DOCUMENT, PlatformLocation } from '@angular/common';
import { inject } from '@angular/core';
import { DisplayKind } from '../records/app.enums';
import { AuthorizationService } from '../session/authorization.service';
import { DisplayLink } from '../session/ports';
import { TerminalAuthorizationService } from '../session/terminal-authorization.service';
import type { Edition } from './edition-record';
import { WebPlatformLocation } from './web/web-platform-location';

/** The self-service terminal of a betting shop. */
export const edition: Edition = {
  providers: [
    { provide: PlatformLocation, useExisting: WebPlatformLocation },
    { provide: AuthorizationService, useExisting: TerminalAuthorizationService },
  ],
  homeRoutes: () => import('../frame/home/home-terminal.routes').then((m) => m.homeTerminalRoutes),
  unknownAddresses: [{ path: '**', redirectTo: '404' }],
  start(): void {
    inject(DisplayLink).currentDisplay.next(DisplayKind.MAIN);
    // Read standing up: everything is drawn larger.
    inject(DOCUMENT).documentElement.dataset['device'] = 'terminal';
  },
};
