import { Service, type WritableSignal, computed, effect, inject, signal, untracked } from '@angular/core';
import { ReplaySubject, firstValueFrom } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../core/device/local-storage.service';
import { ServerClock } from '../../core/requests/server-clock.service';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { SettingsService } from '../../core/sportsbook/settings.service';
import { RateService } from '../../offer/odds/rate.service';
import { AuthorizationService } from '../../session/authorization.service';
import { isSelfService } from '../../session/cashier-station';
import { PlayerSession } from '../../session/player-session';
import { EBetslipService } from '../betslip/services/e-betslip/e-betslip.service';
import { type OwedReceipt, OwedReceipts } from './owed-receipts.service';
import { type Printer, PrintersService, isTooLong } from './printers.service';
import { type CouponData, isPlaced } from './receipt-data';
import { ReceiptDrawingService } from './receipt-drawing.service';
import { RefusedReceiptsService } from './refused-receipts.service';
import { type UnfinishedJob, unfinishedJobs } from './unfinished-jobs';

const { PRINTED_COUPONS } = LocalStorageNamespace;
const ANSWER_LIMIT = 30_000;
/** Milliseconds until a refused ticket is tried again: somebody may have put paper in. */
const NEXT_TRY = 30_000;
const NOT_DRAWN = 'Nie udało się przygotować wydruku';
const NO_ANSWER = 'Drukarka nie odpowiada';
const NO_PRINTER = 'Brak drukarki: nic nie zostanie wydrukowane';

/** The state of a receipt in the queue. Receipts that were printed or given up have left the queue. */
type JobState =
  | 'restored' // from before a restart, and waiting until whoever asked for the receipt is back
  | 'waiting'
  | 'printing'
  | 'refused' // by the printer: it has no paper or an open lid
  | 'unanswered' // the printer has never answered: somebody has to look whether the receipt came out
  | 'left'; // nobody has said whether the ticket came out: the terminal asks again when a customer wants the ticket

interface Job extends UnfinishedJob {
  readonly state: WritableSignal<JobState>;
  /**
   * Whether this receipt keeps the terminal from selling. A terminal's own ticket does that from the printer's first
   * refusal until the ticket is printed or a cashier has come.
   */
  readonly isObstacle: WritableSignal<boolean | undefined>;
  readonly whenPrinted?: () => void;
  /** The app retries this receipt automatically, so a failure isn't shown to anybody. */
  isQuiet?: boolean;
}

/** A terminal's own ticket, as it is stored over a restart. */
interface KeptJob extends UnfinishedJob {
  readonly state: JobState;
  readonly isObstacle?: boolean;
}

/**
 * The app's one queue of receipts: each is drawn and printed before the next one begins. A receipt that fails doesn't
 * hold up the others.
 */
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

  /** The receipts that aren't finished, in the order of their arrival. */
  private readonly couponsDataQueue = signal<readonly Job[]>([]);
  readonly unanswered = computed(() => this.ownJobs('unanswered'));
  /** Whether the terminal has to stop selling, because its customers wouldn't get their tickets. */
  readonly blocksSales = computed(() => this.couponsDataQueue().some(({ isObstacle }) => isObstacle()));
  /**
   * Whether a terminal's customers can still ask for tickets: the printer has refused them, or nobody knows whether
   * they came out.
   */
  readonly hasKeptTickets = computed(() =>
    this.couponsDataQueue().some(
      (job) => this.isOwn(job) && (job.isObstacle() !== undefined || job.state() === 'left'),
    ),
  );
  /**
   * Emits the number of each coupon that was still to be printed when the page was loaded, as soon as it is printed.
   */
  readonly printedLate$ = new ReplaySubject<number>();
  private isWorking = false;

  constructor() {
    const { waiting, uncertain } = unfinishedJobs.take();
    this.store.initialize(PRINTED_COUPONS);
    const kept = this.store.getValue<KeptJob[]>(PRINTED_COUPONS, 'queue') ?? [];
    this.couponsDataQueue.set([
      ...kept.map((job) => this.restore(job, job.state, job.isObstacle)),
      ...waiting.map((job) => this.restore(job, 'restored')),
      ...uncertain.map((job) => this.restore(job, 'unanswered')),
    ]);
    effect(() => {
      const restored = this.ownJobs('restored');
      untracked(() => this.print(restored));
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
   * Without a printer, only the ticket of a terminal's customer without an account is kept, until there is a printer.
   * `whenPrinted` runs when a printer has taken the receipt. If the page was reloaded in between, `printedLate$` emits
   * instead.
   */
  addCouponDataToQueue(data: CouponData, isCopy = false, whenPrinted?: () => void): void {
    const { username } = this.authorizationService;
    const isLoggedAsPlayer = this.authorizationService.isLoggedInAsPlayer();
    const isLoggedAsMerchant = this.authorizationService.isLoggedInAsMerchant();
    const noted = { ...data, isCopy, username, isLoggedAsPlayer, isLoggedAsMerchant };
    if (!this.printers.hasPrinter && !isOfTerminal({ data: noted, isReported: !!whenPrinted })) {
      if (this.printers.isInShop) this.snackbarService.show({ content: NO_PRINTER });
      return;
    }
    // A receipt that is already on its way isn't added again, unless the caller has to know when this very print is
    // done (`whenPrinted`).
    if (!whenPrinted && this.isComing(noted)) return this.print(this.ownJobs('refused'));
    const job: Job = {
      data: noted,
      owed: this.owed.add(noted),
      owner: this.player(),
      mayUseHost: this.printers.isHostOpen,
      isReported: !!whenPrinted,
      state: signal<JobState>('waiting'),
      isObstacle: signal(undefined),
      whenPrinted,
    };
    this.couponsDataQueue.update((jobs) => [...jobs, job]);
    this.keepTicket(job);
    this.print(this.ownJobs('refused'));
  }

  /** Queues the second print of a receipt, which is marked as a copy. */
  addCouponDataCopyToQueue(data: CouponData): void {
    this.addCouponDataToQueue(data, true);
  }

  /** Ids of the coupons whose first receipt hasn't been printed yet, or hasn't been confirmed by the printer. */
  get unfinishedCoupons(): readonly number[] {
    return this.couponsDataQueue().flatMap(({ data, isReported }) => (isReported && isPlaced(data) ? data.id : []));
  }

  /** Tries a coupon again that the printer has refused. Does nothing for any other coupon. */
  printKeptCoupon(id: number): void {
    const isWanted = ({ data }: Job) => isPlaced(data) && data.id === id;
    this.print(this.ownJobs('refused').filter(isWanted), true);
  }

  /** Called when a terminal's customer asks for the tickets that were kept. */
  printKeptTickets(): void {
    for (const job of this.ownJobs('left')) this.move(job, 'unanswered');
    this.print(this.ownJobs('refused'));
  }

  /**
   * Called when a cashier has come to the terminal. It may then sell again, whatever becomes of the refused tickets.
   */
  releaseTerminal(): void {
    for (const job of this.couponsDataQueue().filter(({ isObstacle }) => isObstacle())) {
      job.isObstacle.set(false);
      this.keepTicket(job);
    }
  }

  /**
   * Called with somebody's answer whether a receipt came out. If nobody has answered (`hasPaper` is undefined), the
   * receipt isn't printed again automatically.
   */
  settle(job: Job, hasPaper?: boolean): void {
    if (job.state() !== 'unanswered' && job.state() !== 'left') return;
    if (hasPaper) this.finish(job);
    else if (hasPaper === false) this.print([job]);
    else if (isOfTerminal(job)) this.move(job, 'left');
    else this.remove(job);
  }

  /**
   * For a receipt that was still owed when the station was switched off. The cashier has now said whether it was
   * printed.
   */
  settleOwed(receipt: OwedReceipt, hasPaper: boolean): void {
    if (this.owed.remove(receipt) && !hasPaper) this.addCouponDataToQueue(receipt.data);
  }

  private restore(job: UnfinishedJob, state: JobState, isObstacle?: boolean): Job {
    const { data, isReported, owed } = job;
    const mayBePrintedElsewhere = !!owed && !this.owed.takeBack(owed);
    const whenPrinted = isReported && isPlaced(data) ? () => this.printedLate$.next(data.id) : undefined;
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
   * Whether the same receipt is already on its way to the printer. A receipt that may have been printed doesn't count:
   * somebody has to check that first.
   */
  private isComing(data: CouponData): boolean {
    const isSame = (job: CouponData) =>
      isPlaced(job) && isPlaced(data) && job.id === data.id && job.isCopy === data.isCopy;
    return this.couponsDataQueue().some(
      (job) => isSame(job.data) && this.isOwn(job) && job.state() !== 'unanswered' && job.state() !== 'left',
    );
  }

  private move(job: Job, state: JobState): void {
    job.state.set(state);
    this.keepTicket(job);
  }

  /**
   * Stores a terminal's tickets over a restart: the sportsbook lists only today's unprinted ones, and paper may run out
   * in the evening.
   */
  private keepTicket(changed: Job): void {
    if (!isOfTerminal(changed)) return;
    const tickets = this.couponsDataQueue().filter(isOfTerminal);
    this.store.setValue(PRINTED_COUPONS, 'queue', tickets.map(keptJob));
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

  /** Must not leave the job in the state "waiting": the queue would process it again and again. */
  private async process(job: Job): Promise<void> {
    // A terminal tries its own printer first. It may share the configuration of the shop's cashier stations, whose
    // network printer is at the counter.
    const isHostFirst = isSelfService(this.settings);
    // The terminal may have got its printer back since the ticket was added.
    const mayUseHost = job.mayUseHost || (isOfTerminal(job) && this.printers.isHostOpen);
    const printer = await this.printers.select(mayUseHost, isHostFirst);
    if (!printer) {
      if (this.printers.isInShop || job.data.isLoggedAsMerchant) this.takeRefusal(job, NO_ANSWER);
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
      this.remove(job);
      this.snackbarService.show({ content: NOT_DRAWN });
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
    const limit = new Promise<'silent'>((resolve) => setTimeout(() => resolve('silent'), ANSWER_LIMIT));
    const refusal = await Promise.race([printing, limit]).catch((error: unknown) => ({ reason: reasonOf(error) }));
    if (!refusal) return this.finish(job);
    if (refusal === 'silent') return this.ask(job, printing);
    const isKept = !isTooLong(refusal.reason);
    if (!isKept && shorten && 'uuid' in job.data) return this.printImage(job, printer, await shorten());
    this.takeRefusal(job, refusal.reason, isKept);
  }

  private takeRefusal(job: Job, reason: string, mayKeep = true): void {
    const isKept = mayKeep && !isShortLived(job.data);
    if (isKept && isOfTerminal(job)) job.isObstacle.update((isObstacle) => isObstacle ?? true);
    if (isKept) this.move(job, 'refused');
    else this.remove(job);
    if (job.isQuiet) return;
    if (!isKept) return this.snackbarService.show({ content: reason });
    void this.refusals.offer(
      reason,
      () => this.ownJobs('refused').length > 0,
      () => this.print(this.ownJobs('refused')),
    );
  }

  /**
   * The printer hasn't answered. If the app tried again by itself, the receipt might come out twice: somebody has to
   * look.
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

  /** The code of a preview receipt opens the betslip as it was when the receipt was requested. */
  private async storeBetslip(data: CouponData): Promise<string | undefined> {
    if (!('eCoupon' in data) || !data.eCoupon) return undefined;
    return data.eCoupon.code ?? (await firstValueFrom(this.eBetslipService.postBetslipCache(data.eCoupon))).id;
  }
}

/**
 * Whether a receipt is of use only now: a login code, or a betslip's code that the screen shows as well. If it were
 * kept, it would be printed in front of the next person.
 */
const isShortLived = (data: CouponData): boolean =>
  data.type === 'merchant' || ('eCoupon' in data && !!data.eCoupon?.code);

const mayBeOut = ({ state }: Job): boolean => state() === 'printing' || state() === 'unanswered';

/**
 * Whether the receipt is the ticket of a terminal's customer without an account. Somebody else may be at the terminal
 * by now.
 */
const isOfTerminal = ({ data, isReported }: Pick<Job, 'data' | 'isReported'>): boolean =>
  isReported && !data.isLoggedAsPlayer && !data.isLoggedAsMerchant;

const keptJob = (job: Job): KeptJob => {
  const { data, owner, mayUseHost, isReported, state, isObstacle } = job;
  const kept = { data, owner, mayUseHost, isReported };
  if (mayBeOut(job)) return { ...kept, state: 'unanswered' };
  return { ...kept, state: state() === 'waiting' ? 'restored' : state(), isObstacle: isObstacle() };
};

const reasonOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));
