import { Service } from '@angular/core';
import { Subject } from 'rxjs';
import { terminalHost, tryHost } from '../../native/terminal-host';
import { type TopDisplayEnvelope, fromWire, toWire } from './top-display-message';

/** Exchanges messages with the terminal's other display, through the host. */
@Service()
export class TopDisplayTransceiver {
  readonly received = new Subject<TopDisplayEnvelope>();

  constructor() {
    terminalHost.onTerminalMessage = (_source, text) => {
      if (!text) return;
      try {
        this.received.next(fromWire(text));
      } catch (error) {
        console.error('A message of the other display is not readable', error);
      }
    };
  }

  send(envelope: TopDisplayEnvelope): void {
    tryHost((host) => host.TerminalSendMessage?.(0, toWire(envelope)));
  }
}
