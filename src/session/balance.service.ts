import { Service, inject } from '@angular/core';
import {
  BehaviorSubject,
  EMPTY,
  ReplaySubject,
  distinctUntilChanged,
  firstValueFrom,
  from,
  share,
  startWith,
  switchMap,
  take,
  tap,
  timer,
} from 'rxjs';
import { environment } from '../environments/environment';
import { ProductType } from '../records/app.enums';
import type { BalanceInfo } from '../records/session.model';
import { HttpUserManagerService } from '../core/requests/http-user-manager.service';
import { VisibilityService } from '../core/live/visibility.service';
import { poll } from '../core/requests/poll';
import { CompulsoryDialogs } from './compulsory-dialogs.service';
import { PlayerSession } from './player-session';

const ADDRESS = `${environment.gatewaysUrl.walletApi}api/user/get-balance/?product_type=${ProductType.sportsbook}`;
const GET_BALANCE_INTERVAL = 10_000;
/** Milliseconds between two checks of the session while the page is hidden. */
const HIDDEN_INTERVAL = 55_000;
/**
 * After a login or a payment the balance is read a few extra times: the wallet shows the change only after some
 * seconds.
 */
const BURST = { maxIntervals: 6, intervalTime: 1_000 };

type LoginState = BehaviorSubject<boolean | undefined>;

/**
 * Reads the player's balance from the wallet. The response may also ask for compulsory dialogs. Pages get the balance
 * from `AuthorizationService`.
 */
@Service()
export class BalanceService {
  private readonly compulsoryDialogs = inject(CompulsoryDialogs);
  private readonly http = inject(HttpUserManagerService);
  private readonly visibility = inject(VisibilityService);
  private readonly session = inject(PlayerSession);

  readonly balanceSource = new ReplaySubject<BalanceInfo | null>(1);
  readonly balance = new BehaviorSubject<number | null | undefined>(undefined);
  readonly bonusBalance = new BehaviorSubject<number | undefined>(undefined);
  readonly bonusPart = new BehaviorSubject<number | undefined>(undefined);
  readonly bonusRealPart = new BehaviorSubject<number | undefined>(undefined);
  readonly currency = new BehaviorSubject<string | undefined>(undefined);
  readonly points = new BehaviorSubject<number | undefined>(undefined);

  /** Simultaneous callers share one request, so that requests don't pile up at a slow server. */
  private readonly reading = this.http.get<BalanceInfo>(ADDRESS, { loadingBar: false }).pipe(
    this.compulsoryDialogs.withRequestOrder(),
    tap((info) => this.take(info)),
    this.session.forThisPlayer(),
    share(),
  );

  constructor() {
    this.session.changed$.pipe(startWith(undefined)).subscribe(() => this.forget());
  }

  /**
   * Calls `read` at once and then at intervals, as long as somebody is logged in. The intervals are longer while the
   * page is hidden.
   */
  poll(isLoggedIn: LoginState, read: (isShown: boolean) => Promise<unknown>): void {
    let readAt = -Infinity;
    const turn = (isShown: boolean) => {
      // A hidden page polls less often, only to keep the session alive. The interval is measured with the clock,
      // because browsers slow down the timers of hidden pages.
      if (!isShown && Date.now() - readAt < HIDDEN_INTERVAL) return EMPTY;
      readAt = Date.now();
      return from(read(isShown));
    };
    const shown = this.visibility.visibilityChange().pipe(distinctUntilChanged());
    isLoggedIn
      .pipe(
        switchMap((isIn) =>
          isIn ? shown.pipe(switchMap((isShown) => poll(GET_BALANCE_INTERVAL, () => turn(isShown)))) : EMPTY,
        ),
      )
      .subscribe();
  }

  /** Calls `read` at once and a few more times in quick succession, even if a call fails. */
  pollQuickly(isLoggedIn: LoginState, read: () => Promise<unknown>): void {
    timer(0, BURST.intervalTime)
      .pipe(take(1 + BURST.maxIntervals))
      .subscribe(() => {
        if (isLoggedIn.value) read().catch(() => undefined);
      });
  }

  read(): Promise<BalanceInfo> {
    return firstValueFrom(this.reading);
  }

  private forget(): void {
    this.balanceSource.next(null);
    this.balance.next(null);
    for (const stream of [this.bonusBalance, this.bonusPart, this.bonusRealPart, this.currency, this.points])
      stream.next(undefined);
  }

  private take(info: BalanceInfo): void {
    // If a response contains no balance, the screen keeps showing the previous one: a zero would frighten the player.
    if (typeof info?.balance !== 'number' || !info.currency) throw new Error('The wallet sent no balance');
    this.balance.next(info.balance);
    this.bonusBalance.next(info.bonus_balance);
    this.bonusPart.next(info.bonus_part);
    this.bonusRealPart.next(info.real_part);
    this.currency.next(info.currency.toUpperCase());
    this.points.next(info.points);
    this.balanceSource.next(info);
    this.compulsoryDialogs.handleBalance(info);
  }
}
