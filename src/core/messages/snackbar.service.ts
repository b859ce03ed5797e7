import { Service, type Type } from '@angular/core';
import { Subject } from 'rxjs';
import { MessageBaseService } from './message-base.service';

export const SnackContentEnum = {
  CANNOT_MAP_NEW_TERMINAL: 'cannot-map-new-terminal',
  LOGGED_AS_TERMINAL: 'logged-as-terminal',
  CANNOT_LOGIN_AS_TERMINAL: 'cannot-login-as-terminal',
  CANNOT_PAYOUT: 'cannot-payout',
  NOT_LOGGED: 'not-logged',
  CONNECTION_PROBLEM: 'connection-problem',
  CASH_ACCEPTOR_ENABLED: 'cash-acceptor-enabled',
  CASH_ACCEPTOR_DISABLED: 'cash-acceptor-disabled',
  CASHVIO_DISABLED: 'cashvio-disabled',
} as const;
export type SnackContentEnum = (typeof SnackContentEnum)[keyof typeof SnackContentEnum];

/** Time in ms after which a message counts as read. */
export const READING_TIME = 2_500;

export interface SnackMessage {
  /** Component that renders the message; `UiErrorSnackComponent` by default. */
  componentType?: Type<unknown>;
  /** A value of `SnackContentEnum` is shown as its Polish text. Any other text is shown unchanged. */
  content: string;
  /** Text to append to `content`, such as the server's reason. */
  notTranslatedContent?: string;
  /** A button beside the message: its text, and what a tap on it does. */
  action?: { name: string; run: () => void };
  /** How long the message is shown, in ms; 10 s by default. */
  duration?: number;
  /** If given, the message stays until this signal aborts, and `duration` is ignored. */
  until?: AbortSignal;
}

@Service()
export class SnackbarService extends MessageBaseService<SnackMessage> {
  /** Emit here to dismiss the current message. */
  readonly cleared$ = new Subject<void>();

  show(message: SnackMessage): void {
    this.sendMessage(message);
  }
}
