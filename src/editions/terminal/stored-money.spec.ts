import { type HttpRequest, provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { EMPTY, NEVER } from 'rxjs';
import { BetslipPlayer } from '../../betting/betslip/betslip-player.service';
import { EBetslipService } from '../../betting/betslip/services/e-betslip/e-betslip.service';
import { BetPlacements } from '../../betting/betslip/services/placing/bet-placements.service';
import { CouponSearch } from '../../betting/betslip/services/placing/coupon-search.service';
import { CashOuts } from '../../betting/my-bets/cash-outs.service';
import { coupon } from '../../betting/my-bets/my-bets.fixture';
import { PayoutsService } from '../../betting/my-bets/payout/payouts.service';
import { OwedReceipts } from '../../betting/receipts/owed-receipts.service';
import { CouponService } from '../../betting/receipts/receipt-queue.service';
import { PrintersService } from '../../betting/receipts/printers.service';
import { VouchersService } from '../../betting/receipts/vouchers.service';
import { WebsocketService } from '../../core/live/websocket.service';
import { RateService } from '../../offer/odds/rate.service';
import { AuthorizationService } from '../../session/authorization.service';
import { PlayerSession } from '../../session/player-session';
import { CashPayoutService } from '../../shop/cash-acceptor/cash-payout.service';

const NEVER_ENDS = new Promise<never>(() => undefined);
const bet = JSON.stringify(coupon(7));
/**
 * What version 5.2.3 stores on terminals. Never change these texts: terminals that were without power for weeks still
 * have them, and each one stands for somebody's money.
 */
const STORED = {
  placing: `{"wishes":[{"key":"bet-key","player":"05e711193ddfd27792d01fca16bffe40","source":"betslip","selections":[7],
    "trace":{"content":"single,20.00,7","at":1798587410796},"soldBy":"terminal","result":{"state":"unknown"}}],
    "known":[700122],"serial":1798587488954}`,
  payouts: `{"coupons":[{"key":"win-key","player":"05e711193ddfd27792d01fca16bffe40","type":"cashvio","coupon":${bet},
    "state":"unknown","sentAt":1798587536116}],"credit":"credit-key",
    "cashOuts":[{"key":"early-key","player":"05e711193ddfd27792d01fca16bffe40","id":7,"uuid":"CODE7",
    "sentAt":1798587536116,"isAnswerLost":true}],
    "vouchers":[{"url":"https://vouchers.test/1","amount":200,"at":1798587536116},
    {"url":"https://vouchers.test/2","coupon":7,"at":1798587536116,"isPutAside":true}],"serial":1798587541287}`,
  'printed-coupons': `{"queue":[{"data":{"id":7,"uuid":"CODE7","type":"single","bets":[],"isCopy":false,
    "isLoggedAsPlayer":false,"isLoggedAsMerchant":false},"owner":"05e711193ddfd27792d01fca16bffe40","mayUseHost":true,
    "isReported":true,"state":"unanswered"},{"data":{"id":9,"uuid":"CODE9","type":"single","bets":[],"isCopy":false,
    "isLoggedAsPlayer":false,"isLoggedAsMerchant":false},"owner":"05e711193ddfd27792d01fca16bffe40","mayUseHost":true,
    "isReported":true,"state":"refused","isObstacle":true}],"owed":[{"key":"till-key","player":"05e711193ddfd27792d01fca16bffe40",
    "data":{"id":8,"uuid":"CODE8","type":"single","bets":[],"isCopy":false,"isLoggedAsPlayer":false,
    "isLoggedAsMerchant":true},"isLeft":true}],"serial":1798587490643,"unconfirmed":[]}`,
};

/** Starts the services that read these records. */
function start() {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideRouter([]),
      {
        provide: AuthorizationService,
        useValue: {
          isLoggedInAsTerminal: () => true,
          isLoggedInAsMerchant: () => false,
          isLoggedInAsPlayer: () => false,
        },
      },
      { provide: EBetslipService, useValue: {} },
      { provide: RateService, useValue: {} },
      { provide: PrintersService, useValue: { canPrintThroughHost: true, hasPrinter: true, select: () => NEVER_ENDS } },
      { provide: WebsocketService, useValue: { myBet$: EMPTY, opened$: NEVER } },
    ],
  });
  TestBed.inject(PlayerSession).change('terminal:default_terminal');
  TestBed.inject(BetslipPlayer);
  const services = {
    bets: TestBed.inject(BetPlacements),
    search: TestBed.inject(CouponSearch),
    wins: TestBed.inject(PayoutsService),
    cashOuts: TestBed.inject(CashOuts),
    credit: TestBed.inject(CashPayoutService),
    vouchers: TestBed.inject(VouchersService),
    tickets: TestBed.inject(CouponService),
    owed: TestBed.inject(OwedReceipts),
  };
  const http = TestBed.inject(HttpTestingController);
  const keyOf = async (path: string) => {
    await vi.advanceTimersByTimeAsync(0);
    const isAsked = ({ method, url }: HttpRequest<unknown>) => method === 'PUT' && url.includes(path);
    return http.expectOne(isAsked).request.headers.get('Idempotency-Key');
  };
  return { ...services, keyOf };
}

beforeEach(() => {
  vi.useFakeTimers({ now: 1798587541287 });
  for (const [store, text] of Object.entries(STORED)) localStorage.setItem(store, text);
});
afterEach(async () => {
  // Otherwise the services would still store something during the next test.
  await vi.runOnlyPendingTimersAsync();
  localStorage.clear();
  sessionStorage.clear();
  vi.useRealTimers();
});

it('the money that version 5.2.3 has stored is still there', async () => {
  const { bets, wins, cashOuts, credit, vouchers, tickets, owed, keyOf } = start();
  expect(bets.unconfirmed()).toMatchObject({ key: 'bet-key', trace: { content: 'single,20.00,7' } });
  expect(cashOuts.isUnconfirmed(coupon(7))).toBe(true);
  expect(vouchers.waiting()).toMatchObject([{ url: 'https://vouchers.test/1', amount: 200 }]);
  expect(vouchers.putAside()).toMatchObject([{ url: 'https://vouchers.test/2', coupon: 7 }]);
  expect(tickets.unanswered()).toMatchObject([{ data: { id: 7, uuid: 'CODE7' }, isReported: true }]);
  expect([tickets.blocksSales(), tickets.unfinishedCoupons]).toEqual([true, [7, 9]]);
  expect(owed.left()).toMatchObject([{ data: { id: 8 } }]);
  void wins.send(wins.current()!);
  expect(await keyOf('betslip/cashout/CODE7')).toBe('win-key');
  void credit.finish(() => undefined);
  expect(await keyOf('cash/cashvio-cashout/')).toBe('credit-key');
});

it.each([
  { shape: 'a record', odd: { later: 1 } },
  { shape: 'a list', odd: [null, { later: 1 }] },
])("$shape that the app can't read stays stored, and the rest works", ({ odd }) => {
  for (const store of Object.keys(STORED)) {
    const record = JSON.parse(localStorage.getItem(store)!) as Record<string, unknown>;
    const changed = Object.keys(record).map((field) => [field, field === 'serial' ? 1 : odd]);
    localStorage.setItem(store, JSON.stringify(Object.fromEntries(changed)));
  }
  const { bets, search, credit, vouchers, tickets } = start();
  expect(credit.isUnanswered).toBe(false);
  const placed = coupon(9);
  bets.add({ source: 'betslip', selections: [9], trace: { content: '', at: 0 } });
  search.markKnown(placed);
  vouchers.add({ url: 'https://vouchers.test/3' });
  tickets.addCouponDataToQueue(placed, false, () => undefined);
  TestBed.inject(PlayerSession).left$.next();
  dispatchEvent(new Event('pagehide'));
  const after = start();
  expect(after.vouchers.waiting()).toHaveLength(1);
  expect(after.bets.current()?.selections).toEqual([9]);
  for (const [store, field] of [
    ['placing', 'wishes'],
    ['payouts', 'vouchers'],
    ['printed-coupons', 'queue'],
  ])
    expect([JSON.parse(localStorage.getItem(store!)!)[field!]].flat()).toContainEqual({ later: 1 });
});
