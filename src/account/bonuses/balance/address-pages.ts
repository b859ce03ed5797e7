import { type Signal, computed, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { type Observable, map } from 'rxjs';
import { type Reading, reading } from '../../../core/requests/loaded';
import type { Paged } from '../../../records/paged.model';
import { refreshOnReturn } from '../../../session/refresh-on-return';
import { pageIn, readExistingPage } from '../../pages/player-pages';
import { requireFields } from '../../../core/requests/require-fields';

/** Three paginated lists of bonuses share one URL: each keeps its page number in a query parameter of its own. */
export type BonusPaginateQueryParams = 'bonus-queue-page' | 'freespins-page' | 'my-bonuses-page';

interface AddressPages<T> extends Pick<Reading<unknown>, 'state' | 'reload'> {
  readonly answer: Signal<Paged<T> | undefined>;
  /** Number of the loaded page of the list, counted from 1. */
  readonly page: Signal<number>;
}

/**
 * A list of bonuses that keeps its page number in the URL: the browser's back button returns to the list's previous
 * page.
 */
export function addressPages<T>(
  param: BonusPaginateQueryParams,
  read: (page: number) => Observable<Paged<T>>,
): AddressPages<T> {
  const readPage = (page: number) => read(page).pipe(requireFields('results', 'count'));
  const pages = reading({
    params: inject(ActivatedRoute).queryParamMap.pipe(map((query) => pageIn(query.get(param)))),
    read: (wanted) => readExistingPage(readPage, wanted),
    isSameList: () => true,
  });
  refreshOnReturn(() => pages.reload());

  const page = computed(() => pages.value()?.page ?? 1);
  const answer = computed(() => pages.value()?.answer);
  return {
    state: pages.state,
    reload: () => pages.reload(),
    answer,
    page,
  };
}
