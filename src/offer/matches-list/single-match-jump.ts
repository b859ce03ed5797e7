import { Service, inject } from '@angular/core';
import type { ActivatedRoute } from '@angular/router';
import type { Match } from '../../records/match.model';
import { SingleEntryService } from '../../session/navigation/single-entry.service';
import { NavigateFromTypes } from '../odds/navigate-from-types';
import { SingleMatchViewService } from '../addresses/single-match-view.service';

const FRAGMENT = NavigateFromTypes.NAVIGATE_FROM_SINGLE_SPORTS_GROUP;

/**
 * Opens a match's page instead of a list that contains only this match. This applies only if the app opened the list by
 * itself, or if the player tapped a sports group with a single match. Going back skips such a list.
 */
@Service()
export class SingleMatchJump {
  private readonly singleEntry = inject(SingleEntryService);
  private readonly pages = inject(SingleMatchViewService);

  prepare({ snapshot }: ActivatedRoute): ((match: Match) => void) | undefined {
    if (snapshot.fragment !== FRAGMENT) return undefined;
    return (match) =>
      void this.singleEntry.pass(() => this.pages.openMatch(match, { fragment: FRAGMENT, replaceUrl: true }));
  }
}
