import { Service, computed, inject } from '@angular/core';
import { Subject, firstValueFrom } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../../core/device/local-storage.service';
import { hasFields } from '../../../core/device/stored-list';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { amountText } from '../../../core/money/money';
import { TapShieldService } from '../../../core/page/tap-shield.service';
import { COMMAND_TIMEOUT, outcome } from '../../../core/requests/command';
import { config } from '../../../environments/config';
import { environment } from '../../../environments/environment';
import { MerchantService } from '../../../native/merchant.service';
import { CashoutType } from '../../../records/account.enums';
import { AppType } from '../../../records/app.enums';
import type { MyBet } from '../../../records/my-bet.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { NavigationService } from '../../../session/navigation/navigation.service';
import { PlayerSession } from '../../../session/player-session';
import { VouchersService } from '../../receipts/vouchers.service';
import { isCoupon } from '../../coupon/coupon';
import { UnreadNotices } from '../../pending-operations/unread-notices.service';
import { type PendingOperation, PendingOperations } from '../../pending-operations/pending-operations';
import { MyBetsService } from '../my-bets.service';
import { MyBetsPayoutService } from './my-bets-payout.service';

/** The requested payout of a coupon's winnings. */
export interface Payout extends PendingOperation {
  readonly type: CashoutType;
  /** The coupon at the time of the request. */
  readonly coupon: MyBet;
  readonly state:
    | 'to-confirm' // the cashier has yet to confirm the payout
    | 'under-way'
    | 'unknown'
    | 'put-aside' // the outcome is still unknown, but the dialog has been closed
    | 'paid'; // the sportsbook has recorded the payout, and the cashier has to hand out the money
  /**
   * The reloaded coupon, if the response to the payout was lost and the coupon has been paid. The cashier is asked
   * whether this till or another one has paid it.
   */
  readonly found?: MyBet;
  /** When the payout was last sent to the sportsbook, as returned by `Date.now()`. */
  readonly sentAt?: number;
}

/** Tells a terminal's customer that the win was added to the terminal's credit, and how to get a voucher for it. */
export const IN_CREDIT = 'dopisano do stanu konta terminala. Voucher wydrukuje przycisk „Wypłać” u góry.';

/**
 * Milliseconds that a customer has, after scanning a ticket, to request its payout. That is enough to read the page of
 * a long system coupon.
 */
const BEARER_STAYS = 60_000;

/**
 * Status codes that refuse the session, not the payout. They don't tell whether an earlier request has already paid.
 */
const OF_THE_SESSION = [401, 403];

/** Whether the payout was sent so long ago that the sportsbook can't still be processing it. */
const isOverdue = ({ state, sentAt = 0 }: Payout): boolean =>
  state !== 'to-confirm' && Math.abs(Date.now() - sentAt) > COMMAND_TIMEOUT;

/**
 * Pays out winnings. Each payout is stored until it is complete, even if the app restarts or another player logs in.
 */
@Service()
export class PayoutsService {
  private readonly client = inject(MyBetsPayoutService);
  private readonly coupons = inject(MyBetsService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly session = inject(PlayerSession);
  private readonly merchant = inject(MerchantService);
  private readonly money = inject(AuthorizationService);
  private readonly navigation = inject(NavigationService);
  private readonly notices = inject(UnreadNotices);
  private readonly snackbar = inject(SnackbarService);
  private readonly store = inject(LocalStorageService);
  private readonly tapShield = inject(TapShieldService);
  private readonly vouchers = inject(VouchersService);

  private readonly pending = new PendingOperations<Payout>({
    store: LocalStorageNamespace.PAYOUTS,
    field: 'coupons',
    isReadable: hasFields('key', 'coupon', 'type'),
    isUnderWay: ({ state }) => state === 'under-way',
    // After a restart, an interrupted payout isn't sent again automatically. The customer may have taken the ticket to
    // a cashier in the meantime.
    ifInterrupted: { state: 'unknown' },
  });
  /** A payout that hasn't been sent yet. It is lost when the page closes. */
  private readonly toConfirm = this.session.state<Payout | undefined>(undefined);
  /** The payout that the dialog shows. */
  readonly current = computed(() => this.pending.own().find(({ state }) => state !== 'put-aside') ?? this.toConfirm());
  /** The last coupon whose winnings were paid to the logged-in account. */
  readonly credited = this.session.state<MyBet | undefined>(undefined);
  /** Emits the updated coupon after its payout has been made or refused. */
  readonly ended$ = new Subject<MyBet>();

  /** This coupon's payout, if the dialog was closed while the outcome was still unknown. */
  openOf({ uuid }: MyBet): Payout | undefined {
    return this.pending.own().find(({ coupon, state }) => coupon.uuid === uuid && state === 'put-aside');
  }

  /**
   * `isSeen` returns whether the coupon's page is still open. If so, no notice is needed, because the page shows the
   * outcome.
   */
  begin(coupon: MyBet, type: CashoutType, isSeen: () => boolean): void {
    if (this.current() || !this.isBearerHere(coupon, type)) return;
    const payout = this.propose(coupon, type);
    if (type === CashoutType.MERCHANT) this.merchant.pullOutCashbox();
    else void this.send(payout, isSeen);
  }

  /** Sends the payout to the sportsbook. If the payout was sent before, this finds out its outcome. */
  async send(payout: Payout, isSeen = () => false): Promise<void> {
    const wasSent = payout !== this.toConfirm();
    if (wasSent) {
      const state = this.pending.find(payout)?.state;
      if (state !== 'unknown' && state !== 'put-aside') return;
      if (!this.isBearerHere(payout.coupon, payout.type)) return this.pending.change(payout, { state: 'put-aside' });
      this.pending.change(payout, { state: 'under-way' });
    } else {
      this.toConfirm.set(undefined);
      this.pending.add({ ...payout, state: 'under-way' });
    }
    await this.ask(payout, wasSent, isSeen);
    if (this.pending.isOwn(payout)) this.tapShield.pauseBackButton();
  }

  private async ask(payout: Payout, wasSent: boolean, isSeen: () => boolean): Promise<void> {
    if (wasSent && !environment.idempotencyKeys) return this.checkOutcome(payout, isSeen);
    const { coupon, key, type } = payout;
    // If the coupon is still unpaid long after the first request, the payout isn't requested again, because the
    // customer may have left.
    if (isOverdue(payout) && (type === CashoutType.MERCHANT || this.money.isLoggedInAsTerminal())) {
      const now = await this.read(coupon);
      if (!now) return this.pending.change(payout, { state: 'unknown' });
      if (now.isCashoutAvailable) return this.endUnpaid(payout, now);
    }
    this.pending.change(payout, { sentAt: Date.now() });
    // From the first request on, only this payout's key leads to its money. So it must outlive a power cut.
    await this.store.untilOnDisk();
    // If another player has logged in, nothing is sent. He must not receive the money.
    const payment = outcome(this.client.payout(coupon.uuid, type, key), () => this.pending.isOwn(payout));
    const result = await firstValueFrom(payment);
    if (result.state === 'done') this.finish(payout, result.answer, isSeen);
    else if (result.state === 'refused' && !(wasSent && OF_THE_SESSION.includes(result.status))) {
      const now = await this.read(coupon);
      // Whether the payout may have been made although it was refused. Without idempotency keys, the browser may have
      // repeated a request that had already succeeded, and only the repeated one was refused.
      const mayBeOurs = !environment.idempotencyKeys && !!now && !now.isCashoutAvailable;
      if (mayBeOurs && type !== CashoutType.CURRENT_SESSION) return this.endByRecord(payout, now, isSeen);
      // `payoutInfo` is set if a shop has paid the coupon.
      const wasPaidInShop = !!now?.merchantData?.payoutInfo?.date;
      if (mayBeOurs && !wasPaidInShop) {
        // The coupon doesn't tell which account received the money, so the player has to check his balance.
        this.notices.add(payout, `Kupon numer ${coupon.id} jest już wypłacony. Sprawdź stan konta.`);
        this.money.intervalBalanceRequest();
      } else if (this.pending.isOwn(payout) && !(wasPaidInShop && isSeen())) this.tellRefusal(result);
      this.giveUp(payout, now);
    } else if (environment.idempotencyKeys) this.pending.change(payout, { state: 'unknown' });
    else await this.checkOutcome(payout, isSeen);
  }

  /**
   * Called when the cashier confirms that this till, and no other, has booked the payout. The app then tells him to
   * hand over the money. If another till has booked the payout, the customer already has his money.
   */
  confirmFound(payout: Payout): void {
    if (payout.found) this.finish(payout, payout.found);
  }

  /** Called when the payout's dialog is closed. */
  close(payout: Payout): void {
    if (payout.state === 'unknown' && !payout.found) this.pending.change(payout, { state: 'put-aside' });
    else if (payout.state !== 'under-way') this.forget(payout);
  }

  /**
   * Whether the customer is still here. At a terminal, the ticket must have been scanned recently, so that the next
   * customer can't take the money.
   */
  private isBearerHere({ uuid }: MyBet, type: CashoutType): boolean {
    const { scannedTicket: inHand, scannedAt } = this.coupons;
    const hasShown = uuid === inHand() && Date.now() - scannedAt < BEARER_STAYS;
    if (config.app !== AppType.terminal || type === CashoutType.MERCHANT || hasShown) return true;
    this.snackbar.show({ content: 'Zeskanuj kupon ponownie, aby wypłacić.' });
    void this.dialogs.open('qrcode-scanner');
    return false;
  }

  private propose(coupon: MyBet, type: CashoutType): Payout {
    const payout: Payout = { ...this.pending.begin(), type, coupon, state: 'to-confirm' };
    this.toConfirm.set(payout);
    return payout;
  }

  private finish(payout: Payout, paid: MyBet, isSeen = () => false): void {
    const { coupon, player, type } = payout;
    if (type === CashoutType.MERCHANT) {
      this.pending.change(payout, { state: 'paid' });
      this.client.printMerchantPayoutConfirmation(coupon);
    } else {
      const url = paid.cashvioVoucher?.url;
      if (url) this.vouchers.add({ url, coupon: coupon.id, owner: player });
      this.forget(payout);
      void this.vouchers.print();
    }
    if (type === CashoutType.CURRENT_SESSION) {
      const amount = `${amountText(paid.payout.net)} ${paid.currency}`;
      const isOfTerminal = this.pending.isOwn(payout) && this.money.isLoggedInAsTerminal();
      const words = isOfTerminal ? `${amount} ${IN_CREDIT}` : `wypłacone ${amount}`;
      this.notices.add(payout, `Kupon numer ${coupon.id}: ${words}`, isSeen());
      if (this.pending.isOwn(payout)) {
        this.credited.set(paid);
        this.money.intervalBalanceRequest();
      }
    } else if (this.vouchers.of(coupon.id))
      this.notices.add(
        payout,
        `Kupon numer ${coupon.id}: voucher zobaczysz po wpisaniu kodu kuponu w „Sprawdź zakład”`,
        isSeen(),
      );
    this.ended$.next(paid);
  }

  private endUnpaid(payout: Payout, now: MyBet): void {
    if (this.pending.isOwn(payout)) this.snackbar.show({ content: `Kupon numer ${now.id} nie został wypłacony` });
    this.giveUp(payout, now);
  }

  private giveUp(payout: Payout, now = payout.coupon): void {
    this.forget(payout);
    // Lets the cashier try again if the coupon is still unpaid. The second try is a new payout with its own idempotency
    // key.
    if (payout.type === CashoutType.MERCHANT && now.isCashoutAvailable && this.pending.isOwn(payout))
      this.propose(payout.coupon, payout.type);
    this.ended$.next(now);
  }

  private async read({ uuid }: MyBet): Promise<MyBet | undefined> {
    const coupon = await firstValueFrom(this.coupons.getDataByUuid(uuid)).catch(() => undefined);
    return isCoupon(coupon) ? coupon : undefined;
  }

  /**
   * Looks up the outcome of a payout instead of repeating the request. Without idempotency keys, a repeated request
   * could pay twice.
   */
  private async checkOutcome(payout: Payout, isSeen: () => boolean): Promise<void> {
    const found = await this.read(payout.coupon);
    if (found) this.endByRecord(payout, found, isSeen);
    else this.pending.change(payout, { state: 'unknown' });
  }

  /** Completes a payout whose response was lost. `found` is the reloaded coupon, which shows whether it was paid. */
  private endByRecord(payout: Payout, found: MyBet, isSeen: () => boolean): void {
    const wasPaidInShop = !!found.merchantData?.payoutInfo?.date;
    if (found.isCashoutAvailable) {
      if (isOverdue(payout)) this.endUnpaid(payout, found);
      else this.pending.change(payout, { state: 'unknown' });
    } else if (payout.type === CashoutType.MERCHANT) this.pending.change(payout, { state: 'unknown', found });
    else if (payout.type === CashoutType.CURRENT_SESSION && !wasPaidInShop) this.finish(payout, found, isSeen);
    else {
      // If no shop has paid, the voucher was probably in the response that was lost. In the state "unknown", the dialog
      // tells the player to ask the staff.
      if (wasPaidInShop) {
        if (this.pending.isOwn(payout) && !isSeen()) this.client.showRefusal({});
        this.forget(payout);
      } else this.pending.change(payout, { state: 'unknown' });
      this.ended$.next(found);
    }
  }

  private tellRefusal({ refusal, status }: { refusal: object; status: number }): void {
    if (status === 401 && this.navigation.checkIfShowLoginModal()) void this.navigation.navigateToLogin();
    else this.client.showRefusal(refusal);
  }

  private forget(payout: Payout): void {
    if (payout === this.toConfirm()) this.toConfirm.set(undefined);
    else this.pending.remove(payout);
  }
}
