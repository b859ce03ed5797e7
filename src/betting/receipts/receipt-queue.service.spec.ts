import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { EMPTY, of } from 'rxjs';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { CommonModalService, type CommonModalData } from '../../core/messages/common-modal.service';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { config } from '../../environments/config';
import { RateService } from '../../offer/odds/rate.service';
import { AppType } from '../../records/app.enums';
import type { MyBet } from '../../records/my-bet.model';
import { AuthorizationService } from '../../session/authorization.service';
import { PlayerSession } from '../../session/player-session';
import { EBetslipService } from '../betslip/services/e-betslip/e-betslip.service';
import { OwedReceipts } from './owed-receipts.service';
import type { CouponData } from './receipt-data';
import { CouponService } from './receipt-queue.service';
import { PrintersService } from './printers.service';
import { ReceiptDrawingService } from './receipt-drawing.service';

const coupon = (id: number) => ({ type: 'single', id, uuid: `U${id}`, bets: [] as unknown }) as MyBet;
/** The sportsbook has left out a field, so the ticket can't be drawn. */
const incomplete = { type: 'single', id: 1, uuid: 'U1' } as MyBet;
const jackpot = { ...incomplete, type: 'jackpot' } as unknown as CouponData;
const login: CouponData = { type: 'merchant', qrCodeValue: 'merchant:x' };
const settle = () => vi.advanceTimersByTimeAsync(0);

describe('the queue of receipts', () => {
  let papers: string[];
  /**
   * The printer's reactions to the next receipts, in this order. A string refuses the receipt, a promise delays it, and
   * undefined prints it at once.
   */
  let answers: (string | Promise<void> | undefined)[];
  let queue: CouponService;
  let isCashier: boolean;
  const showSnackbar = vi.fn();
  const asked = vi.fn<(data: CommonModalData) => void>();
  const settings = { terminalSerialNumber: '' };
  const printers = {
    hasPrinter: true,
    isInShop: true,
    canPrintThroughHost: true,
    couponWidth: 500,
    select: async () => ({
      print: async (image: unknown) => {
        const answer = answers.shift();
        if (typeof answer === 'string') throw answer;
        await answer;
        papers.push(image as string);
      },
    }),
  };
  const draw = vi.fn(async (job: CouponData, { withoutParticipantsSection = false, eCoupon = '' }) => {
    if (job.type === 'payoutConfirmation' || ('id' in job && !('bets' in job))) throw new Error('a field is missing');
    const name = 'id' in job ? job.id : eCoupon || job.type;
    return `${name}${job.isCopy ? ' copy' : ''}${withoutParticipantsSection ? ' short' : ''}`;
  });

  const configure = () =>
    TestBed.configureTestingModule({
      providers: [
        {
          provide: AuthorizationService,
          useValue: {
            isLoggedInAsPlayer: () => false,
            isLoggedInAsMerchant: () => isCashier,
            terminalAuthResponse$: {},
          },
        },
        { provide: CommonModalService, useValue: { confirm: asked } },
        { provide: DialogOutletService, useValue: {} },
        {
          provide: EBetslipService,
          useValue: { postBetslipCache: ({ payload }: { payload: string }) => of({ id: payload }) },
        },
        { provide: PrintersService, useValue: printers },
        { provide: RateService, useValue: { type: { value: 'decimal' } } },
        { provide: ReceiptDrawingService, useValue: { draw } },
        { provide: Router, useValue: { events: EMPTY } },
        { provide: SettingsService, useValue: settings },
        { provide: SnackbarService, useValue: { show: showSnackbar } },
      ],
    });

  const restart = () => {
    dispatchEvent(new Event('pagehide'));
    TestBed.resetTestingModule();
    configure();
    queue = TestBed.inject(CouponService);
  };

  beforeEach(() => {
    vi.useFakeTimers();
    vi.clearAllMocks();
    vi.spyOn(console, 'error').mockReturnValue();
    papers = [];
    answers = [];
    isCashier = true;
    printers.hasPrinter = true;
    sessionStorage.clear();
    localStorage.clear();
    configure();
    queue = TestBed.inject(CouponService);
  });
  afterEach(() => vi.useRealTimers());

  it("prints in the order of arrival, marks only the copies, and prints each betslip's own code", async () => {
    const shared = coupon(1);
    queue.addCouponDataToQueue(shared);
    queue.addCouponDataCopyToQueue(shared);
    queue.addCouponDataToQueue({
      type: 'combi',
      eCoupon: { payload: 'CODE1234', lastStart: 0 },
    } as unknown as CouponData);
    await settle();
    expect(papers).toEqual(['1', '1 copy', 'CODE1234']);
  });

  it('goes on after a refusal, and prints the refused receipt before the next new one', async () => {
    const whenPrinted = vi.fn();
    answers = ['Brak papieru', 'Brak papieru'];
    queue.addCouponDataToQueue(coupon(1), false, whenPrinted);
    queue.addCouponDataToQueue(login);
    queue.addCouponDataToQueue(coupon(2));
    await settle();
    expect(papers).toEqual(['2']);
    expect(showSnackbar).toHaveBeenCalledWith({ content: 'Brak papieru' });
    expect(whenPrinted).not.toHaveBeenCalled();

    queue.addCouponDataToQueue(coupon(3));
    await settle();
    // The login code, which the printer had also refused, is missing here. It isn't printed later, because somebody
    // else could take the printout.
    expect(papers).toEqual(['2', '1', '3']);
    expect(whenPrinted).toHaveBeenCalledOnce();
  });

  it('prints a refused receipt only once, even if it is requested twice', async () => {
    answers = ['Brak papieru'];
    queue.addCouponDataToQueue(coupon(1));
    await settle();
    expect(asked).toHaveBeenCalledOnce();
    asked.mock.lastCall![0].callback!();
    queue.printKeptCoupon(coupon(1));
    await settle();
    expect(papers).toEqual(['1']);
  });

  it("hides a cashier's unprinted receipts from the next cashier, and prints them when he is back", async () => {
    const session = TestBed.inject(PlayerSession);
    session.change('anna');
    answers = ['Brak papieru', new Promise(() => undefined)];
    queue.addCouponDataToQueue(coupon(1));
    queue.addCouponDataToQueue(coupon(2));
    await vi.advanceTimersByTimeAsync(30_000);
    expect(queue.unanswered()).toHaveLength(1);
    session.change('jan');
    queue.addCouponDataToQueue(coupon(3));
    await settle();
    expect([papers, queue.unanswered()]).toEqual([['3'], []]);
    session.change('anna');
    queue.addCouponDataToQueue(coupon(4));
    await settle();
    expect([papers, queue.unanswered().length]).toEqual([['3', '1', '4'], 1]);
  });

  it('prints waiting receipts after a reload when their owner is back, and asks him about the one that was being printed', async () => {
    TestBed.inject(PlayerSession).change('anna');
    answers = ['Brak papieru', new Promise(() => undefined)];
    for (const job of [coupon(1), coupon(2), login, coupon(3)]) queue.addCouponDataToQueue(job);
    await settle();
    restart();
    TestBed.inject(PlayerSession).change('jan');
    TestBed.tick();
    await settle();
    expect([papers, queue.unanswered()]).toEqual([[], []]);
    restart();
    TestBed.inject(PlayerSession).change('anna');
    TestBed.tick();
    await settle();
    expect(papers).toEqual(['1', '3']);
    expect(queue.unanswered().map(({ data }) => data)).toEqual([expect.objectContaining({ id: 2 })]);
    queue.settle(queue.unanswered()[0]!, true);
    restart();
    TestBed.tick();
    await settle();
    expect([papers, queue.unanswered()]).toEqual([['1', '3'], []]);
  });

  it('prints a receipt that was still being drawn at a reload without asking, and reports it as printed', async () => {
    draw.mockReturnValueOnce(new Promise(() => undefined));
    TestBed.inject(PlayerSession).change('anna');
    queue.addCouponDataToQueue(coupon(1), false, vi.fn());
    await settle();
    restart();
    TestBed.inject(PlayerSession).change('anna');
    expect(queue.unfinishedCoupons).toEqual([1]);
    const printed = vi.fn();
    queue.printedLate$.subscribe(printed);
    TestBed.tick();
    await settle();
    expect([papers, queue.unanswered(), printed.mock.calls]).toEqual([['1'], [], [[1]]]);
  });

  it('asks the cashier about a ticket that was waiting when his station was switched off, and prints it only once', async () => {
    const switchOn = async (cashier: string) => {
      await settle();
      TestBed.resetTestingModule();
      configure();
      queue = TestBed.inject(CouponService);
      TestBed.inject(PlayerSession).change(cashier);
      TestBed.tick();
      await settle();
      return TestBed.inject(OwedReceipts).left();
    };
    TestBed.inject(PlayerSession).change('anna');
    answers = [undefined, 'Brak papieru'];
    queue.addCouponDataToQueue(coupon(1));
    queue.addCouponDataToQueue(coupon(2));
    expect(await switchOn('jan')).toEqual([]);
    const [owed, ...more] = await switchOn('anna');
    expect([papers, more]).toEqual([['1'], []]);
    queue.settleOwed(owed!, false);
    queue.settleOwed(owed!, false);
    expect([await switchOn('anna'), papers]).toEqual([[], ['1', '2']]);
  });

  it.each([
    { terminalSerialNumber: 'terminal-1', isHostFirst: true },
    { terminalSerialNumber: 'x-kioskdesk1', isHostFirst: false },
  ])("tries the device's own printer first on $terminalSerialNumber: $isHostFirst", async (device) => {
    const { app } = config;
    config.app = AppType.terminal;
    settings.terminalSerialNumber = device.terminalSerialNumber;
    const select = vi.spyOn(printers, 'select');
    queue.addCouponDataToQueue(coupon(1));
    await settle();
    config.app = app;
    expect(select).toHaveBeenCalledExactlyOnceWith(true, device.isHostFirst);
  });

  it('keeps a receipt in a shop whose only printer is out of reach', async () => {
    vi.spyOn(printers, 'select').mockResolvedValueOnce(undefined as never);
    queue.addCouponDataToQueue(coupon(1));
    await settle();
    expect(asked).toHaveBeenCalledOnce();
    queue.addCouponDataToQueue(coupon(2));
    await settle();
    expect(papers).toEqual(['1', '2']);
  });

  it('prints a receipt that is too long without its selections, and gives up if it is still too long', async () => {
    answers = ['error 5002', undefined, 'Printout is too big', 'Printout is too big'];
    queue.addCouponDataToQueue(coupon(1));
    queue.addCouponDataToQueue(coupon(2));
    queue.addCouponDataToQueue(coupon(3));
    await settle();
    expect(papers).toEqual(['1 short', '3']);
    expect(showSnackbar).toHaveBeenCalledOnce();
  });

  it("asks whether a receipt came out when the printer doesn't answer", async () => {
    const whenPrinted = vi.fn();
    answers = [new Promise(() => undefined), new Promise(() => undefined)];
    queue.addCouponDataToQueue(coupon(1), false, whenPrinted);
    queue.addCouponDataToQueue(coupon(2));
    queue.addCouponDataToQueue(coupon(3));
    await vi.advanceTimersByTimeAsync(60_000);
    expect(papers).toEqual(['3']);
    const [first, second] = queue.unanswered();
    queue.settle(first!, true);
    queue.settle(second!, false);
    await settle();
    expect(whenPrinted).toHaveBeenCalledOnce();
    expect(papers).toEqual(['3', '2']);
    expect(queue.unanswered()).toEqual([]);
  });

  it("reports a receipt that can't be drawn and goes on with the next one", async () => {
    queue.addCouponDataToQueue({ type: 'payoutConfirmation' } as CouponData);
    queue.addCouponDataToQueue(coupon(2));
    await settle();
    expect([papers, showSnackbar.mock.calls.length]).toEqual([['2'], 1]);
  });

  it("doesn't add a receipt again while the same one is still to be printed", async () => {
    answers = ['Brak papieru', undefined, new Promise(() => undefined)];
    queue.addCouponDataToQueue(coupon(1));
    await settle();
    queue.addCouponDataToQueue(coupon(1));
    queue.addCouponDataCopyToQueue(coupon(1));
    await vi.advanceTimersByTimeAsync(30_000);
    // Nobody knows whether the first copy came out, so another copy may be queued.
    queue.addCouponDataCopyToQueue(coupon(1));
    await settle();
    expect(papers).toEqual(['1', '1 copy']);
  });

  describe("with a terminal's own tickets", () => {
    const printed = vi.fn();
    const open = async () => {
      TestBed.inject(PlayerSession).change('terminal');
      queue.printedLate$.subscribe(printed);
      TestBed.tick();
      await settle();
    };
    const refuse = async () => {
      answers = ['Brak papieru', 'Brak papieru'];
      queue.addCouponDataToQueue(coupon(1), false, printed);
      await settle();
      TestBed.tick();
    };
    beforeEach(async () => {
      isCashier = false;
      await open();
    });

    it('keeps the terminal from selling until a refused ticket is printed, during retries and after a restart, too', async () => {
      await refuse();
      const obstacle: boolean[] = [queue.blocksSales()];
      draw.mockImplementationOnce(async () => {
        obstacle.push(queue.blocksSales());
        return '1';
      });
      await vi.advanceTimersByTimeAsync(30_000);
      obstacle.push(queue.blocksSales());
      sessionStorage.clear();
      restart();
      obstacle.push(queue.blocksSales());
      expect([obstacle, queue.unfinishedCoupons, asked.mock.calls.length]).toEqual([[true, true, true, true], [1], 1]);
      TestBed.inject(PlayerSession).change('jan');
      await vi.advanceTimersByTimeAsync(60_000);
      expect([papers, queue.hasKeptTickets()]).toEqual([[], false]);
      await open();
      await vi.advanceTimersByTimeAsync(30_000);
      expect([papers, queue.blocksSales(), printed.mock.calls]).toEqual([['1'], false, [[1]]]);
      restart();
      expect(queue.unfinishedCoupons).toEqual([]);
    });

    it('lets the terminal sell again after a cashier has logged in, and still keeps the ticket', async () => {
      await refuse();
      queue.releaseTerminal();
      await vi.advanceTimersByTimeAsync(30_000);
      restart();
      await open();
      expect([papers, queue.blocksSales(), queue.hasKeptTickets()]).toEqual([[], false, true]);
      queue.printKeptTickets();
      await settle();
      expect(papers).toEqual(['1']);
    });

    it('bothers no later customer with a ticket that a cashier has released, and lets a cashier remove it for good', async () => {
      queue.addCouponDataToQueue(incomplete, false, printed);
      await settle();
      queue.releaseTerminal();
      restart();
      await open();
      asked.mockClear();
      queue.addCouponDataToQueue(coupon(2), false, vi.fn());
      await vi.advanceTimersByTimeAsync(60_000);
      expect([papers, asked.mock.calls, queue.blocksSales(), queue.unfinishedCoupons]).toEqual([['2'], [], false, [1]]);
      queue.printKeptTickets();
      await settle();
      expect(asked).toHaveBeenCalledOnce();

      expect(queue.releasedCoupons()).toEqual([1]);
      queue.removeReleased(1);
      expect([queue.hasKeptTickets(), printed.mock.calls]).toEqual([false, [[1]]]);
      restart();
      expect(queue.unfinishedCoupons).toEqual([]);
    });

    it.each([
      { fault: "can't be drawn", data: incomplete, refusals: [] },
      { fault: 'has a jackpot instead of bets', data: jackpot, refusals: [] },
      { fault: 'is too long even when shortened', data: coupon(1), refusals: ['error 5002', 'error 5002'] },
    ])('keeps a ticket that $fault, and sells nothing until it is printed', async ({ data, refusals }) => {
      answers = refusals;
      queue.addCouponDataToQueue(data, false, printed);
      await settle();
      restart();
      await open();
      expect([papers, queue.blocksSales(), queue.unfinishedCoupons]).toEqual([[], true, [1]]);
      queue.printKeptCoupon(coupon(1));
      await settle();
      expect([papers, queue.blocksSales()]).toEqual([['1'], false]);
    });

    it("doesn't print a ticket again automatically if it may have come out and nobody has checked", async () => {
      answers = [new Promise(() => undefined)];
      queue.addCouponDataToQueue(coupon(1), false, printed);
      await vi.advanceTimersByTimeAsync(30_000);
      queue.settle(queue.unanswered()[0]!);
      queue.printKeptCoupon(coupon(1));
      restart();
      await open();
      await vi.advanceTimersByTimeAsync(60_000);
      expect([papers, queue.unanswered(), queue.unfinishedCoupons, queue.blocksSales()]).toEqual([[], [], [1], false]);
      queue.printKeptTickets();
      queue.settle(queue.unanswered()[0]!, false);
      await settle();
      expect([papers, queue.hasKeptTickets()]).toEqual([['1'], false]);
    });
  });

  it("draws nothing without a printer, reports that only in a shop, and keeps a terminal's own ticket", async () => {
    const { isInShop, select } = printers;
    Object.assign(printers, { hasPrinter: false, isInShop: false, select: async () => undefined });
    queue.addCouponDataToQueue(coupon(1));
    expect(showSnackbar).not.toHaveBeenCalled();
    printers.isInShop = true;
    queue.addCouponDataToQueue(coupon(1));
    expect(showSnackbar).toHaveBeenCalledOnce();
    isCashier = false;
    queue.addCouponDataToQueue(coupon(2), false, vi.fn());
    await settle();
    expect([queue.blocksSales(), queue.unfinishedCoupons]).toEqual([true, [2]]);
    expect(draw).not.toHaveBeenCalled();
    Object.assign(printers, { isInShop, select });
  });
});
