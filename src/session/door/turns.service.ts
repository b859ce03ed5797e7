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
import { DoorNotes, TRANSITION, HEARTBEAT } from './door-notes.service';

const HEARTBEAT_EVERY = 1_000;
/** Milliseconds without a heartbeat after which a tab counts as crashed or killed. */
const SILENCE = 5_000;
/** Milliseconds after which every tab has learned of a new login or logout. */
const PROPAGATION_TIME = 2_000;

/** The stored record by which all tabs learn that somebody is logging in or out. It doesn't contain his name. */
export interface AuthTransition {
  id: string;
  /**
   * - "in": somebody logs in
   * - "out": somebody logs out
   * - "tidy": whoever the screen doesn't show is being logged out
   * - "device": a terminal or a till logs itself in
   * - "stayed": nobody is logging in or out; the last logout has failed
   */
  kind: 'in' | 'out' | 'tidy' | 'device' | 'stayed';
  /** Hash of the login of the player whom the screen showed before, and who may stay logged in. */
  allowedPlayerHash?: string;
}

/** Whether somebody is logging in or out: the session's cookie may then be that of a person whom no screen shows. */
export const isPassing = (transition?: AuthTransition): transition is AuthTransition =>
  ['in', 'out', 'tidy'].includes(transition?.kind ?? '');

/** The time in which one tab alone logs somebody in or out. */
export class Turn {
  readonly over$ = new ReplaySubject<void>(1);
  private readonly takenAt = Date.now();

  constructor(readonly transition: AuthTransition) {}

  get isNew(): boolean {
    return Math.abs(Date.now() - this.takenAt) < PROPAGATION_TIME;
  }

  /** Runs one step of a login or logout. If the turn ends first, the request is cancelled and the promise rejects. */
  step<T>(work: Observable<T>): Promise<T> {
    return firstValueFrom(work.pipe(takeUntil(this.over$)));
  }
}

/**
 * Decides which tab of the browser may log somebody in or out, also across reloads. A new turn ends the previous one,
 * and only the tab that has the newest turn removes its `AuthTransition`.
 */
@Service()
export class Turns {
  private readonly notes = inject(DoorNotes);

  readonly transition$ = new BehaviorSubject(this.storedTransition());
  /** Emits the `AuthTransition` of a login or logout whose page was closed before the end. */
  readonly abandoned$ = new Subject<AuthTransition>();

  private own?: Turn;
  private watch?: ReturnType<typeof setTimeout>;

  constructor() {
    // The browser may restore a page from its cache, and that page has missed what other tabs wrote.
    merge(this.notes.changes$, fromEvent(window, 'pageshow'))
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.look());
    fromEvent(window, 'pagehide')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.abandon());
    inject(DestroyRef).onDestroy(() => this.abandon());
    this.watchOwner();
  }

  take(kind: AuthTransition['kind'], allowedPlayerHash?: string): Turn {
    this.drop();
    const turn = (this.own = new Turn({ id: uuid(), kind, allowedPlayerHash }));
    const sendHeartbeat = () => this.notes.write(HEARTBEAT, String(Date.now()));
    sendHeartbeat();
    interval(HEARTBEAT_EVERY).pipe(takeUntil(turn.over$)).subscribe(sendHeartbeat);
    this.write(turn.transition);
    return turn;
  }

  isOurs(turn: Turn): boolean {
    if (this.own === turn) this.look();
    return this.own === turn;
  }

  end(turn: Turn, kind?: 'stayed'): void {
    if (!this.isOurs(turn)) return;
    this.drop();
    this.write(kind && { id: turn.transition.id, kind });
    this.notes.write(HEARTBEAT, null);
  }

  private look(): void {
    const transition = this.storedTransition();
    // In a turn's first two seconds another tab that doesn't know of it yet may remove the turn's `AuthTransition`: we
    // write it again. If the `AuthTransition` is missing later, this tab was suspended, and somebody else may have
    // logged in: the turn is over.
    if (this.own?.isNew && isPassing(this.own.transition) && !isPassing(transition))
      return this.write(this.own.transition);
    if (this.own && this.own.transition.id !== transition?.id) this.drop();
    this.show(transition);
  }

  private write(transition?: AuthTransition): void {
    this.notes.write(TRANSITION, transition ? JSON.stringify(transition) : null);
    this.show(transition);
  }

  private show(transition?: AuthTransition): void {
    const shown = this.transition$.value;
    if (transition?.id !== shown?.id || transition?.kind !== shown?.kind) this.transition$.next(transition);
    this.watchOwner();
  }

  private watchOwner(): void {
    clearTimeout(this.watch);
    const transition = this.transition$.value;
    if (this.own || !isPassing(transition)) return;
    const timeLeft = () => SILENCE - Math.abs(Date.now() - (Number(this.notes.read(HEARTBEAT)) || 0));
    this.watch = setTimeout(
      () =>
        timeLeft() <= 0 && this.storedTransition()?.id === transition.id
          ? this.abandoned$.next(transition)
          : this.look(),
      Math.max(0, timeLeft()),
    );
  }

  /**
   * Ends this page's turn but leaves the turn's `AuthTransition`: the next page or another tab then completes a logout,
   * or undoes a login.
   */
  private abandon(): void {
    clearTimeout(this.watch);
    if (this.own) this.notes.write(HEARTBEAT, null);
    this.drop();
  }

  private drop(): void {
    const turn = this.own;
    this.own = undefined;
    turn?.over$.next();
  }

  private storedTransition(): AuthTransition | undefined {
    try {
      return (JSON.parse(this.notes.read(TRANSITION) ?? 'null') as AuthTransition | null) ?? undefined;
    } catch {
      return undefined;
    }
  }
}
