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
import { COMMAND_TIMEOUT, type Command, type Outcome, outcome } from '../../core/requests/command';
import { HttpUserManagerService } from '../../core/requests/http-user-manager.service';
import { backoff } from '../../core/requests/backoff';
import { userApiUrls } from '../../core/requests/user-api-urls';
import { PlayerSession } from '../player-session';
import { hashOf } from '../shared-login.service';
import { customerOf, readUserInfo } from '../user-info';
import { throughDoor } from './through-door';
import { type AuthTransition, type Turn, Turns, isInProgress } from './turns.service';

/** Milliseconds during which a login's cookie can still arrive after its request was cancelled. */
const COOKIE_LANDS = 500;
/**
 * Pauses between tries to log somebody out: 1 s, 2 s, 4 s, 4 s … They are short, as somebody is waiting at the screen.
 */
const AGAIN = { delay: (_: unknown, attempt: number) => backoff(Math.min(attempt - 1, 2)) };
const UNKNOWN = { state: 'unknown' } as const;

export interface WayIn<Answer> {
  /** The request that logs somebody in. It must be sent with the options of `throughDoor()`. */
  command: Command<Answer>;
  /**
   * Called if no response has confirmed the login, but the server says that `player` is logged in. Returns a
   * replacement for the missing response, or undefined if the login was for a different player.
   */
  found(player: string): Answer | undefined;
  /**
   * Handles the login's response. Returns whether the person is now shown as logged in. If not, `Door` logs out whoever
   * the server may have logged in.
   */
  onAnswer(answer: Answer): boolean;
}

/**
 * All tabs of a browser share one session. So every login and logout goes through this service, which lets only one
 * happen at a time across all tabs:
 *
 * - A new login or logout cancels the one in progress. A device's own login never cancels a person's.
 * - If somebody is logged in on the server after a login or logout, but the screen doesn't show him, the app logs him
 *   out.
 * - During a login or logout the player on the screen stays the same, and his requests wait.
 *
 * The server must send a new cookie with each login. If the server reused the old cookie, a cancelled login could still
 * log somebody in later.
 */
@Service()
export class Door {
  private readonly http = inject(HttpUserManagerService);
  private readonly turns = inject(Turns);
  private readonly session = inject(PlayerSession);
  private readonly tapShield = inject(TapShieldService);
  private readonly busy = new BehaviorSubject(false);
  private readonly loggingOut = signal(false);
  private readonly logouts = new Subject<boolean>();

  /** Whether somebody is logging in or out in any tab. Emits true again with each new login or logout. */
  readonly isBusy$ = this.busy.asObservable();
  /** Whether a logout is in progress: the player has asked for it, and the server hasn't confirmed it yet. */
  readonly isLoggingOut = this.loggingOut.asReadonly();
  readonly loggedOut$ = this.logouts.pipe(filter((isOut) => isOut));
  /** Emits when every attempt to log the player out has failed: he is still logged in. */
  readonly logoutFailed$ = this.logouts.pipe(filter((isOut) => !isOut));

  constructor() {
    this.turns.transition$.subscribe((transition) => this.follow(transition));
    this.turns.abandoned$.subscribe(({ kind, stays }) =>
      kind === 'out' ? void this.logOut() : this.logOutUnseen(stays),
    );
  }

  get isBusy(): boolean {
    return this.busy.value;
  }

  /**
   * Logs somebody in. `dialog` is aborted when the login dialog closes. If it closes before the login has finished, the
   * login is cancelled and this returns undefined.
   */
  async logIn<Answer>(way: WayIn<Answer>, dialog: AbortSignal): Promise<Outcome<Answer> | undefined> {
    if (dialog.aborted) return undefined;
    const allowedPlayerHash = this.isLoggingOut() ? undefined : this.session.playerHash();
    const waitForCookie = this.waitForCookie();
    const turn = this.turns.take('in', allowedPlayerHash);
    const giveUp = () => void (this.turns.isOurs(turn) && this.logOutUnseen(allowedPlayerHash));
    dialog.addEventListener('abort', giveUp);
    const { result, hasFailed } = await this.pass(turn, waitForCookie, way).catch(() => ({
      result: UNKNOWN,
      hasFailed: false,
    }));
    // From here on, closing the dialog must not cancel the login, because the dialog also closes by itself after a
    // successful login.
    dialog.removeEventListener('abort', giveUp);
    if (dialog.aborted) return undefined;
    this.tapShield.guard();
    if (!this.turns.isOurs(turn)) return UNKNOWN;
    if (result.state === 'done' ? way.onAnswer(result.answer) : hasFailed) this.turns.end(turn);
    else this.logOutUnseen(allowedPlayerHash, result.state === 'done' ? of(0) : undefined);
    return result;
  }

  /** Logs the player out. Returns whether this has succeeded. */
  logOut(): Promise<boolean> {
    const isOut = firstValueFrom(this.logouts);
    const waitForCookie = this.waitForCookie();
    const turn = this.turns.take('out');
    const aTry = this.sendLogout(turn).pipe(catchError(() => this.whoIsThere().pipe(tap(expectNobody))));
    const tries = waitForCookie.pipe(
      switchMap(() => aTry.pipe(retry(AGAIN))),
      map(() => true),
      timeout({ first: COMMAND_TIMEOUT, with: () => of(false) }),
    );
    tries.pipe(takeUntil(turn.over$)).subscribe((isLoggedOut) => {
      if (!this.turns.isOurs(turn)) return;
      // A gateway may have answered the logout request instead of the server, so the player could still be logged in.
      // `logOutUnseen` checks this with the server and logs him out if necessary.
      if (isLoggedOut) this.logOutUnseen(undefined, of(0));
      else this.turns.end(turn, 'stayed');
      // This clears the player's betslip, even after a failed logout: he meant to leave.
      this.session.left$.next();
    });
    return isOut;
  }

  /** Logs out an account that is still logged in on the server although the screen shows nobody as logged in. */
  logOutUnseenUser(): void {
    this.logOutUnseen(undefined);
  }

  /**
   * Sends a device's own login. If a person is logging in or out, or starts to, the device's login is cancelled and the
   * observable completes without a value.
   */
  logDeviceIn<T>(login: Observable<T>): Observable<T> {
    return defer(() => {
      if (this.isBusy) return EMPTY;
      const turn = this.turns.take('device');
      return login.pipe(
        takeUntil(turn.over$),
        filter(() => this.turns.isOurs(turn)),
        finalize(() => this.turns.end(turn)),
      );
    });
  }

  /**
   * Asks the server who is logged in, without changing what the screen shows. The response also renews the CSRF token.
   */
  whoIsThere(): Observable<string | undefined> {
    return readUserInfo(this.http, throughDoor()).pipe(map(customerOf));
  }

  /**
   * Sends a login and finds out whether it has succeeded. `hasFailed` is true only if the server has confirmed that
   * this login has logged nobody in. A refusal alone doesn't confirm this.
   */
  private async pass<Answer>(
    turn: Turn,
    waitForCookie: Observable<unknown>,
    way: WayIn<Answer>,
  ): Promise<{ result: Outcome<Answer>; hasFailed: boolean }> {
    const { stays: allowedPlayerHash } = turn.transition;
    // Before a login, the app logs out any former player who is still logged in on the server. Otherwise, if the
    // response to the new login were lost, the app would ask the server who is logged in, and could open the former
    // player's account.
    await turn.step(waitForCookie.pipe(switchMap(() => this.endUnseen(turn))));
    const result = await turn.step(outcome(way.command, () => this.turns.isOurs(turn)));
    if (result.state === 'done') return { result, hasFailed: false };
    if (result.state === 'unknown') await turn.step(timer(COOKIE_LANDS));
    try {
      const unseen = await turn.step(this.findUnseen(allowedPlayerHash).pipe(retry({ count: 2, delay: 1_000 })));
      const answer = unseen === undefined ? undefined : way.found(unseen);
      return { result: answer === undefined ? result : { state: 'done', answer }, hasFailed: unseen === undefined };
    } catch {
      return { result, hasFailed: false };
    }
  }

  /**
   * Logs out anybody who is logged in on the server but not shown on the screen, except the player with the hash
   * `allowedPlayerHash`. Retries until this has succeeded or another login or logout starts.
   */
  private logOutUnseen(allowedPlayerHash: string | undefined, waitForCookie = this.waitForCookie()): void {
    const turn = this.turns.take('tidy', allowedPlayerHash);
    waitForCookie
      .pipe(
        switchMap(() => this.endUnseen(turn).pipe(retry(AGAIN))),
        takeUntil(turn.over$),
      )
      .subscribe(() => this.turns.end(turn));
  }

  /**
   * Waits until a cancelled login can no longer set its cookie. Call this before `turns.take()`, which overwrites the
   * information about that login.
   */
  private waitForCookie(): Observable<unknown> {
    const transition = this.turns.transition$.value;
    return transition && transition.kind !== 'stayed' ? timer(COOKIE_LANDS) : of(0);
  }

  private findUnseen(allowedPlayerHash?: string): Observable<string | undefined> {
    return this.whoIsThere().pipe(
      map((player) => (player && hashOf(player) === allowedPlayerHash ? undefined : player)),
    );
  }

  /**
   * If somebody other than the player on the screen is logged in on the server, logs him out. Fails if he is still
   * logged in afterwards.
   */
  private endUnseen(turn: Turn): Observable<unknown> {
    const { stays: allowedPlayerHash } = turn.transition;
    const end = this.sendLogout(turn).pipe(
      switchMap(() => this.findUnseen(allowedPlayerHash)),
      tap(expectNobody),
    );
    return this.findUnseen(allowedPlayerHash).pipe(switchMap((unseen) => (unseen === undefined ? of(undefined) : end)));
  }

  /**
   * Checks first whether another tab has started a login in the meantime. A logout that is sent too late would end the
   * new player's session.
   */
  private sendLogout(turn: Turn): Observable<unknown> {
    return defer(() => (this.turns.isOurs(turn) ? this.http.get(userApiUrls.logout, throughDoor()) : NEVER));
  }

  /**
   * Updates this tab from the stored `AuthTransition`, which all tabs share. It says whether somebody is logging in or
   * out, and how a logout has ended.
   */
  private follow(transition?: AuthTransition): void {
    const wasBusy = this.isBusy;
    if (isInProgress(transition)) this.busy.next(true);
    if (this.isLoggingOut() && transition?.kind !== 'out') this.logouts.next(transition?.kind !== 'stayed');
    this.loggingOut.set(transition?.kind === 'out');
    if (wasBusy && !isInProgress(transition)) this.busy.next(false);
  }
}

function expectNobody(player: string | undefined): void {
  if (player !== undefined) throw new Error('Somebody is still logged in');
}
