import { DestroyRef, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  BehaviorSubject,
  type Observable,
  ReplaySubject,
  Subject,
  firstValueFrom,
  fromEvent,
  interval,
  merge,
  takeUntil,
} from 'rxjs';
import { uuid } from '../../core/requests/uuid';
import { DoorNotes, MARK, PULSE } from './door-notes.service';

const PULSE_EVERY = 1_000;
/** A tab that has given no sign for so long has crashed or was killed. */
const SILENCE = 5_000;
/** So many milliseconds after a login or logout has begun, every tab has heard of it. */
const NEWS_TAKES = 2_000;

/** Tells all tabs that somebody is logging in or out. It leaves no name on the device. */
export interface Mark {
  id: string;
  /**
   * - "in": somebody logs in
   * - "out": somebody logs out
   * - "tidy": whoever the screen doesn't show is being logged out
   * - "device": a terminal or a till proves itself
   * - "stayed": nothing goes on; the last logout has failed
   */
  kind: 'in' | 'out' | 'tidy' | 'device' | 'stayed';
  /** Hash of the login of the player whom the screen showed before, and who may stay logged in. */
  stays?: string;
}

/** Whether somebody is logging in or out: the session's cookie may then be that of a person whom no screen shows. */
export const isPassage = (mark?: Mark): mark is Mark => ['in', 'out', 'tidy'].includes(mark?.kind ?? '');

/** The time in which one tab alone logs somebody in or out. */
export class Turn {
  readonly over$ = new ReplaySubject<void>(1);
  private readonly takenAt = Date.now();

  constructor(readonly mark: Mark) {}

  get isNew(): boolean {
    return Math.abs(Date.now() - this.takenAt) < NEWS_TAKES;
  }

  /** Does a part of a login or logout. If the turn ends first, the request is cancelled and the promise rejects. */
  step<T>(work: Observable<T>): Promise<T> {
    return firstValueFrom(work.pipe(takeUntil(this.over$)));
  }
}

/**
 * Which tab of the browser may log somebody in or out, also over a reload. A new turn ends the one before, and only the
 * tab that has the newest turn removes its `Mark`.
 */
@Service()
export class Turns {
  private readonly notes = inject(DoorNotes);

  readonly mark$ = new BehaviorSubject(this.storedMark());
  /** The `Mark` of a login or logout whose page has gone before the end. */
  readonly abandoned$ = new Subject<Mark>();

  private own?: Turn;
  private watch?: ReturnType<typeof setTimeout>;

  constructor() {
    // The browser may bring back a page as it was left, and that page has missed what other tabs wrote.
    merge(this.notes.news$, fromEvent(window, 'pageshow'))
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.look());
    fromEvent(window, 'pagehide')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.abandon());
    inject(DestroyRef).onDestroy(() => this.abandon());
    this.watchOwner();
  }

  take(kind: Mark['kind'], stays?: string): Turn {
    this.drop();
    const turn = (this.own = new Turn({ id: uuid(), kind, stays }));
    const pulse = () => this.notes.write(PULSE, String(Date.now()));
    pulse();
    interval(PULSE_EVERY).pipe(takeUntil(turn.over$)).subscribe(pulse);
    this.write(turn.mark);
    return turn;
  }

  isOurs(turn: Turn): boolean {
    if (this.own === turn) this.look();
    return this.own === turn;
  }

  end(turn: Turn, kind?: 'stayed'): void {
    if (!this.isOurs(turn)) return;
    this.drop();
    this.write(kind && { id: turn.mark.id, kind });
    this.notes.write(PULSE, null);
  }

  private look(): void {
    const mark = this.storedMark();
    // In a turn's first two seconds another tab that hasn't heard of it may remove the turn's `Mark`: we write it
    // again. If the `Mark` is missing later, this tab has slept, and somebody else may have logged in: the turn is
    // over.
    if (this.own?.isNew && isPassage(this.own.mark) && !isPassage(mark)) return this.write(this.own.mark);
    if (this.own && this.own.mark.id !== mark?.id) this.drop();
    this.show(mark);
  }

  private write(mark?: Mark): void {
    this.notes.write(MARK, mark ? JSON.stringify(mark) : null);
    this.show(mark);
  }

  private show(mark?: Mark): void {
    const shown = this.mark$.value;
    if (mark?.id !== shown?.id || mark?.kind !== shown?.kind) this.mark$.next(mark);
    this.watchOwner();
  }

  private watchOwner(): void {
    clearTimeout(this.watch);
    const mark = this.mark$.value;
    if (this.own || !isPassage(mark)) return;
    const timeLeft = () => SILENCE - Math.abs(Date.now() - (Number(this.notes.read(PULSE)) || 0));
    this.watch = setTimeout(
      () => (timeLeft() <= 0 && this.storedMark()?.id === mark.id ? this.abandoned$.next(mark) : this.look()),
      Math.max(0, timeLeft()),
    );
  }

  /**
   * Ends this page's turn but leaves the turn's `Mark`: the next page or another tab goes on with the login or logout.
   */
  private abandon(): void {
    clearTimeout(this.watch);
    if (this.own) this.notes.write(PULSE, null);
    this.drop();
  }

  private drop(): void {
    const turn = this.own;
    this.own = undefined;
    turn?.over$.next();
  }

  private storedMark(): Mark | undefined {
    try {
      return (JSON.parse(this.notes.read(MARK) ?? 'null') as Mark | null) ?? undefined;
    } catch {
      return undefined;
    }
  }
}
