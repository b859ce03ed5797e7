import { PlatformLocation } from '@angular/common';
import { ApplicationRef, DOCUMENT, EnvironmentInjector, type Type, createComponent, inject } from '@angular/core';
import { ToggleService } from '../betting/betslip/toggle.service';
import { hasImitatedDevices } from '../environments/imitated-devices';
import { HeaderAccount } from '../frame/menus/header-account';
import { AuthorizationService } from '../session/authorization.service';
import { DisplayLink } from '../session/ports';
import { TerminalAuthorizationService } from '../session/terminal-authorization.service';
import { CashAcceptorHost } from '../shop/cash-acceptor/cash-acceptor-host.service';
import { CashPayoutComponent } from '../shop/cash-acceptor/cash-payout.component';
import { FakeTerminalApiService } from '../shop/terminal-host/fake-terminal-api.service';
import { TopDisplayService } from '../shop/top-display/top-display.service';
import { SystemKeyboardBlocker } from '../ui/virtual-keyboard/system-keyboard-blocker.service';
import { VirtualKeyboardComponent } from '../ui/virtual-keyboard/virtual-keyboard.component';
import type { Edition } from './edition-record';
import { DialogTextComponent } from './terminal/dialog-text.component';
import { loadAhead } from './terminal/load-ahead';
import { TerminalAccountComponent } from './terminal/terminal-account.component';
import { TerminalLinksService } from './terminal/terminal-links.service';
import { DockedToggleService } from './web/docked-toggle.service';
import { WebPlatformLocation } from './web/web-platform-location';

/** The edition for self-service terminals and cashier stations. */
export const edition: Edition = {
  providers: [
    { provide: PlatformLocation, useExisting: WebPlatformLocation },
    { provide: AuthorizationService, useExisting: TerminalAuthorizationService },
    { provide: DisplayLink, useExisting: TopDisplayService },
    { provide: ToggleService, useExisting: DockedToggleService },
    { provide: HeaderAccount, useValue: TerminalAccountComponent },
  ],
  homeRoutes: () => import('../frame/home/home-terminal.routes').then((m) => m.homeTerminalRoutes),
  unknownAddresses: [{ path: '**', redirectTo: '404' }],
  prepare(): void {
    // People stand in front of a terminal, so everything is rendered larger.
    inject(DOCUMENT).documentElement.dataset['device'] = 'terminal';
    const imitation = inject(FakeTerminalApiService);
    if (hasImitatedDevices || new URLSearchParams(location.search).has('fakeApi'))
      imitation.initTerminalFakeApiIfNeeded();
    inject(CashAcceptorHost);
    // Makes this page the terminal's main display and opens the top display. Only the main display prints receipts and
    // accepts banknotes.
    inject(TopDisplayService).initMainDisplay();
  },
  start(): void {
    inject(TerminalLinksService);
    inject(SystemKeyboardBlocker);
    loadAhead();
    // These three components must cover everything else, so they are appended to the `<body>`.
    for (const layer of [DialogTextComponent, CashPayoutComponent, VirtualKeyboardComponent]) addLayer(layer);
  },
};

function addLayer(component: Type<unknown>): void {
  const layer = createComponent(component, { environmentInjector: inject(EnvironmentInjector) });
  inject(ApplicationRef).attachView(layer.hostView);
  inject(DOCUMENT).body.append(layer.location.nativeElement as HTMLElement);
}
