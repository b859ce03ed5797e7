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

/** A message that has been on the screen for fewer milliseconds than this may have gone unread. */
export const READING_TIME = 2_500;

export interface SnackMessage {
  /** What the snack bar shows; the error line `UiErrorSnackComponent` when left out. */
  componentType?: Type<unknown>;
  /** A label of `SnackContentEnum`, or any other text, which is shown unchanged. */
  content: string;
  /** A text to add right after the label's words, such as the server's reason; shown as it is. */
  notTranslatedContent?: string;
  /** A button that opens what the message is about. */
  action?: { name: string; run: () => void };
  /** How long the message is shown, in ms; 10 s when left out. */
  duration?: number;
  /** The message is shown until this aborts, however long that takes. */
  until?: AbortSignal;
}

/** Shows short messages of services that have no screen of their own. */
@Service()
export class SnackbarService extends MessageBaseService<SnackMessage> {
  /** Emits when the message on the screen must be dismissed at once. */
  readonly cleared$ = new Subject<void>();

  show(message: SnackMessage): void {
    this.sendMessage(message);
  }
}
