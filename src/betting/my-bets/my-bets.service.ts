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

/** Why an early cash-out was refused. */
export interface EarlyCashoutRefusal {
  title?: string;
  detail?: string;
}

/** A coupon in the player's list, marked if its early cash-out offer has just risen or fallen. */
export interface ListedBet extends MyBet {
  earlyAmountIncreased?: boolean;
  earlyAmountDecreased?: boolean;
}

/**
 * Reads placed coupons and cashes them out early. It holds a block of rows of the player's list, and cuts the pages out
 * of it.
 */
@Service()
export class MyBetsService extends BaseApiService {
  private readonly session = inject(PlayerSession);
  private readonly snackbar = inject(SnackbarService);
  private readonly tapShield = inject(TapShieldService);

  /** How many of the player's coupons can be cashed out early; null until that is known. */
  readonly earlyCashoutCount$ = new BehaviorSubject<number | null>(null);

  /**
   * The coupon status that the player's list is filtered by; empty for all coupons. Like the sorting, it is kept when
   * the player leaves the list.
   */
  readonly status = this.session.state('');
  /** Name of the column that the list of coupons is sorted by, with "-" before it for descending order; at most one. */
  readonly sortByValues = this.session.state<readonly string[]>([]);
  dateFrom = '';
  dateTo = '';

  /** The loaded rows of the player's list of coupons: a block of several pages. */
  readonly myBets = this.session.state<readonly ListedBet[]>([]);
  /** Index of the page that the list of coupons shows, from 0. */
  readonly currentPage = this.session.state(0);
  readonly pagedMyBets = computed(() => {
    const first = (this.currentPage() % (this.pagesPerRange ?? 1)) * (this.itemsPerPage ?? 0);
    return this.myBets().slice(first, first + (this.itemsPerPage ?? 0));
  });
  readonly isLoading = this.session.state(false);
  readonly hasFailed = this.session.state(false);

  /** The coupon whose page was opened last. */
  readonly myBet = this.session.state<MyBet | undefined>(undefined);

  /** Code of the ticket that was scanned last: whoever is here has it in his hand. */
  readonly scannedTicket = this.session.state('');
  /** When the ticket `inHand` was scanned: at a terminal its bearer may have gone since. */
  scannedAt = 0;

  /** Number of the latest read of the list of coupons. Answers to earlier reads are dropped. */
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

  /** Whether the list of coupons has been read and is up to date, even if it is empty. */
  get isLoaded(): boolean {
    return this.rangeOffset !== undefined && !this.isDirty;
  }

  /** Shows the first page of the list of coupons, and reloads it if `reload` is set. */
  getAll(reload = false): Promise<void> {
    if (reload) this.isDirty = true;
    return this.getPage(0);
  }

  /** Reads and shows a page of the list of coupons, or the last one if the list has become shorter. */
  async open(page: number): Promise<void> {
    this.isDirty = true;
    await this.getPage(page);
    if (page && this.currentPage() === page && !this.pagedMyBets().length) await this.getPage(this.lastPage);
  }

  changeStatus(status: string): Promise<void> {
    // Coupons with the previous status must not appear under the new status's tab.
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
    // After a failed read the rows on screen are still in their old order.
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
   * Reloads the rows of the list of coupons in the background. The player doesn't see a failure, and a page that he
   * requests meanwhile takes precedence.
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
    // When settled coupons have left the list of open ones, its last page may be gone.
    if (page && !this.pagedMyBets().length) await this.getPage(this.lastPage);
  }

  /** Called when a coupon's mark for a risen or fallen cash-out offer has been shown. */
  clearMarks(id: number): void {
    this.myBets.update((bets) => bets.map((bet) => (bet.id === id ? withoutMarks(bet) : bet)));
  }

  /** The coupon with this code, or a record without an id if there is none. */
  getDataByUuid(uuid: string): Observable<Partial<MyBet>> {
    const address = `${this.url}details/${encodeURIComponent(uuid)}`;
    return this.http
      .get<Partial<MyBet> | null>(address, { headers: this.headers, withCredentials: true })
      .pipe(map((answer) => answer ?? {}));
  }

  /** Cashes the coupon out early for this amount, provided that the amount is still on offer. */
  earlyCashout(uuid: string, amount: number): Command<MyBet, EarlyCashoutRefusal> {
    const body = { cashout_type: CashoutType.CURRENT_SESSION, early_amount: amount };
    return this.putAsCommand(`${this.url}cashout/${encodeURIComponent(uuid)}`, body, {
      read: (answer) => (isCoupon(answer) && !isOpen(answer) ? answer : undefined),
    });
  }

  /** The coupon if it has been cashed out early, and nothing if it hasn't. */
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
    // A late cash-out offer must not change a coupon that has ended.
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

/** Drops coupons with broken records: a single one would keep the whole page from rendering. */
function dropBroken(bets: ListedBet[]): void {
  bets.splice(0, bets.length, ...bets.filter(isCoupon));
}
