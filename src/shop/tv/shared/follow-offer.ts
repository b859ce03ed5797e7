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
/** Milliseconds between two reads of a display's matches. A display runs for days, and live updates can get lost. */
export const RELOAD_TIME = 5 * 60_000;
/**
 * Milliseconds until a list with free places is checked again: no live update announces the matches that would fill it.
 */
const LOOK_TIME = 5000;

/** Repeats a read of matches while the list has free places, at growing intervals: some lists stay short all night. */
export const repeatWhile = <T>(isShort: () => boolean): MonoTypeOperatorFunction<T> =>
  repeat({
    delay: (turn) => interval(LOOK_TIME).pipe(skip(2 ** (turn - 1) - 1), filter(isShort)),
  });

export interface OfferQuery {
  live: boolean;
  /**
   * Only the top matches, at most `limit` of them. When one leaves the list, the list is read again at once to fill its
   * place.
   */
  top?: boolean;
  limit?: number;
  /** The sport whose matches are wanted; without it all sports. */
  sportId?: number;
}

export interface FollowedOffer {
  /** The matches to show, in the sportsbook's order. Their changing fields are read through `followRecord`. */
  readonly matches: Signal<readonly Match[]>;
  /** Emits for each answer of the sportsbook, once `matches` contains it. */
  readonly answers: Observable<void>;
  /** Emits a listed match whenever it changes. */
  readonly updates: Observable<Match>;
}

/**
 * The matches of a query, for a screen that nobody attends to. The list follows the live updates, and is reloaded every
 * 5 minutes and when the page is shown again. Ended matches are removed. A new query record is read at once, and the
 * earlier matches stay until its answer comes. Call it where a component is constructed.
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
       * Whether the list has free places. A coming match doesn't count once it should have begun: not every sport's
       * live updates remove it from the list.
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

/** Each query has a list of its own in the store: none ever gets the matches of another. */
const optionsOf = ({ live, top = false, limit = 0, sportId }: OfferQuery): MatchesListOptions => ({
  wsChannel: 'matches',
  ownList: ['tv', live ? 'live' : 'coming', top ? `top${limit}` : 'all', sportId ?? ''].join('-'),
  parentId: ROOT_GROUP_ID,
  top,
  limit,
  isLive: live,
  sportsGroupsId: sportId ? [sportId] : [],
});

/** The channel of all live matches also brings those of other sports into the list. */
const isShown = (match: Match, { live, sportId }: OfferQuery): boolean =>
  match.isVisible && showsMatch(match, live) && (!sportId || match.sportsGroups?.[0]?.id === sportId);
