import { Service, inject } from '@angular/core';
import { BehaviorSubject, Subscription, interval } from 'rxjs';
import { ServerClock } from '../../core/requests/server-clock.service';
import { AuthorizationService } from '../../session/authorization.service';

interface ClockTime {
  hours: number;
  minutes: number;
  seconds: number;
}
interface SessionBetsBalance {
  /** Money that the player has bet since he logged in. */
  betsBalance: number;
  currency: string;
}

const SECOND = 1000;

/** Measures how long the player has been logged in, and how much he has bet in that time. */
@Service()
export class SessionTimerService {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly clock = inject(ServerClock);
  private readonly now = new Date(this.clock.now());

  readonly sessionTimeTick$ = new BehaviorSubject<ClockTime>(clockTime(0));
  readonly currentTimeTick$ = new BehaviorSubject<ClockTime>(timeOf(this.now));
  readonly currentDate$ = new BehaviorSubject(dateOf(this.now));
  readonly sessionBetsBalance$ = new BehaviorSubject<SessionBetsBalance>({ betsBalance: 0, currency: '' });

  private subscriptions?: Subscription;
  /** Start of the session in milliseconds: the last login or, until that is known, the call of `start`. */
  private countedFrom = 0;
  private lastLogin?: { text: string; countedFrom: number };

  /**
   * Called repeatedly while somebody is logged in. Only the first call resets the session's time and the amount that
   * was bet.
   */
  start(): void {
    if (this.subscriptions) return;
    this.reset();
    this.subscriptions = new Subscription();
    this.subscriptions.add(
      this.authorizationService.lastLoginAt$.subscribe((text) => {
        if (text) this.countFrom(text);
        this.tick();
      }),
    );
    this.subscriptions.add(interval(SECOND).subscribe(() => this.tick()));
    this.subscriptions.add(
      this.authorizationService.balanceSource.subscribe((info) =>
        this.sessionBetsBalance$.next({
          betsBalance: info?.cash_used_in_session ?? 0,
          currency: (info && this.authorizationService.currency.value) ?? '',
        }),
      ),
    );
  }

  stop(): void {
    this.subscriptions?.unsubscribe();
    this.subscriptions = undefined;
    this.reset();
  }

  /**
   * The session starts at the time of the login. If that time seems to lie in the future because the clocks differ, the
   * session starts now.
   */
  private countFrom(text: string): void {
    const at = Date.parse(text);
    if (Number.isNaN(at)) return;
    if (this.lastLogin?.text !== text) this.lastLogin = { text, countedFrom: Math.min(at, this.clock.now()) };
    this.countedFrom = this.lastLogin.countedFrom;
  }

  private reset(): void {
    this.countedFrom = this.clock.now();
    this.sessionBetsBalance$.next({ ...this.sessionBetsBalance$.value, betsBalance: 0 });
    this.tick();
  }

  /** Reads the clock instead of counting ticks, because a sleeping phone misses some. */
  private tick(): void {
    const now = new Date(this.clock.now());
    // Prevents a negative time if the clock was set back.
    this.sessionTimeTick$.next(clockTime(Math.max(0, now.getTime() - this.countedFrom)));
    this.currentTimeTick$.next(timeOf(now));
    this.currentDate$.next(dateOf(now));
  }
}

function clockTime(duration: number): ClockTime {
  const seconds = Math.floor(duration / SECOND);
  return { hours: Math.floor(seconds / 3600), minutes: Math.floor(seconds / 60) % 60, seconds: seconds % 60 };
}
const timeOf = (date: Date): ClockTime => ({
  hours: date.getHours(),
  minutes: date.getMinutes(),
  seconds: date.getSeconds(),
});
const dateOf = (date: Date): string =>
  [date.getFullYear(), date.getMonth() + 1, date.getDate()].map((part) => String(part).padStart(2, '0')).join('-');
