import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject, interval } from 'rxjs';
import type { Match } from '../../records/match.model';
import { MatchStore } from './match-store.service';

const LOOK_TIME = 10_000;
/**
 * Milliseconds until a hidden match is removed. Until then, a match that was withdrawn only for a moment can reappear
 * without being loaded again.
 */
const HIDDEN_TIME = 60_000;

/**
 * Removes ended and withdrawn matches from the live lists, which would otherwise grow for days on a terminal. If a
 * match returns, live updates add it again.
 */
@Service()
export class EndedMatches {
  private readonly store = inject(MatchStore);
  /** For each hidden match, by its id: when the app first noticed that it was hidden. */
  private hiddenSince = new Map<number, number>();

  /** Emits the ids of the matches that have just been removed. */
  readonly dropped = new Subject<ReadonlySet<number>>();

  constructor() {
    interval(LOOK_TIME)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.look());
  }

  private look(): void {
    const { store } = this;
    const now = Date.now();
    const lists = [...store.lists.values()].filter((list) => list.grows);
    // Whether the match's page is open, or a bet on it is on the betslip.
    const isWanted = (id: number) => store.marketFollowers.some(({ matchId }) => matchId === id);
    const hidden = lists
      .flatMap((list) => list.value.filter(isOver))
      .filter(({ id }) => !isWanted(id) && [...store.recordsOf(id)].every(isOver));
    this.hiddenSince = new Map(hidden.map(({ id }) => [id, this.hiddenSince.get(id) ?? now]));
    const ids = new Set([...this.hiddenSince].filter(([, since]) => now - since >= HIDDEN_TIME).map(([id]) => id));
    if (!ids.size) return;
    for (const list of lists) list.remove(ids);
    this.dropped.next(ids);
  }
}

/**
 * Whether a match is hidden and can be removed from its list. If a live match returns, live updates add it again. Live
 * updates don't add upcoming matches, so a hidden upcoming match must stay in the list.
 */
const isOver = ({ isVisible, isLive, isPre }: Match): boolean => !isVisible && (isLive || !isPre);
