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

/** Stored record that tells all tabs that somebody is logging in or out. It doesn't contain the person's login. */
export interface AuthTransition {
  id: string;
  /**
   * - "in": somebody is logging in
   * - "out": somebody is logging out
   * - "tidy": the app is logging out anybody who is logged in on the server but not on the screen
   * - "device": a terminal or a till is logging itself in
   * - "stayed": the last logout has failed, and nobody is logging in or out now
   */
  kind: 'in' | 'out' | 'tidy' | 'device' | 'stayed';
  /**
   * Hash of the login name of the player whom the screen showed as logged in when a new login started. If the new login
   * fails, this player stays logged in.
   */
  stays?: string;
}

/**
 * Whether somebody is logging in or out. The session's cookie may then belong to another person than the one on the
 * screen.
 */
export const isInProgress = (transition?: AuthTransition): transition is AuthTransition =>
  ['in', 'out', 'tidy'].includes(transition?.kind ?? '');

/** A period during which only one tab may log somebody in or out. */
export class Turn {
  readonly over$ = new ReplaySubject<void>(1);
  private readonly takenAt = Date.now();

  constructor(readonly transition: AuthTransition) {}

  get isNew(): boolean {
    return Math.abs(Date.now() - this.takenAt) < PROPAGATION_TIME;
  }

  /**
   * Runs one step of a login or logout, such as a request. If the login or logout is cancelled before the step has
   * finished, the step is cancelled, too, and the promise rejects.
   */
  step<T>(work: Observable<T>): Promise<T> {
    return firstValueFrom(work.pipe(takeUntil(this.over$)));
  }
}

/**
 * Lets only one login or logout run at a time in all tabs of the browser. A new login or logout cancels the one in
 * progress, even in another tab.
 */
@Service()
export class Turns {
  private readonly notes = inject(DoorNotes);

  readonly transition$ = new BehaviorSubject(this.storedTransition());
  /**
   * Emits the `AuthTransition` of a login or logout whose page was closed or reloaded, or has crashed, before the end.
   */
  readonly abandoned$ = new Subject<AuthTransition>();

  private own?: Turn;
  private watch?: ReturnType<typeof setTimeout>;

  constructor() {
    // `pageshow` also fires when the browser restores a page from its cache. Such a page has missed what other tabs
    // wrote.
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
    const turn = (this.own = new Turn({ id: uuid(), kind, stays: allowedPlayerHash }));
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
    // Another tab that has just finished a login or logout may have deleted this tab's new record by mistake, so the
    // record is stored again.
    if (this.own?.isNew && isInProgress(this.own.transition) && !isInProgress(transition))
      return this.write(this.own.transition);
    // Another tab has replaced or deleted this tab's record, perhaps while this tab was suspended. Somebody else may
    // have logged in meanwhile, so this tab's turn is over.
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
    if (this.own || !isInProgress(transition)) return;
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
   * Ends this page's turn but leaves its `AuthTransition` in the storage. The next page or another tab finds it there,
   * and completes the logout or undoes the login.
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
