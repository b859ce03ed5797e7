import { type Signal, linkedSignal } from '@angular/core';
import type { MatchesGroup } from '../../offer/store/sort-matches.service';

/**
 * The label of the group of matches to show. If the chosen group has no matches, another group that has some is shown.
 * It stays the same until it has no matches either, or the chosen group has some again.
 */
export const shownTab = (chosen: Signal<string>, groups: () => readonly MatchesGroup[] | undefined): Signal<string> =>
  linkedSignal<readonly string[], string>({
    source: () => groups()?.map(({ label }) => label) ?? [],
    computation: (labels, before) =>
      [chosen(), before?.value].find((label) => label !== undefined && labels.includes(label)) ?? labels[0] ?? chosen(),
  });
