import { Service, inject } from '@angular/core';
import type { ActivatedRoute } from '@angular/router';
import type { Match } from '../../records/match.model';
import { SingleEntryService } from '../../session/navigation/single-entry.service';
import { NavigateFromTypes } from '../odds/navigate-from-types';
import { SingleMatchViewService } from '../addresses/single-match-view.service';

const FRAGMENT = NavigateFromTypes.NAVIGATE_FROM_SINGLE_SPORTS_GROUP;

/**
 * If the app itself opened a list, and the list holds a single match, the match's page opens in place of the list.
 * Going back skips such a list.
 */
@Service()
export class SingleMatchJump {
  private readonly singleEntry = inject(SingleEntryService);
  private readonly pages = inject(SingleMatchViewService);

  /** Returns what to do once the list turns out to hold one match; undefined if the user opened the list himself. */
  prepare({ snapshot }: ActivatedRoute): ((match: Match) => void) | undefined {
    if (snapshot.fragment !== FRAGMENT) return undefined;
    return (match) =>
      void this.singleEntry.pass(() => this.pages.openMatch(match, { fragment: FRAGMENT, replaceUrl: true }));
  }
}
