import { Service, type WritableSignal, computed, linkedSignal, signal } from '@angular/core';
import { type MonoTypeOperatorFunction, Subject, takeUntil } from 'rxjs';
import { isSameLogin, hashOf } from './shared-login.service';

const CERTAIN_FOR = 10_000;

/**
 * Keeps one player's data from the next one. Whatever a page or service holds about a player belongs in a `state`, and
 * whatever it reads for him goes through `forThisPlayer`:
 *
 *     private readonly session = inject(PlayerSession);
 *     readonly coupons = this.session.state<readonly MyBet[]>([]);
 *
 *     read() {
 *       this.http.get<MyBet[]>(url).pipe(this.session.forThisPlayer()).subscribe((list) => this.coupons.set(list));
 *     }
 *
 * After a logout, another login or the end of the session `coupons()` is `[]` again, and answers to earlier requests
 * are dropped. The session's `isLoggedIn` changes only after that, so whatever is read on that change belongs to the
 * next player. A page that uses `reading()` gets all this by putting `player()` into its `params`.
 */
@Service()
export class PlayerSession {
  private readonly turn = signal(0);
  private readonly name = signal<string | undefined>(undefined);
  private readonly changes = new Subject<void>();
  private readonly unseenChanges = new Subject<void>();
  private namedAt = 0;

  /** Whether the screen shows an account, a terminal's own too. Set by `AuthorizationService` alone. */
  isAnybodyShown = false;

  /**
   * Login of the current player. Undefined if nobody is logged in, and until the user info has arrived. Compare
   * `playerHash`, not this.
   */
  readonly player = this.name.asReadonly();
  /** A hash of the player's login: the device may store it to recognise him later. */
  readonly playerHash = computed(() => (this.name() === undefined ? undefined : hashOf(this.name()!)));
  /** Emits when the player has gone or another one has come: for data that can't be kept in a `state`. */
  readonly changed$ = this.changes.asObservable();

  /**
   * Emits the login of the player whom the server has just named; undefined for nobody and for a terminal's own
   * account. For services that keep something on the device beyond a session.
   */
  readonly named$ = new Subject<string | undefined>();
  /**
   * Emits when the player has logged out himself, or a terminal has been restarted: the next player must find nothing
   * of his.
   */
  readonly left$ = new Subject<void>();

  /** Emits when one of the player's commands has ended after its page was left: open pages then read his data again. */
  readonly unseenChange$ = this.unseenChanges.asObservable();

  /** A signal that is reset to its initial value with every change of the player. */
  state<T>(initial: T): WritableSignal<T> {
    return linkedSignal({ source: this.turn, computation: () => initial });
  }

  /**
   * Completes a read without a value when the player changes; `firstValueFrom` then rejects, as for a failed read. Not
   * for commands: those go on, and their result must be shown.
   */
  forThisPlayer<T>(): MonoTypeOperatorFunction<T> {
    return takeUntil(this.changes);
  }

  /** Makes the open pages read the player's data again, as a command has ended after its page was left. */
  tellUnseenChange(): void {
    this.unseenChanges.next();
  }

  /** Whether the server has just said who is logged in. */
  get isCertain(): boolean {
    return Date.now() - this.namedAt < CERTAIN_FOR;
  }

  /** Only `AuthorizationService` calls this, when the player has gone or another one comes. */
  change(player?: string): void {
    this.namedAt = Date.now();
    this.name.set(player);
    this.turn.update((turn) => turn + 1);
    this.changes.next();
  }

  /**
   * Only `AuthorizationService` calls this, with the player whom the server has named. Returns whether he is another
   * one than before.
   */
  identify(player: string): boolean {
    const isOther = this.player() !== undefined && !isSameLogin(this.player()!, player);
    if (isOther) this.change(player);
    else this.name.set(player);
    this.namedAt = Date.now();
    return isOther;
  }
}
