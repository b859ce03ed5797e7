import type { HttpResponse } from '@angular/common/http';
import { Service, computed, inject } from '@angular/core';
import { BehaviorSubject, type Observable, firstValueFrom, map, tap } from 'rxjs';
import { WebsocketService } from '../../core/live/websocket.service';
import { SnackContentEnum, SnackbarService } from '../../core/messages/snackbar.service';
import { TapShieldService } from '../../core/page/tap-shield.service';
import type { Command } from '../../core/requests/command';
import { BaseApiService } from '../../core/sportsbook/base-api.service';
import { CashoutType } from '../../records/account.enums';
import type { MyBet } from '../../records/my-bet.model';
import type { EarlyCashoutValue } from '../../records/offer-updates.model';
import { PlayerSession } from '../../session/player-session';
import { isCashedOut, isCoupon, isOpen } from '../coupon/coupon';

export interface EarlyCashoutRefusal {
  title?: string;
  detail?: string;
}

/** A coupon in the player's list. Its marks tell whether the early cash-out offer has just risen or fallen. */
export interface ListedBet extends MyBet {
  earlyAmountIncreased?: boolean;
  earlyAmountDecreased?: boolean;
}

/** Loads the player's coupons and cashes them out early. The list is loaded in blocks of several pages. */
@Service()
export class MyBetsService extends BaseApiService {
  private readonly session = inject(PlayerSession);
  private readonly snackbar = inject(SnackbarService);
  private readonly tapShield = inject(TapShieldService);

  /** Number of the player's coupons that can be cashed out early. Null until it is loaded. */
  readonly earlyCashoutCount$ = new BehaviorSubject<number | null>(null);

  /** Status that the list of coupons is filtered by. Empty for all coupons. */
  readonly status = this.session.state('');
  /**
   * The column that the list of coupons is sorted by: an array with its name, or an empty array for the default order.
   * A leading "-" means descending order.
   */
  readonly sortByValues = this.session.state<readonly string[]>([]);
  dateFrom = '';
  dateTo = '';

  /** The loaded rows of the list of coupons. They are enough for several pages. */
  readonly myBets = this.session.state<readonly ListedBet[]>([]);
  /** Index of the visible page of the list of coupons. The first page has index 0. */
  readonly currentPage = this.session.state(0);
  readonly pagedMyBets = computed(() => {
    const first = (this.currentPage() % (this.pagesPerRange ?? 1)) * (this.itemsPerPage ?? 0);
    return this.myBets().slice(first, first + (this.itemsPerPage ?? 0));
  });
  readonly isLoading = this.session.state(false);
  readonly hasFailed = this.session.state(false);

  /** The coupon whose page was opened last. */
  readonly myBet = this.session.state<MyBet | undefined>(undefined);

  /** Code of the last scanned ticket. The scan proves that the customer has the ticket in hand. */
  readonly scannedTicket = this.session.state('');
  /**
   * When `scannedTicket` was scanned, as returned by `Date.now()`. An old scan doesn't count, because the customer may
   * have left the terminal since.
   */
  scannedAt = 0;

  /** Counts the reads of the list of coupons, so that the responses to outdated reads can be ignored. */
  private turn = 0;

  constructor() {
    super();
    this.url += this.betslipUrl;
    inject(WebsocketService).myBet$.subscribe((offer) => this.takeOffer(offer));
    this.session.changed$.subscribe(() => {
      this.turn++;
      this.rangeOffset = undefined;
      this.totalItemsCount = 0;
      this.earlyCashoutCount$.next(null);
    });
  }

  /** Whether the list of coupons is loaded and up to date. */
  get isLoaded(): boolean {
    return this.rangeOffset !== undefined && !this.isDirty;
  }

  /** Shows the first page of the list of coupons. `reload` forces a new read. */
  getAll(reload = false): Promise<void> {
    if (reload) this.isDirty = true;
    return this.getPage(0);
  }

  /** Loads and shows a page of the list of coupons. If this page no longer exists, the last page is shown. */
  async open(page: number): Promise<void> {
    this.isDirty = true;
    await this.getPage(page);
    if (page && this.currentPage() === page && !this.pagedMyBets().length) await this.getPage(this.lastPage);
  }

  changeStatus(status: string): Promise<void> {
    // The old coupons must not appear under the new status's tab.
    if (status !== this.status()) {
      this.myBets.set([]);
      this.totalItemsCount = 0;
    }
    this.status.set(status);
    return this.getAll(true);
  }

  async sortBy(key: string): Promise<void> {
    const before = this.sortByValues();
    const wanted = [key];
    this.sortByValues.set(wanted);
    await this.getAll(true);
    // If the read has failed, the rows are still in their old order. The column headers must show that order.
    if (this.hasFailed() && this.sortByValues() === wanted) this.sortByValues.set(before);
  }

  async getPage(page: number): Promise<void> {
    const turn = ++this.turn;
    this.isLoading.set(true);
    this.hasFailed.set(false);
    try {
      const answer = await this.readPage(page, [...this.myBets()], (range) => this.getData(range), dropBroken);
      if (!answer || turn !== this.turn) return;
      this.tapShield.guard();
      this.myBets.set(answer.block.map(withoutMarks));
      this.currentPage.set(page);
    } catch {
      if (turn !== this.turn) return;
      this.hasFailed.set(true);
      this.snackbar.show({ content: SnackContentEnum.CONNECTION_PROBLEM });
    }
    this.isLoading.set(false);
  }

  /**
   * Reloads the list of coupons in the background. Failures aren't shown. If the player opens another page in the
   * meantime, the result is ignored.
   */
  async refresh(): Promise<void> {
    if (this.isLoading()) return;
    const turn = ++this.turn;
    const page = this.currentPage();
    this.setRangeOffset(page);
    const answer = await firstValueFrom(this.getData(this.getRangeValue())).catch(() => undefined);
    if (turn !== this.turn || !Array.isArray(answer?.body)) return;
    dropBroken(answer.body);
    this.getTotalItemsCount(answer.headers);
    this.rangeOffset = Math.floor(page / this.pagesPerRange!);
    this.isDirty = false;
    this.hasFailed.set(false);
    this.tapShield.guard();
    this.myBets.set(answer.body);
    // The list may have become shorter, so that the visible page no longer exists.
    if (page && !this.pagedMyBets().length) await this.getPage(this.lastPage);
  }

  /** Called when the animation for a coupon's changed cash-out offer has ended. */
  clearMarks(id: number): void {
    this.myBets.update((bets) => bets.map((bet) => (bet.id === id ? withoutMarks(bet) : bet)));
  }

  /** Emits the coupon with this code. If there is none, the emitted object has no `id`. */
  getDataByUuid(uuid: string): Observable<Partial<MyBet>> {
    const address = `${this.url}details/${encodeURIComponent(uuid)}`;
    return this.http
      .get<Partial<MyBet> | null>(address, { headers: this.headers, withCredentials: true })
      .pipe(map((answer) => answer ?? {}));
  }

  /** Cashes the coupon out early. The sportsbook refuses if this amount is no longer valid. */
  earlyCashout(uuid: string, amount: number): Command<MyBet, EarlyCashoutRefusal> {
    const body = { cashout_type: CashoutType.CURRENT_SESSION, early_amount: amount };
    return this.putAsCommand(`${this.url}cashout/${encodeURIComponent(uuid)}`, body, {
      read: (answer) => (isCoupon(answer) && !isOpen(answer) ? answer : undefined),
    });
  }

  /** Emits the coupon if it has been cashed out early, and undefined if it hasn't. */
  findCashedOut(uuid: string): Observable<MyBet | undefined> {
    return this.getDataByUuid(uuid).pipe(
      map((coupon) => {
        if (!isCoupon(coupon)) throw new Error('The sportsbook sent half a coupon');
        return isCashedOut(coupon) ? coupon : undefined;
      }),
    );
  }

  earlyCashoutInfo(): Observable<number> {
    return this.http.get<{ count: number }>(`${this.url}cashout/early/info`, { withCredentials: true }).pipe(
      this.session.forThisPlayer(),
      map(({ count }) => count),
      tap((count) => this.earlyCashoutCount$.next(count)),
    );
  }

  private get lastPage(): number {
    return Math.max(0, Math.ceil(this.totalItemsCount / this.itemsPerPage!) - 1);
  }

  private getData(range: string): Observable<HttpResponse<ListedBet[]>> {
    const query = {
      date_from: this.dateFrom,
      date_to: this.dateTo,
      status: this.status(),
      sort: this.sortByValues().join(','),
    };
    const params = Object.fromEntries(Object.entries(query).filter(([, value]) => value));
    const headers = this.headers.set('Range', range);
    return this.http
      .get<ListedBet[]>(this.url, { headers, params, observe: 'response', withCredentials: true })
      .pipe(this.session.forThisPlayer());
  }

  private takeOffer({ betslipId, value, active }: EarlyCashoutValue): void {
    const bet = this.myBets().find(({ id }) => id === betslipId);
    // A cash-out offer may arrive after the coupon has been settled. Such an offer is ignored.
    if (!bet || !isOpen(bet)) return;
    const before = this.pagedMyBets().includes(bet) ? bet.earlyAmount : undefined;
    const offered: ListedBet = {
      ...bet,
      active,
      earlyAmount: value,
      earlyAmountIncreased: !!before && before < value,
      earlyAmountDecreased: !!before && before > value,
    };
    this.myBets.update((bets) => bets.map((one) => (one === bet ? offered : one)));
  }
}

const withoutMarks = (bet: ListedBet): ListedBet =>
  bet.earlyAmountIncreased || bet.earlyAmountDecreased
    ? { ...bet, earlyAmountIncreased: false, earlyAmountDecreased: false }
    : bet;

/** Drops malformed coupons. A single one would keep the whole list from rendering. */
function dropBroken(bets: ListedBet[]): void {
  bets.splice(0, bets.length, ...bets.filter(isCoupon));
}
