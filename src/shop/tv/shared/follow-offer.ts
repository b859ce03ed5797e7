import { type Signal, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import {
  type MonoTypeOperatorFunction,
  NEVER,
  Observable,
  Subject,
  filter,
  interval,
  merge,
  repeat,
  retry,
  skip,
  switchMap,
  takeLast,
  timer,
} from 'rxjs';
import { onAppResume } from '../../../core/live/on-app-resume';
import { backoff } from '../../../core/requests/backoff';
import { ServerClock } from '../../../core/requests/server-clock.service';
import { showsMatch } from '../../../offer/matches-list/matches-order';
import type { MatchesListOptions } from '../../../offer/store/matches-list-options.model';
import { MatchesListService, listKey } from '../../../offer/store/matches-list.service';
import { MatchesService } from '../../../offer/store/matches.service';
import { recordChanged } from '../../../offer/store/record-changes';
import type { Match } from '../../../records/match.model';

const ROOT_GROUP_ID = 1;
/** Milliseconds between two reloads of a screen's matches. Screens run for days, and live updates can get lost. */
export const RELOAD_TIME = 5 * 60_000;
/** Milliseconds until an incomplete list is loaded again. Live updates alone don't complete it. */
const LOOK_TIME = 5000;

/**
 * Loads a list again while `isShort` returns true, which means that it has too few matches. The intervals grow, because
 * some lists stay incomplete all night.
 */
export const repeatWhile = <T>(isShort: () => boolean): MonoTypeOperatorFunction<T> =>
  repeat({
    delay: (turn) => interval(LOOK_TIME).pipe(skip(2 ** (turn - 1) - 1), filter(isShort)),
  });

export interface OfferQuery {
  live: boolean;
  /**
   * Whether to load only the top matches, at most `limit` of them. When one of them ends, the list is reloaded to
   * replace it.
   */
  top?: boolean;
  limit?: number;
  sportId?: number;
}

export interface FollowedOffer {
  /** The matches in the sportsbook's order. Read their changing fields through `followRecord`. */
  readonly matches: Signal<readonly Match[]>;
  /** Emits after each reload, when `matches` is up to date. */
  readonly answers: Observable<void>;
  /** Emits a match of the list whenever the match changes. */
  readonly updates: Observable<Match>;
}

/**
 * The matches of a query, for a screen that runs unattended: the list follows live updates and is reloaded regularly.
 * Call this in a component's constructor or field.
 */
export function followOffer(query: () => OfferQuery | undefined): FollowedOffer {
  const source = inject(MatchesListService);
  const store = inject(MatchesService);
  const clock = inject(ServerClock);
  const matches = signal<readonly Match[]>([]);
  const answers = new Subject<void>();
  const updates = new Subject<Match>();
  const again = new Subject<void>();
  onAppResume(() => again.next());

  const follow = (wanted: OfferQuery) =>
    new Observable<never>(() => {
      const options = optionsOf(wanted);
      const following = source.followLive(options);
      const list = store.listOf(listKey(options));
      let shown = new Set<number>();
      const publish = () => {
        const visible = list.value.filter((match) => isShown(match, wanted));
        shown = new Set(visible.map(({ id }) => id));
        matches.set(visible);
      };
      let isAnswered = list.value.length > 0;
      following.add(
        list.subscribe(() => {
          if (isAnswered || list.value.length) publish();
        }),
      );
      following.add(
        store.matchUpdater.subscribe(({ action, match: { id } }) => {
          const match = list.find(id);
          if (!match) return;
          recordChanged(match);
          const wasShown = shown.has(id);
          const staysShown = isShown(match, wanted);
          if (action === 'add' || wasShown !== staysShown) publish();
          if (wanted.limit && wasShown && !staysShown) again.next();
          updates.next(match);
        }),
      );
      /**
       * Whether the list contains fewer than `limit` matches. In a list of upcoming matches, a match whose start time
       * has passed doesn't count, because in some sports no live update removes it from the list.
       */
      const isShort = () => {
        const listed = list.value.filter(
          ({ id, date }) => shown.has(id) && (wanted.live || Date.parse(date) > clock.now()),
        );
        return listed.length < (wanted.limit ?? 0);
      };
      const read = () =>
        source
          .getDefaultDataMatches(options)
          .pipe(
            takeLast(1),
            retry({ delay: (_, attempt) => backoff(attempt, store.wsService.opened$) }),
            repeatWhile(isShort),
          );
      following.add(
        merge(timer(0, RELOAD_TIME), again)
          .pipe(switchMap(read))
          .subscribe(() => {
            isAnswered = true;
            publish();
            answers.next();
          }),
      );
      return following;
    });

  toObservable(computed(query))
    .pipe(
      switchMap((wanted) => (wanted ? follow(wanted) : NEVER)),
      takeUntilDestroyed(),
    )
    .subscribe();
  return { matches: matches.asReadonly(), answers, updates };
}

/** Each query has its own list in the store, so that it never gets another query's matches. */
const optionsOf = ({ live, top = false, limit = 0, sportId }: OfferQuery): MatchesListOptions => ({
  wsChannel: 'matches',
  ownList: ['tv', live ? 'live' : 'coming', top ? `top${limit}` : 'all', sportId ?? ''].join('-'),
  parentId: ROOT_GROUP_ID,
  top,
  limit,
  isLive: live,
  sportsGroupsId: sportId ? [sportId] : [],
});

/** The live channel also delivers matches of other sports, which are filtered out here. */
const isShown = (match: Match, { live, sportId }: OfferQuery): boolean =>
  match.isVisible && showsMatch(match, live) && (!sportId || match.sportsGroups?.[0]?.id === sportId);
