import { DestroyRef, Service, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed, toObservable } from '@angular/core/rxjs-interop';
import { EMPTY, Subject, catchError, filter, first, map, merge, of, pairwise, skip, switchMap } from 'rxjs';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { WebsocketService } from '../../core/live/websocket.service';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { CONNECTION_PROBLEM, type Loaded, valueOf } from '../../core/requests/loaded';
import { type CashoutType, UserType } from '../../records/account.enums';
import type { MyBet } from '../../records/my-bet.model';
import { AuthorizationService } from '../../session/authorization.service';
import { NavigationService } from '../../session/navigation/navigation.service';
import { commands } from '../../session/commands';
import { PlayerSession } from '../../session/player-session';
import { hasSelections, isCashedOut, isCoupon, isOpen } from '../coupon/coupon';
import { CASH_OUT_NOTICES, CashOuts } from './cash-outs.service';
import { type EarlyCashoutRefusal, MyBetsService } from './my-bets.service';
import { OpenedCoupons } from './opened-coupons.service';
import { PayoutsService } from './payout/payouts.service';

/** The coupon that a page shows. Each page provides its own instance. */
@Service({ autoProvided: false })
export class OpenedCoupon {
  private readonly client = inject(MyBetsService);
  private readonly navigation = inject(NavigationService);
  private readonly authorization = inject(AuthorizationService);
  private readonly tapShield = inject(TapShieldService);
  private readonly reads = new Subject<'foreground' | 'background' | 'none'>();
  private readonly held = signal<Loaded<MyBet>>({ state: 'loading' });
  private uuid = '';

  readonly state = this.held.asReadonly();
  readonly coupon = computed(() => valueOf(this.held()));
  /** The settled coupon, after an early cash-out on this page. */
  readonly cashedOut = signal<MyBet | undefined>(undefined);
  readonly cashoutError = signal<EarlyCashoutRefusal | undefined>(undefined);
  /** Whether a cash-out on this page ended with an unknown outcome and the coupon hasn't been reloaded since. */
  readonly isOutdated = signal(false);

  /**
   * Hash of the login of the player who opened this coupon and then logged out. The coupon stays hidden until he logs
   * in again.
   */
  readonly formerPlayer = signal<string | undefined>(undefined);

  private readonly cashOuts = inject(CashOuts);
  private readonly payouts = inject(PayoutsService);
  private readonly openedCoupons = inject(OpenedCoupons);
  private readonly session = inject(PlayerSession);
  private readonly playerHash = this.session.playerHash;
  private readonly dialogs = inject(DialogOutletService);
  private readonly destroyRef = inject(DestroyRef);
  private asked?: MyBet;
  private readonly commands = commands(() => this.isShown(this.asked));
  readonly isCashingOut = this.commands.isSending;
  /**
   * Whether `CashOuts` still remembers a cash-out of this coupon whose response was lost. Unlike `isOutdated`, this
   * survives a restart of the app.
   */
  readonly mayBeCashedOut = computed(() => {
    const coupon = this.coupon();
    return !!coupon && this.cashOuts.isUnconfirmed(coupon);
  });

  constructor() {
    this.reads
      .pipe(
        switchMap((kind) => (kind === 'none' ? EMPTY : this.read(kind === 'background'))),
        takeUntilDestroyed(),
      )
      .subscribe((state) => {
        this.take(state);
        this.resolveUnknownCashOut();
      });
    inject(WebsocketService)
      .myBet$.pipe(takeUntilDestroyed())
      .subscribe(({ betslipId, value, active }) => {
        const coupon = this.coupon();
        // A cash-out offer may arrive after the coupon has been settled. Such an offer is ignored.
        if (coupon?.id === betslipId && isOpen(coupon)) this.take(ready({ ...coupon, earlyAmount: value, active }));
      });
    this.payouts.ended$
      .pipe(
        filter((coupon) => this.isShown(coupon)),
        takeUntilDestroyed(),
      )
      .subscribe((coupon) => {
        this.take(ready(coupon));
        this.refresh();
      });
    toObservable(this.mayBeCashedOut)
      .pipe(pairwise(), takeUntilDestroyed())
      .subscribe(([wasInDoubt]) => wasInDoubt && this.refresh());
    this.followPlayer();
    inject(DestroyRef).onDestroy(() => (this.uuid = ''));
  }

  /**
   * Opens a coupon. `inHand` means that its ticket has just been scanned. Whoever has the ticket may see the coupon,
   * even if it belongs to another player.
   */
  open(uuid: string, inHand = false): void {
    this.uuid = uuid;
    this.formerPlayer.set(undefined);
    this.cashedOut.set(undefined);
    this.cashoutError.set(undefined);
    this.isOutdated.set(false);
    const { myBet } = this.client;
    this.held.set({ state: 'loading' });
    if (myBet()?.uuid !== uuid) myBet.set(undefined);
    const opener = inHand ? undefined : this.openedCoupons.playerOf(uuid);
    if (!opener || opener === this.playerHash()) return this.reads.next('foreground');
    const { isLoggedIn, infoResponseSubject$ } = this.authorization;
    // When the app starts, it isn't known yet who is logged in. The coupon stays hidden until that is known.
    merge(isLoggedIn.pipe(filter((one) => one !== undefined)), infoResponseSubject$.pipe(filter(Boolean)))
      .pipe(first(), takeUntilDestroyed(this.destroyRef))
      .subscribe(() => {
        if (this.uuid !== uuid) return;
        if (opener === this.playerHash()) this.reads.next('foreground');
        else {
          this.closeFor(opener);
          if (this.authorization.isLoggedInAsPlayer()) void this.dialogs.changePage('/', { replaceUrl: true });
        }
      });
  }

  /** Shows a coupon. If another page has already loaded this coupon, it isn't loaded again. */
  openLoaded(uuid: string): void {
    const known = this.client.myBet();
    if (known?.uuid !== uuid) return this.open(uuid);
    this.uuid = uuid;
    this.take(ready(known));
  }

  reload(): void {
    this.held.set({ state: 'loading' });
    this.reads.next('foreground');
  }

  refresh(): void {
    // No refresh during a cash-out: the response could contain the coupon's old state and overwrite the cash-out's
    // result.
    if (!this.isCashingOut() && this.held().state !== 'loading') this.reads.next('background');
  }

  payOut(type: CashoutType): void {
    const coupon = this.coupon();
    if (coupon) this.payouts.begin(coupon, type, () => this.isShown(coupon));
  }

  /** Cashes the coupon out early. `amount` is the cash-out value that the player has seen. */
  async cashOut(amount: number): Promise<void> {
    const coupon = this.coupon();
    if (!coupon || this.isCashingOut()) return;
    this.asked = coupon;
    this.reads.next('none');
    const { id, uuid } = coupon;
    const remember = this.cashOuts.begin(coupon);
    const result = await this.commands.send(this.client.earlyCashout(uuid, amount), {
      checkOutcome: () => this.client.findCashedOut(uuid),
      movesMoney: true,
      onResult: (result) => {
        remember(result);
        this.authorization.intervalBalanceRequest();
        if (this.client.isLoaded) void this.client.refresh();
      },
      notice: ({ state }) => CASH_OUT_NOTICES[state](id),
    });
    if (!result) return;
    if (result.state === 'done') return this.finishEarly(result.answer);
    if (result.state === 'refused' && result.status === 401) return void this.navigation.navigateToLogin();
    if (result.state === 'refused') this.cashoutError.set(result.refusal);
    else this.isOutdated.set(true);
    this.refresh();
  }

  private finishEarly(coupon: MyBet): void {
    this.cashoutError.set(undefined);
    this.cashedOut.set(coupon);
    this.take(ready(coupon));
  }

  /**
   * Checks whether the coupon was cashed out after all, even if the cash-out was refused: the browser may have sent the
   * request twice, and only the second one was refused.
   */
  private resolveUnknownCashOut(): void {
    const coupon = this.coupon();
    const isInDoubt = this.isOutdated() || !!this.cashoutError();
    if (!coupon || !isInDoubt) return;
    this.isOutdated.set(false);
    if (isCashedOut(coupon)) this.finishEarly(coupon);
  }

  /** Whether the page is still open and shows this coupon. */
  private isShown(coupon?: MyBet): boolean {
    return !!this.uuid && coupon?.id === this.coupon()?.id;
  }

  private read(isBackground: boolean) {
    return this.client.getDataByUuid(this.uuid).pipe(
      map((answer) => {
        if (!answer.id) return undefined;
        if (!isCoupon(answer) || !hasSelections(answer)) throw new Error('The sportsbook sent half a coupon');
        return ready(answer);
      }),
      catchError(() => (isBackground ? EMPTY : of<Loaded<MyBet>>({ state: 'failed', reason: CONNECTION_PROBLEM }))),
      // Coupons don't disappear. If a background read doesn't find the coupon, this is a server error and is ignored.
      filter((state) => !!state || !isBackground),
    );
  }

  private take(state: Loaded<MyBet> | undefined): void {
    if (!state) return void this.navigation.navigateTo404();
    this.tapShield.guard();
    this.held.set(state);
    if (state.state !== 'ready') return;
    this.client.myBet.set(state.value);
    const playerHash = this.playerHash();
    if (playerHash && this.authorization.isLoggedInAsPlayer()) this.openedCoupons.remember(this.uuid, playerHash);
  }

  private closeFor(opener: string): void {
    this.formerPlayer.set(opener);
    this.held.set({ state: 'loading' });
    this.reads.next('none');
  }

  /**
   * When a player logs out, the coupon that he opened disappears, because the next person must not see it. A guest who
   * logs in still sees the coupon that he opened. A customer who uses a terminal's own account counts as a guest.
   */
  private followPlayer(): void {
    const { authorization, dialogs, playerHash } = this;
    let known = playerHash();
    let isTerminal = false;
    toObservable(authorization.userType)
      .pipe(filter(Boolean), takeUntilDestroyed())
      .subscribe((kind) => (isTerminal = kind === UserType.terminal));
    toObservable(playerHash)
      .pipe(skip(1), takeUntilDestroyed())
      .subscribe((newHash) => {
        known = newHash;
        if (newHash === undefined) return;
        const former = this.formerPlayer();
        this.formerPlayer.set(undefined);
        if (former === undefined) this.refresh();
        else if (former === newHash) this.reload();
        else void dialogs.changePage('/');
      });
    this.session.changed$.pipe(takeUntilDestroyed()).subscribe(() => {
      if (known === undefined || isTerminal) return;
      this.closeFor(known);
      void dialogs.changePage('/');
    });
  }
}

const ready = (value: MyBet): Loaded<MyBet> => ({ state: 'ready', value });
