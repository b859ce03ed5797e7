import { Service, type WritableSignal, computed, effect, inject, signal, untracked } from '@angular/core';
import { ReplaySubject, firstValueFrom } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { hasFields, splitList } from '../../core/device/stored-list';
import { ServerClock } from '../../core/requests/server-clock.service';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { RateService } from '../../offer/odds/rate.service';
import type { MyBet } from '../../records/my-bet.model';
import { AuthorizationService } from '../../session/authorization.service';
import { isSelfService } from '../../session/cashier-station';
import { PlayerSession } from '../../session/player-session';
import { EBetslipService } from '../betslip/services/e-betslip/e-betslip.service';
import { type OwedReceipt, OwedReceipts } from './owed-receipts.service';
import { type Printer, PrintersService, RESPONSE_TIMEOUT, isTooLong } from './printers.service';
import type { CouponData } from './receipt-data';
import { ReceiptDrawingService } from './receipt-drawing.service';
import { RefusedReceiptsService } from './refused-receipts.service';
import { type UnfinishedJob, unfinishedJobs } from './unfinished-jobs';

const { PRINTED_COUPONS } = LocalStorageNamespace;
/** Milliseconds between attempts to print a refused ticket. Somebody may have added paper in the meantime. */
const NEXT_TRY = 30_000;
const NOT_DRAWN = 'Nie udało się przygotować wydruku';
const NO_ANSWER = 'Drukarka nie odpowiada';
const NO_PRINTER = 'Brak drukarki: nic nie zostanie wydrukowane';

/** State of a receipt in the print queue. Finished receipts are no longer in the queue. */
type JobState =
  | 'restored' // stored before a restart; will be printed when its owner is logged in
  | 'waiting'
  | 'printing'
  | 'refused' // the printer has no paper, or its lid is open
  | 'unanswered' // the printer didn't respond, so somebody has to check whether the receipt came out
  | 'left'; // nobody answered whether the ticket came out; the terminal asks again when a customer requests the ticket

interface Job extends UnfinishedJob {
  readonly state: WritableSignal<JobState>;
  /**
   * True if the terminal must stop selling bets because the printer has refused this ticket. False if a cashier has
   * logged in since the refusal. Undefined for all other receipts.
   */
  readonly isObstacle: WritableSignal<boolean | undefined>;
  readonly whenPrinted?: () => void;
  /** Whether the current attempt is an automatic retry. Its failure isn't shown. */
  isQuiet?: boolean;
}

/** The stored form of a ticket that was sold on a terminal's own account. It survives a restart. */
interface KeptJob extends UnfinishedJob {
  readonly state: JobState;
  readonly isObstacle?: boolean;
}

/** The app's print queue. It draws and prints one receipt at a time. A failed receipt doesn't block the others. */
@Service()
export class CouponService {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly clock = inject(ServerClock);
  private readonly drawing = inject(ReceiptDrawingService);
  private readonly eBetslipService = inject(EBetslipService);
  private readonly owed = inject(OwedReceipts);
  private readonly player = inject(PlayerSession).playerHash;
  private readonly printers = inject(PrintersService);
  private readonly rateService = inject(RateService);
  private readonly refusals = inject(RefusedReceiptsService);
  private readonly settings = inject(SettingsService);
  private readonly snackbarService = inject(SnackbarService);
  private readonly store = inject(LocalStorageService);

  /** The unfinished receipts, oldest first. */
  private readonly couponsDataQueue = signal<readonly Job[]>([]);
  readonly unanswered = computed(() => this.ownJobs('unanswered'));
  /** Whether the terminal must stop selling bets, because it can't print tickets. */
  readonly blocksSales = computed(() => this.couponsDataQueue().some(({ isObstacle }) => isObstacle()));
  /** Whether there are tickets that may not have been printed. A terminal's customers can still request them. */
  readonly hasKeptTickets = computed(() =>
    this.couponsDataQueue().some(
      (job) => this.isOwn(job) && (job.isObstacle() !== undefined || job.state() === 'left'),
    ),
  );
  /** Numbers of the coupons whose refused tickets no longer stop the terminal, because a cashier has logged in. */
  readonly releasedCoupons = computed(() =>
    this.couponsDataQueue().flatMap((job) =>
      job.state() === 'refused' && isReleased(job) && 'id' in job.data ? job.data.id : [],
    ),
  );
  /** Emits a coupon's number when its ticket is printed, if the ticket was queued before the page was loaded. */
  readonly printedLate$ = new ReplaySubject<number>();
  private isWorking = false;

  constructor() {
    const { waiting, uncertain } = unfinishedJobs.take();
    this.store.initialize(PRINTED_COUPONS);
    const [kept] = this.readStored();
    this.couponsDataQueue.set([
      ...kept.map((job) => this.restore(job, job.state, job.isObstacle)),
      ...waiting.map((job) => this.restore(job, 'restored')),
      ...uncertain.map((job) => this.restore(job, 'unanswered')),
    ]);
    effect(() => {
      const restored = this.ownJobs('restored');
      untracked(() => restored.forEach((job) => this.print([job], isReleased(job))));
    });
    effect((onCleanup) => {
      if (!this.hasKeptTickets()) return;
      const tries = setInterval(() => this.print(this.ownJobs('refused').filter(isOfTerminal), true), NEXT_TRY);
      onCleanup(() => clearInterval(tries));
    });
    addEventListener('pagehide', () => {
      const jobs = this.couponsDataQueue().filter((job) => !isShortLived(job.data) && !isOfTerminal(job));
      unfinishedJobs.leave({
        waiting: jobs.filter((job) => !mayBeOut(job)),
        uncertain: jobs.filter(mayBeOut),
      });
    });
  }

  /**
   * Adds a receipt to the print queue. `whenPrinted` runs after printing. If the page is reloaded before the receipt is
   * printed, `printedLate$` emits instead.
   */
  addCouponDataToQueue(data: CouponData, isCopy = false, whenPrinted?: () => void): void {
    const { username } = this.authorizationService;
    const isLoggedAsPlayer = this.authorizationService.isLoggedInAsPlayer();
    const isLoggedAsMerchant = this.authorizationService.isLoggedInAsMerchant();
    const noted = { ...data, isCopy, username, isLoggedAsPlayer, isLoggedAsMerchant };
    // Without a printer, receipts are dropped. The only exception is a ticket that a terminal has sold to somebody
    // without an account. He needs the ticket to get his winnings, so the app prints it later.
    if (!this.printers.hasPrinter && !isOfTerminal({ data: noted, isReported: !!whenPrinted })) {
      if (this.printers.isInShop) this.snackbarService.show({ content: NO_PRINTER });
      return;
    }
    // A receipt that is already waiting in the queue isn't added again. Instead, the app tries again to print the
    // receipts that were refused. A receipt with `whenPrinted` is always added, because `whenPrinted` must run after
    // printing.
    if (!whenPrinted && this.willBePrinted(noted)) return this.print(this.refused());
    const job: Job = {
      data: noted,
      owed: this.owed.add(noted),
      owner: this.player(),
      mayUseHost: this.printers.canPrintThroughHost,
      isReported: !!whenPrinted,
      state: signal<JobState>('waiting'),
      isObstacle: signal(undefined),
      whenPrinted,
    };
    this.couponsDataQueue.update((jobs) => [...jobs, job]);
    this.keepTicket(job);
    this.print(this.refused());
  }

  /** Queues a second printout, which is marked as a copy. */
  addCouponDataCopyToQueue(data: CouponData): void {
    this.addCouponDataToQueue(data, true);
  }

  /** Numbers of the coupons whose tickets haven't been printed yet, as far as the app knows. */
  get unfinishedCoupons(): readonly number[] {
    return this.couponsDataQueue().flatMap(({ data, isReported }) => (isReported && 'id' in data ? data.id : []));
  }

  /**
   * Retries a coupon whose receipt was refused. Other coupons are ignored. The receipt is drawn with the given data,
   * because it may have been impossible to draw with the earlier ones.
   */
  printKeptCoupon(coupon: MyBet): void {
    const refused = this.ownJobs('refused').filter(({ data }) => 'id' in data && data.id === coupon.id);
    for (const { data } of refused) Object.assign(data, coupon);
    this.print(refused, true);
  }

  /** Called when a terminal's customer requests the tickets that couldn't be printed. */
  printKeptTickets(): void {
    for (const job of this.ownJobs('left')) this.move(job, 'unanswered');
    this.print(this.refused(true));
  }

  /**
   * Called when a cashier logs in at the terminal. The terminal may then sell bets again, even if there are still
   * tickets that the printer has refused.
   */
  releaseTerminal(): void {
    for (const job of this.couponsDataQueue().filter(({ isObstacle }) => isObstacle())) {
      job.isObstacle.set(false);
      this.keepTicket(job);
    }
  }

  /**
   * Called when a cashier removes a ticket that can't be printed. The sportsbook is told that it was printed. Otherwise
   * the terminal would get the ticket again after a restart, and stop selling bets.
   */
  removeReleased(coupon: number): void {
    const isRemoved = (job: Job) => isReleased(job) && 'id' in job.data && job.data.id === coupon;
    this.couponsDataQueue()
      .filter(isRemoved)
      .forEach((job) => this.finish(job));
  }

  /**
   * `wasPrinted` says whether the receipt came out. If nobody has answered this question, it is undefined, and the
   * receipt isn't printed again automatically.
   */
  settle(job: Job, wasPrinted?: boolean): void {
    if (job.state() !== 'unanswered' && job.state() !== 'left') return;
    if (wasPrinted) this.finish(job);
    else if (wasPrinted === false) this.print([job]);
    else if (isOfTerminal(job)) this.move(job, 'left');
    else this.remove(job);
  }

  /**
   * Called with the cashier's answer about a receipt that was unfinished when the app restarted. `wasPrinted` is true
   * if the receipt was printed.
   */
  settleOwed(receipt: OwedReceipt, wasPrinted: boolean): void {
    if (this.owed.remove(receipt) && !wasPrinted) this.addCouponDataToQueue(receipt.data);
  }

  private restore(job: UnfinishedJob, state: JobState, isObstacle?: boolean): Job {
    const { data, isReported, owed } = job;
    const mayBePrintedElsewhere = !!owed && !this.owed.takeBack(owed);
    const whenPrinted = isReported && 'id' in data ? () => this.printedLate$.next(data.id) : undefined;
    return {
      ...job,
      state: signal(mayBePrintedElsewhere ? 'unanswered' : state),
      isObstacle: signal(isObstacle),
      whenPrinted,
    };
  }

  private isOwn({ owner }: Job): boolean {
    return owner === undefined || owner === this.player();
  }

  private ownJobs(state: JobState): readonly Job[] {
    return this.couponsDataQueue().filter((job) => job.state() === state && this.isOwn(job));
  }

  /**
   * The refused receipts of the person at the device. Tickets that a cashier has released belong to earlier customers,
   * so they are left out unless somebody requests them. The app tries them again every 30 seconds without a message.
   */
  private refused(includesReleased = false): readonly Job[] {
    return this.ownJobs('refused').filter((job) => includesReleased || !isReleased(job));
  }

  /** Whether the queue is already going to print the same receipt. */
  private willBePrinted(data: CouponData): boolean {
    const isSame = (job: CouponData) => 'id' in job && 'id' in data && job.id === data.id && job.isCopy === data.isCopy;
    return this.couponsDataQueue().some(
      (job) => isSame(job.data) && this.isOwn(job) && job.state() !== 'unanswered' && job.state() !== 'left',
    );
  }

  private move(job: Job, state: JobState): void {
    job.state.set(state);
    this.keepTicket(job);
  }

  /**
   * Stores a terminal's tickets, so that they can still be printed after a restart. The sportsbook's list of unprinted
   * tickets isn't enough for that, because a ticket leaves the list 24 hours after its sale.
   */
  private keepTicket(changed: Job): void {
    if (!isOfTerminal(changed)) return;
    const tickets = this.couponsDataQueue().filter(isOfTerminal);
    const [, unreadable] = this.readStored();
    this.store.setValue(PRINTED_COUPONS, 'queue', [...unreadable, ...tickets.map(keptJob)]);
  }

  private readStored(): [KeptJob[], unknown[]] {
    return splitList(this.store.getValue(PRINTED_COUPONS, 'queue'), hasFields('data', 'state'));
  }

  private print(jobs: readonly Job[], isQuiet = false): void {
    for (const job of jobs) {
      job.isQuiet = isQuiet;
      this.move(job, 'waiting');
    }
    void this.work();
  }

  private finish(job: Job): void {
    this.remove(job);
    job.whenPrinted?.();
  }

  private remove(job: Job): void {
    this.couponsDataQueue.update((jobs) => jobs.filter((one) => one !== job));
    this.keepTicket(job);
    if (job.owed) this.owed.remove(job.owed);
  }

  private async work(): Promise<void> {
    if (this.isWorking) return;
    this.isWorking = true;
    const next = () => this.couponsDataQueue().find(({ state }) => state() === 'waiting');
    for (let job = next(); job; job = next()) await this.process(job);
    this.isWorking = false;
  }

  /**
   * Must always remove the job or change its state. Otherwise the queue would process a job in the state "waiting"
   * forever.
   */
  private async process(job: Job): Promise<void> {
    // Terminals prefer their own printer, because the configured network printer may be at the shop's counter.
    const isHostFirst = isSelfService(this.settings);
    // A terminal's printer may have been missing when the ticket was added, so the app checks again.
    const mayUseHost = job.mayUseHost || (isOfTerminal(job) && this.printers.canPrintThroughHost);
    const printer = await this.printers.select(mayUseHost, isHostFirst);
    if (!printer) {
      if (this.printers.isInShop || job.data.isLoggedAsMerchant) this.handleRefusal(job, NO_ANSWER);
      else this.remove(job);
      return;
    }
    try {
      const eCoupon = await this.storeBetslip(job.data);
      const draw = (withoutParticipantsSection: boolean) =>
        this.drawing.draw(job.data, {
          width: this.printers.couponWidth,
          rateType: this.rateService.type.value,
          address: this.authorizationService.terminalAuthResponse$.value?.location?.address ?? '',
          printedAt: new Date(this.clock.now()),
          withoutParticipantsSection,
          eCoupon,
        });
      const image = await draw(false);
      await this.printImage(job, printer, image, () => draw(true));
    } catch (error) {
      console.error(error);
      this.handleRefusal(job, NOT_DRAWN, false);
    }
  }

  private async printImage(
    job: Job,
    printer: Printer,
    image: HTMLCanvasElement,
    shorten?: () => Promise<HTMLCanvasElement>,
  ): Promise<void> {
    this.move(job, 'printing');
    const printing = printer.print(image);
    const limit = new Promise<'silent'>((resolve) => setTimeout(() => resolve('silent'), RESPONSE_TIMEOUT));
    const refusal = await Promise.race([printing, limit]).catch((error: unknown) => ({ reason: reasonOf(error) }));
    if (!refusal) return this.finish(job);
    if (refusal === 'silent') return this.ask(job, printing);
    const isKept = !isTooLong(refusal.reason);
    if (!isKept && shorten && 'uuid' in job.data) return this.printImage(job, printer, await shorten());
    this.handleRefusal(job, refusal.reason, isKept);
  }

  /** `mayKeep` is false if new paper doesn't help, because the receipt can't be drawn or is too long. */
  private handleRefusal(job: Job, reason: string, mayKeep = true): void {
    // A terminal's ticket is always kept. Its customer needs it to get his winnings, and the next ticket would probably
    // fail, too, so the terminal must not sell any.
    const isKept = isOfTerminal(job) || (mayKeep && !isShortLived(job.data));
    if (isOfTerminal(job)) job.isObstacle.update((isObstacle) => isObstacle ?? true);
    if (isKept) this.move(job, 'refused');
    else this.remove(job);
    if (job.isQuiet) return;
    if (!isKept) return this.snackbarService.show({ content: reason });
    const includesReleased = isReleased(job);
    void this.refusals.offer(
      reason,
      () => this.refused(includesReleased).length > 0,
      () => this.print(this.refused(includesReleased)),
    );
  }

  /**
   * Called when the printer doesn't respond. An automatic retry could print the receipt twice, so the app asks whether
   * the receipt came out.
   */
  private ask(job: Job, printing: Promise<void>): void {
    if (isShortLived(job.data)) {
      this.remove(job);
      return this.snackbarService.show({ content: NO_ANSWER });
    }
    job.isObstacle.set(undefined);
    this.move(job, 'unanswered');
    printing.then(
      () => this.settle(job, true),
      () => undefined,
    );
  }

  /**
   * For the receipt of a betslip that hasn't been placed: returns the code of its e-coupon. If there is no e-coupon
   * yet, the betslip is stored first.
   */
  private async storeBetslip(data: CouponData): Promise<string | undefined> {
    if (!('eCoupon' in data) || !data.eCoupon) return undefined;
    return data.eCoupon.code ?? (await firstValueFrom(this.eBetslipService.postBetslipCache(data.eCoupon))).id;
  }
}

/**
 * Whether a receipt is useful only now, such as a login code. If it were printed later, the next customer could take
 * it.
 */
const isShortLived = (data: CouponData): boolean =>
  data.type === 'merchant' || ('eCoupon' in data && !!data.eCoupon?.code);

const mayBeOut = ({ state }: Job): boolean => state() === 'printing' || state() === 'unanswered';

/** Whether the receipt is a ticket for a terminal's customer without an account. */
const isOfTerminal = ({ data, isReported }: Pick<Job, 'data' | 'isReported'>): boolean =>
  isReported && !data.isLoggedAsPlayer && !data.isLoggedAsMerchant;

/** Whether a cashier has logged in since the printer refused this terminal's ticket. */
const isReleased = ({ isObstacle }: Job): boolean => isObstacle() === false;

const keptJob = (job: Job): KeptJob => {
  const { data, owner, mayUseHost, isReported, state, isObstacle } = job;
  const kept = { data, owner, mayUseHost, isReported };
  if (mayBeOut(job)) return { ...kept, state: 'unanswered' };
  return { ...kept, state: state() === 'waiting' ? 'restored' : state(), isObstacle: isObstacle() };
};

const reasonOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));
