import { Service, signal } from '@angular/core';
import { BehaviorSubject, EMPTY, type Observable } from 'rxjs';
import type { DisplayKind } from '../records/app.enums';

/**
 * Features that the session needs and may not import. Each edition provides those that it has. The classes here do
 * nothing and stand in for the rest.
 */

/** Counts the coupons that can be cashed out early. */
@Service()
export class EarlyCashoutSource {
  earlyCashoutInfo(): Observable<number> {
    return EMPTY;
  }
}

/** Whether a shop terminal may take bets for the money put in. Without a note acceptor the sportsbook alone decides. */
@Service()
export class TerminalCash {
  readonly allowsBets = signal(true);
}

/** A shop terminal's link to its top display. */
@Service()
export class DisplayLink {
  readonly currentDisplay = new BehaviorSubject<DisplayKind | undefined>(undefined);
  /** Opens this app's page on the top display, whatever is shown there. */
  initMainDisplay(): void {
    return;
  }
  send(text: string): void {
    void text;
  }
}
