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

/** The self-service terminal of a betting shop, and the display above it. */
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
    // People read a terminal standing up: everything is drawn larger.
    inject(DOCUMENT).documentElement.dataset['device'] = 'terminal';
    const imitation = inject(FakeTerminalApiService);
    if (hasImitatedDevices || new URLSearchParams(location.search).has('fakeApi'))
      imitation.initTerminalFakeApiIfNeeded();
    inject(CashAcceptorHost);
    // This page is the terminal's main display: the top one has nothing to do with receipts and banknotes.
    inject(TopDisplayService).initMainDisplay();
  },
  start(): void {
    inject(TerminalLinksService);
    inject(SystemKeyboardBlocker);
    loadAhead();
    // These three cover everything else, so they are added outside the page's own layers.
    for (const layer of [DialogTextComponent, CashPayoutComponent, VirtualKeyboardComponent]) addLayer(layer);
  },
};

function addLayer(component: Type<unknown>): void {
  const layer = createComponent(component, { environmentInjector: inject(EnvironmentInjector) });
  inject(ApplicationRef).attachView(layer.hostView);
  inject(DOCUMENT).body.append(layer.location.nativeElement as HTMLElement);
}
