import { Service, inject } from '@angular/core';
import type { ActivatedRoute } from '@angular/router';
import type { Match } from '../../records/match.model';
import { SingleEntryService } from '../../session/navigation/single-entry.service';
import { NavigateFromTypes } from '../odds/navigate-from-types';
import { SingleMatchViewService } from '../addresses/single-match-view.service';

const FRAGMENT = NavigateFromTypes.NAVIGATE_FROM_SINGLE_SPORTS_GROUP;

/** A list that was opened by itself and holds a single match passes on to it, and is passed over on the way back. */
@Service()
export class SingleMatchJump {
  private readonly singleEntry = inject(SingleEntryService);
  private readonly pages = inject(SingleMatchViewService);

  /** The step to take once the list turns out to hold one match; none when it was opened by the user's own choice. */
  prepare({ snapshot }: ActivatedRoute): ((match: Match) => void) | undefined {
    if (snapshot.fragment !== FRAGMENT) return undefined;
    return (match) =>
      void this.singleEntry.pass(() => this.pages.openMatch(match, { fragment: FRAGMENT, replaceUrl: true }));
  }
}
