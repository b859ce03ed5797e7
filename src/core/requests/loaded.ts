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
import { backoff } from './backoff';

/**
 * The present state of something that is read from a server. `last` is the value of an earlier read: a page keeps
 * showing it while it reads again, and when that fails.
 *
 * A page reads with `reading`, shows its rows, and leaves the other states to `<loading-state>`:
 *
 *     protected readonly page = signal(0);
 *     protected readonly bets = reading({
 *       params: () => ({ page: this.page(), status: this.status() }), // new ones cancel the running read
 *       read: ({ page, status }) => this.myBets.getPage(page, status),
 *       isSameList: (params, before) => params.status === before.status, // rows stay until the next page has loaded
 *     });
 *     constructor() {
 *       onAppResume(() => this.bets.reload());
 *     }
 *
 *     <loading-state [of]="bets.state()" (retry)="bets.reload()">Lista jest pusta</loading-state>
 *     @for (bet of bets.value(); track bet.id) { … }
 */
export type Loaded<T> =
  | { readonly state: 'loading'; readonly last?: T }
  | { readonly state: 'ready'; readonly value: T }
  | { readonly state: 'failed'; readonly reason: string; readonly last?: T };

export const CONNECTION_PROBLEM = 'Problemy z połączeniem';

/** The value to show: the latest one that was read, even while it is being read again or after that has failed. */
export const valueOf = <T>(loaded: Loaded<T>): T | undefined => (loaded.state === 'ready' ? loaded.value : loaded.last);

interface LoadedRules<Params> {
  /**
   * A failed read is tried again after a while, and as soon as there is a network. The page shows the failure until an
   * answer comes.
   */
  retry?: boolean;
  /** Whenever this stream emits, the page's data are read again. */
  again?: Observable<unknown>;
  /**
   * Whether the value for the earlier parameters stays on the screen until the answer for the new ones arrives. By
   * default it disappears at once.
   */
  isSameList?: (params: Params, before: Params) => boolean;
  /** Returns the failure's own message for the user, such as the server's; undefined if it has none. */
  explain?: (error: unknown) => string | undefined;
}

/**
 * Turns a stream of parameters into the state of what is read for them. The latest parameters win, and a failure
 * doesn't end the stream.
 */
export function toLoaded<Params, T>(
  read: (params: Params) => ObservableInput<T>,
  { again = NEVER, isSameList = () => false, explain, retry }: LoadedRules<Params> = {},
): OperatorFunction<Params, Loaded<T>> {
  return (params$) =>
    defer(() => {
      let last: T | undefined;
      let before: { params: Params } | undefined;
      const readOnce = (params: Params, attempt = 1): Observable<Loaded<T>> =>
        defer(() => read(params)).pipe(
          map((value): Loaded<T> => ({ state: 'ready', value: (last = value) })),
          catchError((error: unknown) => {
            // An `Error` comes from a mistake in the code or in the answer, never from a lost connection. Nobody else
            // reports it.
            if (error instanceof Error) console.error(error);
            const failure: Loaded<T> = { state: 'failed', reason: explain?.(error) ?? CONNECTION_PROBLEM, last };
            if (!retry) return of(failure);
            const soon = backoff(attempt, fromEvent(window, 'online')).pipe(take(1));
            return concat(of(failure), soon.pipe(switchMap(() => readOnce(params, attempt + 1))));
          }),
        );
      return params$.pipe(
        switchMap((params) => {
          if (before && !isSameList(params, before.params)) last = undefined;
          before = { params };
          return again.pipe(
            startWith(undefined),
            switchMap(() => readOnce(params).pipe(startWith<Loaded<T>>({ state: 'loading', last }))),
          );
        }),
      );
    });
}

export interface Reading<T> {
  readonly state: Signal<Loaded<T>>;
  readonly value: Signal<T | undefined>;
  /** Reads again, after a failure or just for fresh data. What is shown stays until the answer arrives. */
  reload(): void;
}

/**
 * Reads for a view, as `toLoaded` does, until the view is destroyed. The parameters come from signals or from a stream;
 * without `params` there is a single read at once. See `Loaded` for an example.
 */
export function reading<T, Params = void>({
  params,
  read,
  ...rules
}: {
  params?: (() => Params) | Observable<Params>;
  read: (params: Params) => ObservableInput<T>;
} & Omit<LoadedRules<Params>, 'again'>): Reading<T> {
  const again = new Subject<void>();
  const params$ =
    typeof params === 'function' ? toObservable(computed(params)) : (params ?? from([undefined as Params]));
  const tapShield = inject(TapShieldService);
  const states = params$.pipe(
    toLoaded(read, { ...rules, again }),
    tap(({ state }) => state !== 'loading' && tapShield.guard()),
  );
  const state = toSignal(states, { initialValue: { state: 'loading' } as Loaded<T> });
  return { state, value: computed(() => valueOf(state())), reload: () => again.next() };
}
