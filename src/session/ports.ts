import { Service, signal } from '@angular/core';
import { BehaviorSubject, EMPTY, type Observable } from 'rxjs';
import type { DisplayKind } from '../records/app.enums';

/**
 * Some features of `betting` and `shop` are also needed in areas that must not import them. Those areas inject the
 * classes below instead. In an edition without the feature, its class does nothing.
 */

/** Counts the coupons that can be cashed out early. */
@Service()
export class EarlyCashoutSource {
  earlyCashoutInfo(): Observable<number> {
    return EMPTY;
  }
}

/**
 * Whether bets can be placed on this device now. They can't while a terminal's credit is being paid out. Under its own
 * account, a terminal also needs a working printer and, if it has a cash acceptor, some credit.
 */
@Service()
export class TerminalCash {
  readonly allowsBets = signal(true);
}

/** A shop terminal's link to its top display. */
@Service()
export class DisplayLink {
  readonly currentDisplay = new BehaviorSubject<DisplayKind | undefined>(undefined);
  /** Opens this app's page on the top display, in place of whatever is shown there. */
  initMainDisplay(): void {
    return;
  }
  send(text: string): void {
    void text;
  }
}
