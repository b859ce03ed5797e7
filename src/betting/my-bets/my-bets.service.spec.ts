import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, type TestRequest, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { WebsocketService } from '../../core/live/websocket.service';
import type { EarlyCashoutValue } from '../../records/offer-updates.model';
import { PlayerSession } from '../../session/player-session';
import { combinationItems } from '../coupon/combination-item';
import { bet, coupon } from './my-bets.fixture';
import { MyBetsService } from './my-bets.service';

/** A player with 130 open coupons, numbered from 1. */
function setUp() {
  const myBet$ = new Subject<EarlyCashoutValue>();
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideHttpClientTesting(), { provide: WebsocketService, useValue: { myBet$ } }],
  });
  const list = TestBed.inject(MyBetsService);
  list.itemsPerPage = 20;
  const backend = TestBed.inject(HttpTestingController);
  const reads = () => backend.match(({ url }) => url.endsWith('/betslip/'));
  const answer = async (...requests: TestRequest[]) => {
    for (const read of requests) {
      const range = read.request.headers.get('Range')!.slice(1);
      const first = Number(range.split('-')[0]);
      const rows = Array.from({ length: Math.min(60, 130 - first) }, (_, at) => coupon(first + at + 1));
      if (!read.cancelled) read.flush(rows, { headers: { 'Content-Range': `${range}/130` } });
    }
    await new Promise((resolve) => setTimeout(resolve));
  };
  const shown = () => list.pagedMyBets().map(({ id }) => id);
  return { answer, list, myBet$, reads, shown };
}

describe('MyBetsService', () => {
  it('loads blocks of 60 rows, cuts its pages out of them, and shows the page that was requested last', async () => {
    const { answer, list, reads, shown } = setUp();
    void list.getAll(true);
    await answer(...reads());
    await list.getPage(2);
    expect([shown()[0], shown().length, list.totalItemsCount, reads().length]).toEqual([41, 20, 130, 0]);

    void list.getPage(3);
    const [slow] = reads();
    void list.getPage(6);
    const [wanted] = reads();
    expect(wanted!.request.headers.get('Range')).toBe('=120-179');
    await answer(wanted!, slow!);
    expect([shown()[0], shown().length, list.currentPage()]).toEqual([121, 10, 6]);
  });

  it('keeps page, rows and order when a read fails, and reads again at the next tap', async () => {
    const { answer, list, reads, shown } = setUp();
    void list.getAll(true);
    await answer(...reads());
    await list.getPage(1);
    void list.sortBy('stake_total');
    const [lost] = reads();
    expect(lost!.request.params.get('sort')).toBe('stake_total');
    lost!.error(new ProgressEvent('error'));
    await answer();
    expect([shown()[0], list.currentPage(), list.isLoading(), list.sortByValues()]).toEqual([21, 1, false, []]);
    void list.getPage(1);
    expect(reads()).toHaveLength(1);
  });

  it('applies live cash-out offers to all loaded open coupons, and marks the changes on the page that is shown', async () => {
    const { answer, list, myBet$, reads } = setUp();
    void list.getAll(true);
    await answer(...reads());
    const row = (id: number) => list.myBets().find((one) => one.id === id)!;
    myBet$.next({ betslipId: 1, value: 12, active: true });
    myBet$.next({ betslipId: 2, value: 8, active: false });
    myBet$.next({ betslipId: 50, value: 8, active: true });
    expect(row(1)).toMatchObject({ earlyAmount: 12, earlyAmountIncreased: true, earlyAmountDecreased: false });
    expect(row(2)).toMatchObject({ active: false, earlyAmountIncreased: false, earlyAmountDecreased: true });
    expect(row(50)).toMatchObject({ earlyAmount: 8, earlyAmountDecreased: false });

    const status = { name: 'wygrany', label: 'won' };
    list.myBets.update(([, ...others]) => [coupon(1, { status, earlyAmount: undefined }), ...others]);
    myBet$.next({ betslipId: 1, value: 13, active: false });
    expect(row(1).earlyAmount).toBeUndefined();
  });

  it('clears the list when the player goes, and drops answers that arrive after that', async () => {
    const { answer, list, reads, shown } = setUp();
    void list.getAll(true);
    await answer(...reads());
    list.myBet.set(coupon(1));
    void list.getPage(3);
    const [late] = reads();
    TestBed.inject(PlayerSession).change();
    await answer(late!);
    expect([shown(), list.myBet(), list.totalItemsCount, list.isLoaded]).toEqual([[], undefined, 0, false]);
  });
});

it('groups the combinations of a system by size, to the cent', () => {
  const bets = [bet(1, 2, 3), bet(1, 2), bet(1, 3), bet(2, 3)];
  expect(combinationItems({ bets })).toMatchObject([
    { index: 0, description: '2/3', numberOfCombinations: 3, stake: 10.05, minRate: 4, maxRate: 4, maxPayout: 60 },
    { index: 1, description: '3/3', numberOfCombinations: 1, stake: 3.35, minRate: 8, minPayout: 3 },
  ]);
});
