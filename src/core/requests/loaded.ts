import { type Signal, computed, inject } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import {
  NEVER,
  type Observable,
  type ObservableInput,
  type OperatorFunction,
  Subject,
  catchError,
  concat,
  defer,
  from,
  fromEvent,
  map,
  of,
  startWith,
  switchMap,
  take,
  tap,
} from 'rxjs';
import { TapShieldService } from '../page/tap-shield.service';
import { patience } from './patience';

/**
 * Something that is read from a server, at any moment of its life. `last` is what an earlier read gave: a page keeps
 * showing it while it reads again, and when that fails.
 *
 * A page reads with `reading`, shows its rows, and leaves the other states to `<loading-state>`:
 *
 *     protected readonly page = signal(0);
 *     protected readonly bets = reading({
 *       wish: () => ({ page: this.page(), status: this.status() }), // a new wish replaces the one under way
 *       read: ({ page, status }) => this.myBets.getPage(page, status),
 *       isSameList: (wish, before) => wish.status === before.status, // its rows stay until the next page is there
 *     });
 *     constructor() {
 *       onAppResume(() => this.bets.again());
 *     }
 *
 *     <loading-state [of]="bets.state()" (again)="bets.again()">Lista jest pusta</loading-state>
 *     @for (bet of bets.value(); track bet.id) { … }
 */
export type Loaded<T> =
  | { readonly state: 'loading'; readonly last?: T }
  | { readonly state: 'ready'; readonly value: T }
  | { readonly state: 'failed'; readonly reason: string; readonly last?: T };

export const CONNECTION_PROBLEM = 'Problemy z połączeniem';

/** The value to show: the latest one that was read, even if it is being read again or that has failed. */
export const valueOf = <T>(loaded: Loaded<T>): T | undefined => (loaded.state === 'ready' ? loaded.value : loaded.last);

interface LoadedRules<Wish> {
  /**
   * A failed read is tried again by and by, and as soon as there is a network. The page shows the failure until an
   * answer comes.
   */
  isPatient?: boolean;
  /** Whenever this stream emits, the page's data are read again. */
  again?: Observable<unknown>;
  /**
   * Whether the value of the earlier wish stays on the screen until the new wish is answered. When left out, it goes at
   * once.
   */
  isSameList?: (wish: Wish, before: Wish) => boolean;
  /** Gives the failure's own words for the user, such as the server's message; undefined if it has none. */
  explain?: (error: unknown) => string | undefined;
}

/** Turns wishes into the state of what they ask for. The last wish wins, and a failure doesn't end the stream. */
export function toLoaded<Wish, T>(
  read: (wish: Wish) => ObservableInput<T>,
  { again = NEVER, isSameList = () => false, explain, isPatient }: LoadedRules<Wish> = {},
): OperatorFunction<Wish, Loaded<T>> {
  return (wishes) =>
    defer(() => {
      let last: T | undefined;
      let before: { wish: Wish } | undefined;
      const readOnce = (wish: Wish, attempt = 1): Observable<Loaded<T>> =>
        defer(() => read(wish)).pipe(
          map((value): Loaded<T> => ({ state: 'ready', value: (last = value) })),
          catchError((error: unknown) => {
            // An `Error` comes from a mistake in the code or in the answer, never from a lost connection. Nobody else
            // reports it.
            if (error instanceof Error) console.error(error);
            const failure: Loaded<T> = { state: 'failed', reason: explain?.(error) ?? CONNECTION_PROBLEM, last };
            if (!isPatient) return of(failure);
            const soon = patience(attempt, fromEvent(window, 'online')).pipe(take(1));
            return concat(of(failure), soon.pipe(switchMap(() => readOnce(wish, attempt + 1))));
          }),
        );
      return wishes.pipe(
        switchMap((wish) => {
          if (before && !isSameList(wish, before.wish)) last = undefined;
          before = { wish };
          return again.pipe(
            startWith(undefined),
            switchMap(() => readOnce(wish).pipe(startWith<Loaded<T>>({ state: 'loading', last }))),
          );
        }),
      );
    });
}

export interface Reading<T> {
  readonly state: Signal<Loaded<T>>;
  readonly value: Signal<T | undefined>;
  /** Reads again, after a failure or just for fresh data: what is shown stays until the answer. */
  again(): void;
}

/**
 * Reads for a view, as `toLoaded` does, until the view is destroyed. The wish comes from signals or from a stream;
 * without a wish there is a single read at once. See `Loaded` for an example.
 */
export function reading<T, Wish = void>({
  wish,
  read,
  ...rules
}: {
  wish?: (() => Wish) | Observable<Wish>;
  read: (wish: Wish) => ObservableInput<T>;
} & Omit<LoadedRules<Wish>, 'again'>): Reading<T> {
  const again = new Subject<void>();
  const wishes = typeof wish === 'function' ? toObservable(computed(wish)) : (wish ?? from([undefined as Wish]));
  const tapShield = inject(TapShieldService);
  const states = wishes.pipe(
    toLoaded(read, { ...rules, again }),
    tap(({ state }) => state !== 'loading' && tapShield.guard()),
  );
  const state = toSignal(states, { initialValue: { state: 'loading' } as Loaded<T> });
  return { state, value: computed(() => valueOf(state())), again: () => again.next() };
}
