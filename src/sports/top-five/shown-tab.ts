import { type Signal, linkedSignal } from '@angular/core';
import type { MatchesGroup } from '../../offer/store/sort-matches.service';

/**
 * The label of the chosen group of matches. While that group is empty another one stands in, until it is empty itself.
 */
export const shownTab = (chosen: Signal<string>, groups: () => readonly MatchesGroup[] | undefined): Signal<string> =>
  linkedSignal<readonly string[], string>({
    source: () => groups()?.map(({ label }) => label) ?? [],
    computation: (labels, before) =>
      [chosen(), before?.value].find((label) => label !== undefined && labels.includes(label)) ?? labels[0] ?? chosen(),
  });
