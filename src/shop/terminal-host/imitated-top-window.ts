import { terminalHost } from '../../native/terminal-host';

const NAME = 'FakeTerminalUpperWindow';

interface WindowMessage {
  src: unknown;
  msg: string;
}

/** Imitates the connection between a terminal's two displays, with two browser windows. */
export class ImitatedTopWindow {
  private peer: Window | null = null;
  private isListening = false;

  /** Opens the top display. Called in the main display's window. */
  open(address: string): void {
    // This opens a separate window, because a new tab would hide the main display.
    this.peer = open(address, NAME, 'popup');
    document.getElementById(NAME)?.remove();
    // Browsers block windows that the user hasn't opened by a click, so the page offers a button.
    if (!this.peer) document.body.append(this.makeButton(address));
  }

  /** Connects the top display to the main display, which has opened this window. */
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
