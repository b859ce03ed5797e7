import { Service, computed, effect, inject, signal, untracked } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { Subject, filter, firstValueFrom, merge, startWith } from 'rxjs';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { CommonModalService } from '../../core/messages/common-modal.service';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { RateService } from '../../offer/odds/rate.service';
import { AuthorizationService } from '../../session/authorization.service';
import { PlayerSession } from '../../session/player-session';
import { ModalService } from '../../ui/dialogs/modal.service';
import { EBetslipService } from '../betslip/services/e-betslip/e-betslip.service';
import { type CouponData, isPlaced } from './receipt-data';
import { type Printer, PrintersService } from './printers.service';
import { ReceiptDrawingService } from './receipt-drawing.service';
import { unfinishedJobs } from './unfinished-jobs';

const ANSWER_LIMIT = 30_000;
const NOT_DRAWN = 'Nie udało się przygotować wydruku';

interface Job {
  readonly data: CouponData;
  /** Who was logged in. What the printer left of it waits for the same one, and is nobody else's business. */
  readonly owner?: string;
  readonly mayUseHost: boolean;
  readonly whenPrinted?: () => void;
  /** Nobody is there who asked for this try. */
  isQuiet?: boolean;
}

/**
 * The app's one queue of receipts: each is drawn and printed before the next one begins, and whatever becomes of it, the
 * next one does.
 */
@Service()
export class CouponService {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly commonModalService = inject(CommonModalService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly drawing = inject(ReceiptDrawingService);
  private readonly eBetslipService = inject(EBetslipService);
  private readonly shownDialogs = inject(ModalService).shown;
  private readonly dialogChanges = toObservable(this.shownDialogs);
  private readonly player = inject(PlayerSession).mark;
  private readonly printers = inject(PrintersService);
  private readonly rateService = inject(RateService);
  private readonly router = inject(Router);
  private readonly snackbarService = inject(SnackbarService);

  private readonly couponsDataQueue: Job[] = [];
  /** The printer refused them: no paper, an open lid. */
  private kept: Job[] = [];
  private readonly silent = signal<readonly Job[]>([]);
  /** The printer has never answered: somebody has to look whether there is a paper. */
  readonly unanswered = computed(() => this.silent().filter((job) => this.isForThisPlayer(job)));
  /** Coupons of the last run that turn out to be on paper. */
  readonly printedLate$ = new Subject<number>();
  private underWay?: Job;
  private isWorking = false;
  private isOffering = false;
  private untoldRefusal = '';

  constructor() {
    const { waiting, uncertain } = unfinishedJobs.take();
    this.kept = [...waiting];
    this.silent.set(
      uncertain.map((job) => {
        const { data } = job;
        return isPlaced(data) ? { ...job, whenPrinted: () => this.printedLate$.next(data.id) } : job;
      }),
    );
    // Whose they are is known only with the session.
    if (waiting.length > 0)
      effect(() => {
        this.player();
        untracked(() => this.printKept((job) => waiting.includes(job)));
      });
    addEventListener('pagehide', () =>
      unfinishedJobs.leave({
        waiting: [...this.kept, ...this.couponsDataQueue].filter(outlivesPage),
        uncertain: [...this.silent(), ...(this.underWay ? [this.underWay] : [])].filter(({ data }) => !isLogin(data)),
      }),
    );
  }

  /** Ends at once where nothing prints. `whenPrinted` runs when a printer has taken the receipt, however late. */
  addCouponDataToQueue(data: CouponData, isCopy = false, whenPrinted?: () => void): void {
    if (!this.printers.hasPrinter) return;
    const { username } = this.authorizationService;
    const isLoggedAsPlayer = this.authorizationService.isLoggedInAsPlayer();
    const isLoggedAsMerchant = this.authorizationService.isLoggedInAsMerchant();
    this.printKept();
    this.couponsDataQueue.push({
      data: { ...data, isCopy, username, isLoggedAsPlayer, isLoggedAsMerchant },
      owner: this.player(),
      mayUseHost: this.printers.isHostOpen,
      whenPrinted,
    });
    void this.work();
  }

  /** The second print of a receipt, marked as such. */
  addCouponDataCopyToQueue(data: CouponData): void {
    this.addCouponDataToQueue(data, true);
  }

  /** Coupons that somebody is being asked about. */
  get uncertainCoupons(): readonly number[] {
    return this.silent().flatMap(({ data }) => (isPlaced(data) ? data.id : []));
  }

  /** Tries a coupon again that the printer has refused; nothing for any other. */
  printKeptCoupon(id: number): void {
    this.printKept((job) => isPlaced(job.data) && job.data.id === id, true);
  }

  /** Somebody has looked. Without an answer the receipt is left as it is. */
  settle(job: Job, hasPaper?: boolean): void {
    if (!this.silent().includes(job)) return;
    this.silent.update((jobs) => jobs.filter((one) => one !== job));
    if (hasPaper) job.whenPrinted?.();
    else if (hasPaper === false) this.queue([job]);
  }

  private printKept(isWanted: (job: Job) => boolean = () => true, isQuiet = false): void {
    const wanted = this.kept.filter((job) => this.isForThisPlayer(job) && isWanted(job));
    this.kept = this.kept.filter((job) => !wanted.includes(job));
    this.queue(wanted.map((job) => ({ ...job, isQuiet })));
  }

  private isForThisPlayer({ owner }: Job): boolean {
    return owner === undefined || owner === this.player();
  }

  private queue(jobs: readonly Job[]): void {
    this.couponsDataQueue.push(...jobs);
    void this.work();
  }

  private async work(): Promise<void> {
    if (this.isWorking) return;
    this.isWorking = true;
    for (let job = this.couponsDataQueue.shift(); job; job = this.couponsDataQueue.shift()) {
      this.underWay = job;
      await this.process(job);
    }
    this.underWay = undefined;
    this.isWorking = false;
  }

  private async process(job: Job): Promise<void> {
    const printer = await this.printers.select(job.mayUseHost);
    if (!printer) {
      if (this.printers.isInShop || job.data.isLoggedAsMerchant) this.takeRefusal(job, 'Drukarka nie odpowiada');
      return;
    }
    try {
      const eCoupon = await this.storeBetslip(job.data);
      const draw = (withoutParticipantsSection: boolean) =>
        this.drawing.draw(job.data, {
          width: this.printers.couponWidth,
          rateType: this.rateService.type.value,
          address: this.authorizationService.terminalAuthResponse$.value?.location?.address ?? '',
          printedAt: new Date(),
          withoutParticipantsSection,
          eCoupon,
        });
      const image = await draw(false);
      await this.print(job, printer, image, () => draw(true));
    } catch (error) {
      console.error(error);
      this.snackbarService.show({ content: NOT_DRAWN });
    }
  }

  private async print(
    job: Job,
    printer: Printer,
    image: HTMLCanvasElement,
    shorten?: () => Promise<HTMLCanvasElement>,
  ): Promise<void> {
    const printing = printer.print(image);
    const limit = new Promise<'silent'>((resolve) => setTimeout(() => resolve('silent'), ANSWER_LIMIT));
    const refusal = await Promise.race([printing, limit]).catch((error: unknown) => ({ reason: reasonOf(error) }));
    if (!refusal) return job.whenPrinted?.();
    if (refusal === 'silent') {
      printer.giveUp();
      return this.ask(job, printing);
    }
    const isTooLong = /5002|Printout is too big/.test(refusal.reason);
    if (isTooLong && shorten && 'uuid' in job.data) return this.print(job, printer, await shorten());
    this.takeRefusal(job, refusal.reason, !isTooLong);
  }

  private takeRefusal(job: Job, reason: string, mayKeep = true): void {
    const isKept = mayKeep && !isLogin(job.data);
    if (isKept) this.kept.push(job);
    if (job.isQuiet) return;
    if (!isKept || this.isOffering || this.isDialogOpen) this.snackbarService.show({ content: reason });
    if (isKept) void this.offerKept(reason);
  }

  /** Printed again by itself, it might be there twice. */
  private ask(job: Job, printing: Promise<void>): void {
    if (isLogin(job.data)) return this.snackbarService.show({ content: 'Drukarka nie odpowiada' });
    this.silent.update((jobs) => [...jobs, job]);
    printing.then(
      () => this.settle(job, true),
      () => undefined,
    );
  }

  /** One question for all that was refused until then, once no other dialog is open. */
  private async offerKept(reason: string): Promise<void> {
    this.untoldRefusal = reason;
    if (this.isOffering) return;
    this.isOffering = true;
    while (this.untoldRefusal) {
      await this.untilNoDialog();
      const title = 'Drukarka nie przyjęła wydruku';
      const message = `${this.untoldRefusal}. Potwierdź, aby wydrukować ponownie.`;
      this.untoldRefusal = '';
      if (this.kept.some((job) => this.isForThisPlayer(job)))
        this.commonModalService.confirm({ title, message, callback: () => this.printKept() });
      await this.untilNoDialog();
    }
    this.isOffering = false;
  }

  private untilNoDialog(): Promise<unknown> {
    const navigations = this.router.events.pipe(filter((event) => event instanceof NavigationEnd));
    return firstValueFrom(
      merge(navigations, this.dialogChanges).pipe(
        startWith(undefined),
        filter(() => !this.isDialogOpen),
      ),
    );
  }

  /** Some have a route, others, as that of a placed coupon, lie over the page by themselves. */
  private get isDialogOpen(): boolean {
    return !!this.dialogs.current || this.shownDialogs().length > 0;
  }

  /** The code of a preview receipt leads to the betslip as it was when the receipt was asked for. */
  private async storeBetslip(data: CouponData): Promise<string | undefined> {
    if (!('eCoupon' in data) || !data.eCoupon) return undefined;
    return (await firstValueFrom(this.eBetslipService.postBetslipCache(data.eCoupon))).id;
  }
}

/** It would come out in front of the next person. */
const isLogin = ({ type }: CouponData): boolean => type === 'merchant';

/** A terminal's own coupons are listed to it again. */
function outlivesPage({ data, whenPrinted }: Job): boolean {
  const isTerminals = !data.isLoggedAsPlayer && !data.isLoggedAsMerchant;
  return !isLogin(data) && !(isTerminals && whenPrinted);
}

const reasonOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));
