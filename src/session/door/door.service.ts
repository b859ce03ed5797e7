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
import { patience } from '../../core/requests/patience';
import { userApiUrls } from '../../core/requests/user-api-urls';
import { PlayerSession } from '../player-session';
import { markOf } from '../shared-login.service';
import { customerOf, readUserInfo } from '../user-info';
import { throughDoor } from './through-door';
import { type Mark, type Turn, Turns, isPassage } from './turns.service';

/** A cookie can land just after its request was taken back. */
const COOKIE_LANDS = 500;
/** Somebody stands there and waits: 1 s, 2 s, 4 s, 4 s … */
const AGAIN = { delay: (_: unknown, attempt: number) => patience(Math.min(attempt - 1, 2)) };
const UNKNOWN = { state: 'unknown' } as const;

export interface WayIn<Answer> {
  /** Made with the options of `throughDoor`. */
  command: Command<Answer>;
  /** The answer that was lost, now that the server has this player; undefined if he isn't who was meant. */
  found(player: string): Answer | undefined;
  /** Acts on the answer, and says whether the screen shows a new person by it. Anybody else is logged out. */
  admit(answer: Answer): boolean;
}

/**
 * A browser has one session. Whatever changes who is in it passes here, one at a time over all tabs:
 *
 * - A newer passage takes back the older one's request. A device's own login gives way to every person's.
 * - Whoever the server has logged in after a passage, and no screen shows, is logged out.
 * - Meanwhile no user info reaches the screen, and what is asked in the name of its player waits.
 *
 * It rests on each login getting a new cookie: one whose answer never arrives logs nobody in on this device.
 */
@Service()
export class Door {
  private readonly http = inject(HttpUserManagerService);
  private readonly turns = inject(Turns);
  private readonly session = inject(PlayerSession);
  private readonly tapShield = inject(TapShieldService);
  private readonly passing = new BehaviorSubject(false);
  private readonly leaving = signal(false);
  private readonly logouts = new Subject<boolean>();

  /** Whether somebody is passing, in whichever tab. Says so again with each new passage. */
  readonly isPassing$ = this.passing.asObservable();
  /** The player has asked to be logged out, and the server hasn't let him go yet. */
  readonly isLeaving = this.leaving.asReadonly();
  /** He is out. */
  readonly left$ = this.logouts.pipe(filter((isOut) => isOut));
  /** All tries have failed: he is still logged in. */
  readonly stayed$ = this.logouts.pipe(filter((isOut) => !isOut));

  constructor() {
    this.turns.mark$.subscribe((mark) => this.follow(mark));
    this.turns.abandoned$.subscribe(({ kind, stays }) => (kind === 'out' ? void this.leave() : this.tidy(stays)));
  }

  get isPassing(): boolean {
    return this.passing.value;
  }

  /** Gives nothing once the dialog that asks is closed: that means no, whatever the server says afterwards. */
  async comeIn<Answer>(way: WayIn<Answer>, dialog: AbortSignal): Promise<Outcome<Answer> | undefined> {
    if (dialog.aborted) return undefined;
    const stays = this.isLeaving() ? undefined : this.session.mark();
    const calm = this.calm();
    const turn = this.turns.take('in', stays);
    const giveUp = () => void (this.turns.isOurs(turn) && this.tidy(stays));
    dialog.addEventListener('abort', giveUp);
    const { result, isClear } = await this.pass(turn, calm, way).catch(() => ({ result: UNKNOWN, isClear: false }));
    // The dialog of one who is let in closes by itself.
    dialog.removeEventListener('abort', giveUp);
    if (dialog.aborted) return undefined;
    this.tapShield.guard();
    if (!this.turns.isOurs(turn)) return UNKNOWN;
    if (result.state === 'done' ? way.admit(result.answer) : isClear) this.turns.end(turn);
    else this.tidy(stays, result.state === 'done' ? of(0) : undefined);
    return result;
  }

  /** Whether nobody is logged in any more. */
  leave(): Promise<boolean> {
    const isOut = firstValueFrom(this.logouts);
    const calm = this.calm();
    const turn = this.turns.take('out');
    const aTry = this.sendLogout(turn).pipe(catchError(() => this.whoIsThere().pipe(tap(expectNobody))));
    const tries = calm.pipe(
      switchMap(() => aTry.pipe(retry(AGAIN))),
      map(() => true),
      timeout({ first: COMMAND_LIMIT, with: () => of(false) }),
    );
    tries.pipe(takeUntil(turn.over$)).subscribe((isLetGo) => {
      if (!this.turns.isOurs(turn)) return;
      // The screen changes at once, but a gateway may have answered in the server's place.
      if (isLetGo) this.tidy(undefined, of(0));
      else this.turns.end(turn, 'stayed');
      // After a failed logout, too: he meant to go, so his betslip goes.
      this.session.left$.next();
    });
    return isOut;
  }

  /** For one who was found logged in and must not be shown. */
  showOut(): void {
    this.tidy(undefined);
  }

  /** Ends without a value where a person is passing, or comes meanwhile. */
  letDeviceIn<T>(login: Observable<T>): Observable<T> {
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

  /** The screen stays as it is. Brings the session's token along, as every user info does. */
  whoIsThere(): Observable<string | undefined> {
    return readUserInfo(this.http, throughDoor()).pipe(map(customerOf));
  }

  /** `isClear`: the server has said that nobody has come in. */
  private async pass<Answer>(
    turn: Turn,
    calm: Observable<unknown>,
    way: WayIn<Answer>,
  ): Promise<{ result: Outcome<Answer>; isClear: boolean }> {
    const { stays } = turn.mark;
    // Whoever is there unseen would pass for this login's success.
    await turn.step(calm.pipe(switchMap(() => this.endUnseen(turn))));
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

  /** Goes on until the server has answered, or the next person takes over. */
  private tidy(stays: string | undefined, calm = this.calm()): void {
    const turn = this.turns.take('tidy', stays);
    calm
      .pipe(
        switchMap(() => this.endUnseen(turn).pipe(retry(AGAIN))),
        takeUntil(turn.over$),
      )
      .subscribe(() => this.turns.end(turn));
  }

  /** To be asked before a turn is taken: waits for what the one before it may still bring. */
  private calm(): Observable<unknown> {
    const mark = this.turns.mark$.value;
    return mark && mark.kind !== 'stayed' ? timer(COOKIE_LANDS) : of(0);
  }

  private findUnseen(stays?: string): Observable<string | undefined> {
    return this.whoIsThere().pipe(map((player) => (player && markOf(player) === stays ? undefined : player)));
  }

  /** Fails where he is still there afterwards. */
  private endUnseen(turn: Turn): Observable<unknown> {
    const { stays } = turn.mark;
    const end = this.sendLogout(turn).pipe(
      switchMap(() => this.findUnseen(stays)),
      tap(expectNobody),
    );
    return this.findUnseen(stays).pipe(switchMap((unseen) => (unseen === undefined ? of(undefined) : end)));
  }

  /** Needs no key: twice is the same as once. The timers of a tab that wakes may run before it hears that its turn is over. */
  private sendLogout(turn: Turn): Observable<unknown> {
    return defer(() => (this.turns.isOurs(turn) ? this.http.get(userApiUrls.logout, throughDoor()) : NEVER));
  }

  /** Every tab learns from the marks alone how a logout has ended. */
  private follow(mark?: Mark): void {
    const wasPassing = this.isPassing;
    if (isPassage(mark)) this.passing.next(true);
    if (this.isLeaving() && mark?.kind !== 'out') this.logouts.next(mark?.kind !== 'stayed');
    this.leaving.set(mark?.kind === 'out');
    if (wasPassing && !isPassage(mark)) this.passing.next(false);
  }
}

function expectNobody(player: string | undefined): void {
  if (player !== undefined) throw new Error('Somebody is still logged in');
}
