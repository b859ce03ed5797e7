import { Service, type WritableSignal, computed, linkedSignal, signal } from '@angular/core';
import { type MonoTypeOperatorFunction, Subject, takeUntil } from 'rxjs';
import { isSameLogin, hashOf } from './shared-login.service';

const CERTAIN_FOR = 10_000;

/**
 * Keeps one player's data from being shown to the next. Pages and services must store a player's data in a `state`, and
 * pipe their requests for such data through `forThisPlayer()`:
 *
 *     private readonly session = inject(PlayerSession);
 *     readonly coupons = this.session.state<readonly MyBet[]>([]);
 *
 *     read() {
 *       this.http.get<MyBet[]>(url).pipe(this.session.forThisPlayer()).subscribe((list) => this.coupons.set(list));
 *     }
 *
 * When the player changes, `coupons()` is `[]` again, and responses to earlier requests are dropped. To load the next
 * player's data, call `read()` when `isLoggedIn` of `AuthorizationService` emits true.
 *
 * A page that loads its data with `reading()` needs neither `state()` nor `forThisPlayer()`. The page passes the player
 * as `params`. When the player changes, `reading()` drops the old data and loads the new player's:
 *
 *     readonly coupons = reading({ params: () => this.session.player(), read: () => this.http.get<MyBet[]>(url) });
 */
@Service()
export class PlayerSession {
  private readonly changeCount = signal(0);
  private readonly name = signal<string | undefined>(undefined);
  private readonly changes = new Subject<void>();
  private readonly unseenChanges = new Subject<void>();
  private namedAt = 0;

  /**
   * Whether the screen shows anybody as logged in, including a terminal's own account. Only `AuthorizationService` sets
   * this.
   */
  isAnybodyShown = false;

  /**
   * Login of the current player; undefined if nobody is logged in or the user info hasn't arrived yet. To compare
   * players, use `playerHash`.
   */
  readonly player = this.name.asReadonly();
  /** Hash of the player's login. It may be stored on the device to recognise him later. */
  readonly playerHash = computed(() => (this.name() === undefined ? undefined : hashOf(this.name()!)));
  /**
   * Emits when the player on the screen has changed or is no longer logged in. Subscribers must delete the old player's
   * data, or the next player could see them.
   */
  readonly changed$ = this.changes.asObservable();

  /**
   * Emits the player's login each time the server has said who is logged in. Emits undefined for nobody and for a
   * terminal's own account.
   */
  readonly identified$ = new Subject<string | undefined>();
  /**
   * Emits after a logout (even a failed one) and after the restart of a terminal, but not when a session expires.
   * Subscribers then remove what the next player mustn't find, such as the betslip.
   */
  readonly left$ = new Subject<void>();

  /**
   * Emits when the open pages have to reload the player's data, for example because a deposit has gone through after he
   * left the deposit page.
   */
  readonly reloadOpenPages$ = this.unseenChanges.asObservable();

  /** Returns a signal that is reset to `initial` whenever the player changes. */
  state<T>(initial: T): WritableSignal<T> {
    return linkedSignal({ source: this.changeCount, computation: () => initial });
  }

  /**
   * Cancels a read when somebody logs in or out, or when the session expires. The observable then completes without a
   * value, so `firstValueFrom` rejects. Don't use this for commands, because the player must see their result.
   */
  forThisPlayer<T>(): MonoTypeOperatorFunction<T> {
    return takeUntil(this.changes);
  }

  /**
   * Makes the open pages reload the player's data. Called when a command finishes after the player has left the page
   * that sent it.
   */
  reloadOpenPages(): void {
    this.unseenChanges.next();
  }

  /** Whether the server has said within the last ten seconds who is logged in. */
  get isCertain(): boolean {
    return Date.now() - this.namedAt < CERTAIN_FOR;
  }

  /**
   * Clears everything about the previous player. Called only by `AuthorizationService`, when somebody has logged in or
   * out.
   */
  change(player?: string): void {
    this.namedAt = Date.now();
    this.name.set(player);
    this.changeCount.update((changeCount) => changeCount + 1);
    this.changes.next();
  }

  /**
   * Records who is logged in according to the server. Returns whether that is another player than before. Called only
   * by `AuthorizationService`.
   */
  identify(player: string): boolean {
    const isOther = this.player() !== undefined && !isSameLogin(this.player()!, player);
    if (isOther) this.change(player);
    else this.name.set(player);
    this.namedAt = Date.now();
    return isOther;
  }
}
