import { type Signal, computed, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { type Observable, map } from 'rxjs';
import { onAppResume } from '../../../core/live/on-app-resume';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { TapShieldService } from '../../../core/page/tap-shield.service';
import { type Reading, reading } from '../../../core/requests/loaded';
import type { Paged } from '../../../records/paged.model';
import { readExistingPage } from '../../lists/player-pages';
import { having } from '../changes/having';
import { pageChanges } from '../changes/page-changes';

/** Each list keeps a place of its own in the address that they share. */
export type BonusPaginateQueryParams = 'bonus-queue-page' | 'freespins-page' | 'my-bonuses-page';

export interface AddressPages<T> extends Pick<Reading<unknown>, 'state' | 'again'> {
  readonly answer: Signal<Paged<T> | undefined>;
  /** Which page the answer is, counted from 1. */
  readonly page: Signal<number>;
  /** The rows are about to change: a tap would reach another one. */
  readonly isBusy: Signal<boolean>;
  /** Sends a change of the list and reads it again, whatever has become of the change. */
  change(request: Observable<unknown>): Promise<void>;
}

/** A list whose page stands in the address, so that going back takes it to the page before. */
export function addressPages<T>(
  param: BonusPaginateQueryParams,
  read: (page: number) => Observable<Paged<T>>,
): AddressPages<T> {
  const snackbar = inject(SnackbarService);
  const tapShield = inject(TapShieldService);
  const changes = pageChanges();
  const readPage = (page: number) => readExistingPage((one) => read(one).pipe(having('results', 'count')), page);
  const pages = reading({
    wish: inject(ActivatedRoute).queryParamMap.pipe(map((query) => pageIn(query.get(param)))),
    read: readPage,
    isSameList: () => true,
  });
  onAppResume(() => pages.again());

  const page = computed(() => pages.value()?.page ?? 1);
  const answer = computed(() => pages.value()?.answer);
  const isOther = (now: Paged<T>) => JSON.stringify(now.results) !== JSON.stringify(answer()?.results);
  return {
    state: pages.state,
    again: () => pages.again(),
    answer,
    page,
    isBusy: computed(() => changes.isSending() || pages.state().state === 'loading'),
    async change(request) {
      tapShield.raise();
      const result = await changes.send(request, () => readPage(page()).pipe(map((now) => isOther(now.answer))));
      if (!result) return;
      pages.again();
      if (!result.isSaved) snackbar.show({ content: result.message });
    },
  };
}

const pageIn = (text: string | null): number => (/^[1-9]\d*$/.test(text ?? '') ? Number(text) : 1);
