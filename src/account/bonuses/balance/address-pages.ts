import { type Signal, computed, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { type Observable, map } from 'rxjs';
import { type Reading, reading } from '../../../core/requests/loaded';
import type { Paged } from '../../../records/paged.model';
import { refreshOnReturn } from '../../../session/refresh-on-return';
import { pageIn, readExistingPage } from '../../pages/player-pages';
import { requireFields } from '../../../core/requests/require-fields';

/**
 * Names of the query parameters for page numbers. The three lists of bonuses share one URL, so each list has its own
 * parameter.
 */
export type BonusPaginateQueryParams = 'bonus-queue-page' | 'freespins-page' | 'my-bonuses-page';

interface AddressPages<T> extends Pick<Reading<unknown>, 'state' | 'reload'> {
  readonly answer: Signal<Paged<T> | undefined>;
  /** Number of the loaded page, starting at 1. */
  readonly page: Signal<number>;
}

/** A paginated list of bonuses. Its page number is kept in the URL, so that the browser's back button works. */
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
