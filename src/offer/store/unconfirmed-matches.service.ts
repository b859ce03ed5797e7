import { Service } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { BehaviorSubject, combineLatest, distinctUntilChanged, map, of, switchMap, timer } from 'rxjs';

const NONE: ReadonlySet<number> = new Set();
/**
 * Milliseconds without the server's answer until the player sees a notice that the odds may be out of date. A page's
 * first answer, or the one after a short loss of the connection, usually comes sooner.
 */
const WARN_AFTER = 5000;

/**
 * Matches whose odds may be out of date: they come from the response cache, or from before a lost connection. These
 * odds can't be tapped until the server has answered.
 */
@Service()
export class UnconfirmedMatches {
  /** Ids of the unconfirmed matches; a new set after every change. */
  readonly ids = new BehaviorSubject(NONE);
  readonly isConnectionLost = new BehaviorSubject(false);
  /** True when the odds that the player sees haven't been kept current for some seconds. */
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

  keep(isUnconfirmed: (id: number) => boolean): void {
    const left = [...this.ids.value].filter(isUnconfirmed);
    if (left.length < this.ids.value.size) this.ids.next(left.length ? new Set(left) : NONE);
  }
}
