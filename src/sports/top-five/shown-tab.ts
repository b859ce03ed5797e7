import { type Signal, linkedSignal } from '@angular/core';
import type { MatchesGroup } from '../../offer/store/sort-matches.service';

/**
 * The label of the group of matches on screen. While the chosen group has no matches, another group stands in for it,
 * and stays the same as long as it has matches.
 */
export const shownTab = (chosen: Signal<string>, groups: () => readonly MatchesGroup[] | undefined): Signal<string> =>
  linkedSignal<readonly string[], string>({
    source: () => groups()?.map(({ label }) => label) ?? [],
    computation: (labels, before) =>
      [chosen(), before?.value].find((label) => label !== undefined && labels.includes(label)) ?? labels[0] ?? chosen(),
  });
