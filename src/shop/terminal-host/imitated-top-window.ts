import { terminalHost } from '../../native/terminal-host';

const NAME = 'FakeTerminalUpperWindow';

interface WindowMessage {
  src: unknown;
  msg: string;
}

/** Imitates the host's link between a terminal's two displays, with two browser windows. */
export class ImitatedTopWindow {
  private peer: Window | null = null;
  private isListening = false;

  /** Called in the main window: opens the top one. */
  open(address: string): void {
    // The top display is a window and not a tab: a tab would hide the main display, and the browser slows hidden pages
    // down.
    this.peer = open(address, NAME, 'popup');
    document.getElementById(NAME)?.remove();
    // Browsers let a page open a window only after a tap.
    if (!this.peer) document.body.append(this.makeButton(address));
  }

  /** Called in the top window, which the main one has opened. */
  connectToOpener(): void {
    this.peer = opener as Window | null;
    this.listen();
  }

  send(src: unknown, msg: string): void {
    this.peer?.postMessage({ src, msg } satisfies WindowMessage, location.origin);
  }

  get isConnected(): boolean {
    return !!this.peer;
  }

  listen(): void {
    if (this.isListening) return;
    this.isListening = true;
    addEventListener('message', ({ data, origin, source }: MessageEvent<WindowMessage | null>) => {
      if (!this.peer || source !== this.peer || origin !== location.origin || typeof data?.msg !== 'string') return;
      terminalHost.onTerminalMessage?.(data.src, data.msg);
    });
  }

  private makeButton(address: string): HTMLElement {
    const button = document.createElement('button');
    Object.assign(button, { id: NAME, type: 'button', className: 'qv-btn', textContent: 'Otwórz górny ekran' });
    Object.assign(button.style, { position: 'fixed', zIndex: 60, left: '0.5rem', bottom: '0.5rem', width: 'auto' });
    button.addEventListener('click', () => this.open(address));
    return button;
  }
}
