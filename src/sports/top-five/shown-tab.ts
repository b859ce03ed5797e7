import { type Signal, linkedSignal } from '@angular/core';
import type { MatchesGroup } from '../../offer/store/sort-matches.service';

/**
 * If the chosen group has no matches, the page shows a substitute group. The substitute stays the same when the order
 * of the groups changes, so that the page doesn't jump from group to group.
 */
export const shownTab = (chosen: Signal<string>, groups: () => readonly MatchesGroup[] | undefined): Signal<string> =>
  linkedSignal<readonly string[], string>({
    source: () => groups()?.map(({ label }) => label) ?? [],
    computation: (labels, before) =>
      [chosen(), before?.value].find((label) => label !== undefined && labels.includes(label)) ?? labels[0] ?? chosen(),
  });
