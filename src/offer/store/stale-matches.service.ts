import { Service } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, combineLatest, distinctUntilChanged, map, of, switchMap, timer } from 'rxjs';

const NONE: ReadonlySet<number> = new Set();
const WARN_AFTER = 5000;

/**
 * Matches whose odds may be out of date, because they come from the cache or from before a lost connection. These odds
 * can't be tapped until the server has confirmed them.
 */
@Service()
export class StaleMatches {
  /** Ids of the matches whose odds the server hasn't confirmed yet. Every change emits a new set. */
  readonly ids = new BehaviorSubject(NONE);
  readonly isConnectionLost = new BehaviorSubject(false);
  /** Whether the player has to be told that odds may be out of date. */
  readonly isProblem = toSignal(
    combineLatest([this.isConnectionLost, this.ids.pipe(map(({ size }) => size > 0))]).pipe(
      distinctUntilChanged(([lost, waiting], [isLost, isWaiting]) => lost === isLost && waiting === isWaiting),
      switchMap(([isLost, isWaiting]) => (isWaiting && !isLost ? timer(WARN_AFTER).pipe(map(() => true)) : of(isLost))),
    ),
    { initialValue: false },
  );

  add(ids: Iterable<number>): void {
    const all = new Set([...this.ids.value, ...ids]);
    if (all.size > this.ids.value.size) this.ids.next(all);
  }

  keep(isStale: (id: number) => boolean): void {
    const left = [...this.ids.value].filter(isStale);
    if (left.length < this.ids.value.size) this.ids.next(left.length ? new Set(left) : NONE);
  }
}
