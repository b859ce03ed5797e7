import { type Signal, computed, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { type Observable, map } from 'rxjs';
import { type Reading, reading } from '../../../core/requests/loaded';
import type { Paged } from '../../../records/paged.model';
import { refreshOnReturn } from '../../../session/refresh-on-return';
import { pageIn, readExistingPage } from '../../pages/player-pages';
import { having } from '../../../core/requests/having';

/** Three lists of bonuses share one address: each has a parameter of its own for the page that it shows. */
export type BonusPaginateQueryParams = 'bonus-queue-page' | 'freespins-page' | 'my-bonuses-page';

interface AddressPages<T> extends Pick<Reading<unknown>, 'state' | 'reload'> {
  readonly answer: Signal<Paged<T> | undefined>;
  /** Number of the list's page that has been read, counted from 1. */
  readonly page: Signal<number>;
}

/**
 * A list of bonuses whose page number stands in the address: the browser's way back leads to the list's page before.
 */
export function addressPages<T>(
  param: BonusPaginateQueryParams,
  read: (page: number) => Observable<Paged<T>>,
): AddressPages<T> {
  const readPage = (page: number) => read(page).pipe(having('results', 'count'));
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
