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
 * The state of data that a page loads from a server. During a reload and after a failed one, the page still shows
 * `last`, the previous value.
 *
 * A page loads its data with `reading`. `<loading-state>` shows that the data are loading, empty or couldn't be loaded:
 *
 *     protected readonly page = signal(0);
 *     protected readonly bets = reading({
 *       params: () => ({ page: this.page(), status: this.status() }), // a change cancels the running request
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

/** The latest value that was loaded. It remains available during a reload and after a failed one. */
export const valueOf = <T>(loaded: Loaded<T>): T | undefined => (loaded.state === 'ready' ? loaded.value : loaded.last);

interface LoadedRules<Params> {
  /**
   * If true, a failed read is repeated after a while, and as soon as the device is online again. Until a read succeeds,
   * the page shows the failure.
   */
  retry?: boolean;
  /** The data are loaded again whenever this observable emits. */
  again?: Observable<unknown>;
  /**
   * Called when the parameters change. If it returns true, the old value stays on the screen until the new one has
   * loaded. By default the old value disappears at once.
   */
  isSameList?: (params: Params, before: Params) => boolean;
  /**
   * Returns the message that the user sees after a failure. If it returns undefined, he reads that there is a problem
   * with the connection.
   */
  explain?: (error: unknown) => string | undefined;
}

/**
 * Loads data for each set of parameters, and emits the state of the data. New parameters cancel a request that is still
 * running.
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
            // An `Error` means a bug or an invalid response, not a lost connection. It isn't logged anywhere else.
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
  /** Loads the data again. The old data stay on the screen until the response arrives. */
  reload(): void;
}

/**
 * Loads data for a component, and reloads them whenever `params` changes. `params` is an observable, or a function that
 * reads signals. See `Loaded` for an example.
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
