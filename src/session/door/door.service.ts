import { Service, inject, signal } from '@angular/core';
import {
  BehaviorSubject,
  EMPTY,
  NEVER,
  type Observable,
  Subject,
  catchError,
  defer,
  filter,
  finalize,
  firstValueFrom,
  map,
  of,
  retry,
  switchMap,
  takeUntil,
  tap,
  timeout,
  timer,
} from 'rxjs';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { COMMAND_LIMIT, type Command, type Outcome, outcome } from '../../core/requests/command';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { backoff } from '../../core/requests/backoff';
import { userApiUrls } from '../../core/requests/user-api-urls';
import { PlayerSession } from '../player-session';
import { hashOf } from '../shared-login.service';
import { customerOf, readUserInfo } from '../user-info';
import { throughDoor } from './through-door';
import { type AuthTransition, type Turn, Turns, isPassing } from './turns.service';

/** Milliseconds in which a login's cookie can still arrive after its request was cancelled. */
const COOKIE_LANDS = 500;
/**
 * Pauses between tries to log somebody out: 1 s, 2 s, 4 s, 4 s … They are short, as somebody is waiting at the screen.
 */
const AGAIN = { delay: (_: unknown, attempt: number) => backoff(Math.min(attempt - 1, 2)) };
const UNKNOWN = { state: 'unknown' } as const;

export interface WayIn<Answer> {
  /** The request that logs somebody in, made with the options of `throughDoor`. */
  command: Command<Answer>;
  /**
   * Called when the login's answer was lost but the server has `player` logged in: returns the answer that the server
   * must have sent. Undefined if somebody else was to log in.
   */
  found(player: string): Answer | undefined;
  /**
   * Handles the login's answer, and returns whether the screen now shows a new person. If not, whoever the server has
   * logged in is logged out again.
   */
  onAnswer(answer: Answer): boolean;
}

/**
 * A browser has one session. Every login and logout goes through here, one at a time over all tabs:
 *
 * - A newer login or logout cancels the older one's request. A device's own login gives way to every person's.
 * - If the server has somebody logged in afterwards whom no screen shows, he is logged out.
 * - Until a login or logout is over, no user info reaches the screen, and requests in the name of the player on the
 *   screen wait.
 *
 * All this relies on a new cookie for each login: a login whose answer never arrives logs nobody in on this device.
 */
@Service()
export class Door {
  private readonly http = inject(HttpUserManagerService);
  private readonly turns = inject(Turns);
  private readonly session = inject(PlayerSession);
  private readonly tapShield = inject(TapShieldService);
  private readonly passing = new BehaviorSubject(false);
  private readonly loggingOut = signal(false);
  private readonly logouts = new Subject<boolean>();

  /** Whether somebody is logging in or out, in whichever tab. Emits again with each new login or logout. */
  readonly isPassing$ = this.passing.asObservable();
  /** The player has asked to be logged out, and the server hasn't let him go yet. */
  readonly isLoggingOut = this.loggingOut.asReadonly();
  /** A logout has gone through: the player is out. */
  readonly loggedOut$ = this.logouts.pipe(filter((isOut) => isOut));
  /** All tries to log the player out have failed: he is still logged in. */
  readonly logoutFailed$ = this.logouts.pipe(filter((isOut) => !isOut));

  constructor() {
    this.turns.transition$.subscribe((transition) => this.follow(transition));
    this.turns.abandoned$.subscribe(({ kind, allowedPlayerHash: stays }) =>
      kind === 'out' ? void this.logOut() : this.logOutUnseen(stays),
    );
  }

  get isPassing(): boolean {
    return this.passing.value;
  }

  /** Logs somebody in. Returns undefined if he closes the `dialog` first, whatever the server answers later. */
  async logIn<Answer>(way: WayIn<Answer>, dialog: AbortSignal): Promise<Outcome<Answer> | undefined> {
    if (dialog.aborted) return undefined;
    const stays = this.isLoggingOut() ? undefined : this.session.playerHash();
    const waitForCookie = this.waitForCookie();
    const turn = this.turns.take('in', stays);
    const giveUp = () => void (this.turns.isOurs(turn) && this.logOutUnseen(stays));
    dialog.addEventListener('abort', giveUp);
    const { result, isClear } = await this.pass(turn, waitForCookie, way).catch(() => ({
      result: UNKNOWN,
      isClear: false,
    }));
    // From here on a closed dialog doesn't cancel the login any more: the dialog also closes by itself when the player
    // has been logged in.
    dialog.removeEventListener('abort', giveUp);
    if (dialog.aborted) return undefined;
    this.tapShield.guard();
    if (!this.turns.isOurs(turn)) return UNKNOWN;
    if (result.state === 'done' ? way.onAnswer(result.answer) : isClear) this.turns.end(turn);
    else this.logOutUnseen(stays, result.state === 'done' ? of(0) : undefined);
    return result;
  }

  /** Logs the player out, and returns whether nobody is logged in any more. */
  logOut(): Promise<boolean> {
    const isOut = firstValueFrom(this.logouts);
    const waitForCookie = this.waitForCookie();
    const turn = this.turns.take('out');
    const aTry = this.sendLogout(turn).pipe(catchError(() => this.whoIsThere().pipe(tap(expectNobody))));
    const tries = waitForCookie.pipe(
      switchMap(() => aTry.pipe(retry(AGAIN))),
      map(() => true),
      timeout({ first: COMMAND_LIMIT, with: () => of(false) }),
    );
    tries.pipe(takeUntil(turn.over$)).subscribe((isLetGo) => {
      if (!this.turns.isOurs(turn)) return;
      // The screen shows the logout at once. `tidy` makes sure that the server has logged the player out: a gateway may
      // have answered in its place.
      if (isLetGo) this.logOutUnseen(undefined, of(0));
      else this.turns.end(turn, 'stayed');
      // The player's betslip is cleared after a failed logout, too: he meant to leave.
      this.session.left$.next();
    });
    return isOut;
  }

  /** Logs out somebody whom the server still has logged in and the screen must not show. */
  logOutUnseenUser(): void {
    this.logOutUnseen(undefined);
  }

  /** Sends a device's own login. Completes without a value if a person is logging in or out, or begins to. */
  logDeviceIn<T>(login: Observable<T>): Observable<T> {
    return defer(() => {
      if (this.isPassing) return EMPTY;
      const turn = this.turns.take('device');
      return login.pipe(
        takeUntil(turn.over$),
        filter(() => this.turns.isOurs(turn)),
        finalize(() => this.turns.end(turn)),
      );
    });
  }

  /**
   * Asks the server who is logged in, without showing him on the screen. The answer also renews the session's token, as
   * every user info does.
   */
  whoIsThere(): Observable<string | undefined> {
    return readUserInfo(this.http, throughDoor()).pipe(map(customerOf));
  }

  /**
   * Sends a login and finds out how it has ended. `isClear`: the server has said that this login has logged nobody in.
   */
  private async pass<Answer>(
    turn: Turn,
    waitForCookie: Observable<unknown>,
    way: WayIn<Answer>,
  ): Promise<{ result: Outcome<Answer>; isClear: boolean }> {
    const { allowedPlayerHash: stays } = turn.transition;
    // First the server logs out a player whom no screen shows: otherwise his session would be mistaken for this login's
    // success.
    await turn.step(waitForCookie.pipe(switchMap(() => this.endUnseen(turn))));
    const result = await turn.step(outcome(way.command, () => this.turns.isOurs(turn)));
    if (result.state === 'done') return { result, isClear: false };
    if (result.state === 'unknown') await turn.step(timer(COOKIE_LANDS));
    try {
      const unseen = await turn.step(this.findUnseen(stays).pipe(retry({ count: 2, delay: 1_000 })));
      const answer = unseen === undefined ? undefined : way.found(unseen);
      return { result: answer === undefined ? result : { state: 'done', answer }, isClear: unseen === undefined };
    } catch {
      return { result, isClear: false };
    }
  }

  /**
   * Logs out a player who is still logged in at the server though no screen shows him. `stays` is the login hash of a
   * player who may remain. Retries until the server has answered, or somebody else logs in or out.
   */
  private logOutUnseen(stays: string | undefined, waitForCookie = this.waitForCookie()): void {
    const turn = this.turns.take('tidy', stays);
    waitForCookie
      .pipe(
        switchMap(() => this.endUnseen(turn).pipe(retry(AGAIN))),
        takeUntil(turn.over$),
      )
      .subscribe(() => this.turns.end(turn));
  }

  /**
   * The next turn may cancel a login whose cookie can still arrive: this waits for that cookie. To be called before the
   * turn is taken.
   */
  private waitForCookie(): Observable<unknown> {
    const transition = this.turns.transition$.value;
    return transition && transition.kind !== 'stayed' ? timer(COOKIE_LANDS) : of(0);
  }

  private findUnseen(stays?: string): Observable<string | undefined> {
    return this.whoIsThere().pipe(map((player) => (player && hashOf(player) === stays ? undefined : player)));
  }

  /** Has the server log out a player whom no screen shows. Fails if such a player is still logged in afterwards. */
  private endUnseen(turn: Turn): Observable<unknown> {
    const { allowedPlayerHash: stays } = turn.transition;
    const end = this.sendLogout(turn).pipe(
      switchMap(() => this.findUnseen(stays)),
      tap(expectNobody),
    );
    return this.findUnseen(stays).pipe(switchMap((unseen) => (unseen === undefined ? of(undefined) : end)));
  }

  /**
   * Sends a logout. It needs no idempotency key, as two logouts do the same as one. The turn is checked just before, as
   * a tab that was suspended may run its timers before it learns that its turn is over.
   */
  private sendLogout(turn: Turn): Observable<unknown> {
    return defer(() => (this.turns.isOurs(turn) ? this.http.get(userApiUrls.logout, throughDoor()) : NEVER));
  }

  /**
   * A tab learns only from the shared `AuthTransition` whether somebody is logging in or out, and how a logout has
   * ended.
   */
  private follow(transition?: AuthTransition): void {
    const wasPassing = this.isPassing;
    if (isPassing(transition)) this.passing.next(true);
    if (this.isLoggingOut() && transition?.kind !== 'out') this.logouts.next(transition?.kind !== 'stayed');
    this.loggingOut.set(transition?.kind === 'out');
    if (wasPassing && !isPassing(transition)) this.passing.next(false);
  }
}

function expectNobody(player: string | undefined): void {
  if (player !== undefined) throw new Error('Somebody is still logged in');
}
