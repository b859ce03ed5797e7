import { type Signal, computed, inject } from '@angular/core';
import { EMPTY, type Observable, expand, of, reduce, switchMap } from 'rxjs';
import { type Loaded, reading } from '../../core/requests/loaded';
import { requireFields } from '../../core/requests/require-fields';
import type { Paged } from '../../records/paged.model';
import { refreshOnReturn } from '../../session/refresh-on-return';
import { PlayerSession } from '../../session/player-session';
import { explainToGuests } from './player-list-state.component';

export interface PlayerPages<T> {
  readonly state: Signal<Loaded<unknown>>;
  /** Rows of the shown page; undefined until they have loaded. */
  readonly rows: Signal<readonly T[] | undefined>;
  /** Number of rows in the whole list. */
  readonly count: Signal<number>;
  readonly perPage: Signal<number>;
  /** Index of the shown page, starting at 0. */
  readonly shown: Signal<number>;
  /** Index of the page that was requested last. It may still be loading. */
  readonly wanted: Signal<number>;
  choose(index: number): void;
  reload(): void;
}

/**
 * A paginated list of the player's payments or bonuses. If the requested page no longer exists, the last page is shown.
 */
export function playerPages<T>(read: (page: number) => Observable<Paged<T>>): PlayerPages<T> {
  const { player } = inject(PlayerSession);
  // The list returns to its first page when another player logs in.
  const wanted = inject(PlayerSession).state(0);
  const pages = reading({
    params: () => ({ index: wanted(), player: player() }),
    read: ({ index }) => readExistingPage(read, index + 1),
    // When the app starts, the list may load before the player's name is known. The rows are his already, so they stay
    // on the screen when the name arrives.
    isSameList: (params, before) => before.player === undefined || params.player === before.player,
    explain: explainToGuests(),
  });
  refreshOnReturn(() => pages.reload());

  const answer = computed(() => pages.value()?.answer);
  return {
    state: pages.state,
    rows: computed(() => answer()?.results),
    count: computed(() => answer()?.count ?? 0),
    perPage: computed(() => answer()?.paginate_by ?? 0),
    shown: computed(() => (pages.value()?.page ?? 1) - 1),
    wanted: wanted.asReadonly(),
    choose(index) {
      if (index === wanted()) pages.reload();
      else wanted.set(index);
    },
    reload: () => pages.reload(),
  };
}

/** Loads a page of a list. If that page no longer exists, loads the last page. */
export const readExistingPage = <T>(
  read: (page: number) => Observable<Paged<T>>,
  page: number,
): Observable<{ page: number; answer: Paged<T> }> =>
  read(page).pipe(
    switchMap((answer) => {
      const last = Math.max(1, Math.ceil(answer.count / answer.paginate_by));
      return answer.results.length || !(page > last) ? of({ page, answer }) : readExistingPage(read, last);
    }),
  );

/** Loads all pages of a list and returns their rows. */
export const readAllPages = <T>(read: (page: number) => Observable<Paged<T>>): Observable<T[]> => {
  const readPage = (page: number) => read(page).pipe(requireFields('results'));
  return readPage(1).pipe(
    expand(({ next, results }, index) => (next && results.length ? readPage(index + 2) : EMPTY)),
    reduce((rows: T[], { results }) => [...rows, ...results], []),
  );
};

/** Parses a page number from the URL. Returns 1 if the number is missing or invalid. */
export const pageIn = (text: string | null): number => (/^[1-9]\d{0,5}$/.test(text ?? '') ? Number(text) : 1);
