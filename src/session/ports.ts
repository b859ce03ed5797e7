import { Service, signal } from '@angular/core';
import { BehaviorSubject, EMPTY, type Observable } from 'rxjs';
import type { DisplayKind } from '../records/app.enums';

/** What the session asks of features further up. Each edition provides what it has; the rest stays quiet. */

/** Counts the coupons that can be cashed out early. */
@Service()
export class EarlyCashoutSource {
  earlyCashoutInfo(): Observable<number> {
    return EMPTY;
  }
}

/** What a shop terminal's cash has to say about bets. Without an acceptor the sportsbook alone decides. */
@Service()
export class TerminalCash {
  readonly allowsBets = signal(true);
}

/** A shop terminal's link to its upper display. */
@Service()
export class DisplayLink {
  readonly currentDisplay = new BehaviorSubject<DisplayKind | undefined>(undefined);
  /** Takes the upper display, whatever it shows. */
  initMainDisplay(): void {
    return;
  }
  send(text: string): void {
    void text;
  }
}
