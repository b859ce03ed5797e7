import { Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject, interval } from 'rxjs';
import type { Match } from '../../records/match.model';
import { MatchStore } from './match-store.service';

const LOOK_TIME = 10_000;
/**
 * Milliseconds for which a hidden match stays in memory. If it was only withdrawn for a moment, it comes back with its
 * record and needs no read.
 */
const HIDDEN_TIME = 60_000;

/**
 * Removes ended matches from the live lists, which would otherwise grow for days on a terminal. A match that is only
 * withdrawn looks the same: if it comes back, it is announced like a new one.
 */
@Service()
export class EndedMatches {
  private readonly store = inject(MatchStore);
  /** When each hidden match was first found hidden, by its id. */
  private hiddenSince = new Map<number, number>();

  /** Ids of the matches that have just left the lists. */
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
 * An upcoming match that is withdrawn doesn't count as over, and stays in its list: no updates would bring it in again.
 */
const isOver = ({ isVisible, isLive, isPre }: Match): boolean => !isVisible && (isLive || !isPre);
