import { terminalHost } from '../../native/terminal-host';
import { DisplayLink } from '../../session/ports';
import { ImitatedTopWindow } from '../../shop/terminal-host/imitated-top-window';
import { TopDisplayService } from '../../shop/top-display/top-display.service';
import { startDisplay } from './display-app';

/** Starts the page of the top display, the screen above a terminal or a cashier station. */
export function startTopDisplay(): void {
  Object.assign(document.documentElement.dataset, { theme: 'dark', device: 'tv' });
  // The HTML page reserves space for the main display's header. Here that space would push the content off the lower
  // edge.
  document.querySelector('mobile-menu')?.remove();
  if (!terminalHost.TerminalSendMessage) imitateLink();
  startDisplay(
    [
      {
        path: ':locale/top-display',
        loadChildren: () => import('../../shop/top-display/top-display.routes').then((m) => m.topDisplayRoutes),
      },
    ],
    [{ provide: DisplayLink, useExisting: TopDisplayService }],
  );
}

/** In a plain browser, the window that opened this one acts as the main display. */
function imitateLink(): void {
  const topWindow = new ImitatedTopWindow();
  topWindow.connectToOpener();
  terminalHost.TerminalSendMessage = (source, text) => topWindow.send(source, text);
}
