import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, EMPTY, Subject } from 'rxjs';
import { WebsocketService } from '../../core/live/websocket.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { DisplayKind } from '../../records/app.enums';
import type { MyBet } from '../../records/my-bet.model';
import { AuthorizationService } from '../../session/authorization.service';
import { DisplayLink } from '../../session/ports';
import { CouponService } from './receipt-queue.service';
import { PersonalWebsocketService } from './terminal-coupons.service';

const coupon = (id: number) => ({ id }) as MyBet;

describe("a terminal's coupons", () => {
  const addCouponDataToQueue = vi.fn<CouponService['addCouponDataToQueue']>();
  const printKeptCoupon = vi.fn();
  const queue = {
    addCouponDataToQueue,
    printKeptCoupon,
    printedLate$: new Subject<number>(),
    unfinishedCoupons: [] as number[],
  };
  let pushed: Subject<MyBet>;
  let isLoggedIn: BehaviorSubject<boolean>;
  let backend: HttpTestingController;

  const start = (display: DisplayKind = DisplayKind.MAIN) => {
    TestBed.resetTestingModule();
    pushed = new Subject();
    isLoggedIn = new BehaviorSubject(false);
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: AuthorizationService, useValue: { isLoggedIn, isLoggedInAsTerminal: () => isLoggedIn.value } },
        { provide: CouponService, useValue: queue },
        { provide: DisplayLink, useValue: { currentDisplay: new BehaviorSubject(display) } },
        {
          provide: SettingsService,
          useValue: { getSettings: async () => ({ terminal: { unprintedIntervalSeconds: 30 } }) },
        },
        { provide: WebsocketService, useValue: { personalWs$: pushed, opened$: EMPTY } },
      ],
    });
    backend = TestBed.inject(HttpTestingController);
    const service = TestBed.inject(PersonalWebsocketService);
    TestBed.tick();
    return service;
  };
  const list = async (...coupons: MyBet[]) => {
    await vi.advanceTimersByTimeAsync(0);
    backend.expectOne(({ url }) => url.endsWith('/details/unprinted')).flush(coupons);
  };
  const confirmations = () => backend.match(({ method }) => method === 'PUT');
  const queued = () => addCouponDataToQueue.mock.calls.map(([job]) => (job as MyBet).id);
  const print = (index: number) => addCouponDataToQueue.mock.calls[index]![2]!();

  beforeEach(() => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    localStorage.clear();
  });
  afterEach(() => vi.useRealTimers());

  it('are printed once, however often and wherever they come from, and are reported only when the printer has finished', async () => {
    const service = start();
    isLoggedIn.next(true);
    service.printCoupon(coupon(1));
    await list(coupon(1), coupon(2));
    pushed.next(coupon(2));
    pushed.next(coupon(3));
    pushed.next(coupon(3));
    expect(queued()).toEqual([1, 2, 3]);
    expect(printKeptCoupon.mock.calls).toEqual([[coupon(1)], [coupon(2)], [coupon(3)]]);
    expect(confirmations()).toHaveLength(0);
    print(1);
    const [confirmation] = confirmations();
    expect([confirmation!.request.url.split('/').at(-1), confirmation!.request.body]).toEqual(['2', { printed: true }]);
  });

  it('are reported as printed until the sportsbook accepts the report, even after a restart', async () => {
    start().printCoupon(coupon(1));
    print(0);
    confirmations()[0]!.flush(null, { status: 500, statusText: 'Down' });
    await vi.advanceTimersByTimeAsync(0);

    start();
    isLoggedIn.next(true);
    await list(coupon(1));
    expect(queued()).toEqual([1]);
    confirmations()[0]!.flush({});
    await vi.advanceTimersByTimeAsync(30_000);
    await list();
    expect(confirmations()).toHaveLength(0);
  });

  it("are reported once the terminal's own account is back, if a customer has logged in meanwhile", async () => {
    const refuse = () =>
      confirmations().map((report) => report.flush(null, { status: 404, statusText: 'Not his coupon' })).length;
    start().printCoupon(coupon(1));
    print(0);
    const reports = [refuse()];
    // The second refusal says that the coupon doesn't belong to the terminal, either.
    for (let reads = 0; reads < 2; reads++) {
      isLoggedIn.next(true);
      await list();
      reports.push(refuse());
    }
    expect(reports).toEqual([1, 1, 0]);
  });

  it("aren't printed again if they may have come out before a restart, and are reported once somebody confirms that", async () => {
    queue.unfinishedCoupons = [1];
    start();
    isLoggedIn.next(true);
    await list(coupon(1));
    expect([queued(), confirmations().length]).toEqual([[], 0]);
    queue.printedLate$.next(1);
    expect(confirmations()).toHaveLength(1);
    queue.unfinishedCoupons = [];
  });

  it('are loaded only while the terminal is logged in, and only on its main display', async () => {
    start(DisplayKind.TOP);
    isLoggedIn.next(true);
    pushed.next(coupon(1));
    await vi.advanceTimersByTimeAsync(60_000);
    start();
    isLoggedIn.next(true);
    await list();
    isLoggedIn.next(false);
    await vi.advanceTimersByTimeAsync(60_000);
    backend.verify();
    expect(queued()).toEqual([]);
  });
});
