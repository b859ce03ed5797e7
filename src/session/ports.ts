import { Service } from '@angular/core';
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

/** A shop terminal's link to its upper display. */
@Service()
export class DisplayLink {
  readonly currentDisplay = new BehaviorSubject<DisplayKind | undefined>(undefined);
  send(text: string): void {
    void text;
  }
}
