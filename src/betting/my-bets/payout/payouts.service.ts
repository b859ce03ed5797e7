import { Service, computed, inject } from '@angular/core';
import { Subject, firstValueFrom } from 'rxjs';
import { LocalStorageNamespace } from '../../../core/device/local-storage.service';
import { DialogOutletService } from '../../../core/dialogs/dialog-outlet.service';
import { SnackbarService } from '../../../core/messages/snackbar.service';
import { amountText } from '../../../core/money/money';
import { TapShieldService } from '../../../core/page/tap-shield.service';
import { COMMAND_LIMIT, outcome } from '../../../core/requests/command';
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

/** A win that somebody at this device wants to be paid out. */
export interface Payout extends PendingOperation {
  readonly type: CashoutType;
  /** The coupon as it was when its payout was asked for. */
  readonly coupon: MyBet;
  readonly state:
    | 'to-confirm' // the cashier has yet to confirm the payout
    | 'under-way'
    | 'unknown'
    | 'put-aside' // the outcome is still unknown, but the payout's dialog is closed and makes way for others
    | 'paid'; // the payout is on record; a cashier has yet to hand out the money
  /**
   * The coupon's record, when the answer to the payout was lost and the coupon turns out to be paid. Where the services
   * don't support idempotency keys, another till may have paid it: the cashier is asked which one did.
   */
  readonly found?: MyBet;
  /** When the payout was last sent to the sportsbook. */
  readonly sentAt?: number;
}

/** Says where a terminal customer's win is, as no voucher has been printed yet. */
export const IN_CREDIT = 'dopisano do stanu konta terminala. Voucher wydrukuje przycisk „Wypłać” u góry.';

/**
 * How many milliseconds after the scan a ticket's bearer counts as still here: enough to read the page of a system
 * coupon with eight rows.
 */
const BEARER_STAYS = 60_000;

/** When a payout is sent again after a lost answer, these refusals are about the login, not about the payout. */
const OF_THE_SESSION = [401, 403];

/** Whether the payout was sent so long ago that the sportsbook can no longer be working on it. */
const isOverdue = ({ state, sentAt = 0 }: Payout): boolean =>
  state !== 'to-confirm' && Math.abs(Date.now() - sentAt) > COMMAND_LIMIT;

/**
 * Pays wins out: to the account that is logged in, as a voucher, or in cash by a cashier. Each payout is remembered
 * until its money is where it belongs, even if the page is closed, another player comes or the app restarts.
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
  private readonly tapShield = inject(TapShieldService);
  private readonly vouchers = inject(VouchersService);

  private readonly pending = new PendingOperations<Payout>({
    store: LocalStorageNamespace.PAYOUTS,
    field: 'coupons',
    isUnderWay: ({ state }) => state === 'under-way',
    // A payout interrupted by a restart isn't sent again automatically: the customer may have taken the ticket to the
    // cashier.
    cutOff: { state: 'unknown' },
  });
  /** The payout that hasn't been sent yet. It isn't stored, and is gone when the page closes. */
  private readonly toConfirm = this.session.state<Payout | undefined>(undefined);
  /** The payout that the dialog shows now. Others wait. */
  readonly current = computed(() => this.pending.own().find(({ state }) => state !== 'put-aside') ?? this.toConfirm());
  /** The last coupon that was paid to the account that is logged in. */
  readonly credited = this.session.state<MyBet | undefined>(undefined);
  /** The coupon as it is after a payout or a refusal. */
  readonly ended$ = new Subject<MyBet>();

  /** This coupon's payout, if its dialog was closed while nobody knew whether the payout was made. */
  openOf({ uuid }: MyBet): Payout | undefined {
    return this.pending.own().find(({ coupon, state }) => coupon.uuid === uuid && state === 'put-aside');
  }

  /**
   * `isSeen` returns whether the coupon's page is still open. That page shows how the payout has ended, so no notice is
   * needed then.
   */
  begin(coupon: MyBet, type: CashoutType, isSeen: () => boolean): void {
    if (this.current() || !this.isBearerHere(coupon, type)) return;
    const payout = this.propose(coupon, type);
    if (type === CashoutType.MERCHANT) this.merchant.pullOutCashbox();
    else void this.send(payout, isSeen);
  }

  /** Sends the payout to the sportsbook or, if it was sent before, finds out what became of it. */
  async send(payout: Payout, isSeen = () => false): Promise<void> {
    const wasAsked = payout !== this.toConfirm();
    if (wasAsked) {
      const state = this.pending.find(payout)?.state;
      if (state !== 'unknown' && state !== 'put-aside') return;
      if (!this.isBearerHere(payout.coupon, payout.type)) return this.pending.change(payout, { state: 'put-aside' });
      this.pending.change(payout, { state: 'under-way' });
    } else {
      this.toConfirm.set(undefined);
      this.pending.add({ ...payout, state: 'under-way' });
    }
    await this.ask(payout, wasAsked, isSeen);
    if (this.pending.isOwn(payout)) this.tapShield.pauseBackButton();
  }

  private async ask(payout: Payout, wasAsked: boolean, isSeen: () => boolean): Promise<void> {
    if (wasAsked && !environment.idempotencyKeys) return this.lookUp(payout, isSeen);
    const { coupon, key, type } = payout;
    // If the first request never arrived, a second one would make the payout only now, and in a shop the ticket's
    // bearer may have gone.
    if (isOverdue(payout) && (type === CashoutType.MERCHANT || this.money.isLoggedInAsTerminal())) {
      const now = await this.read(coupon);
      if (!now) return this.pending.change(payout, { state: 'unknown' });
      if (now.isCashoutAvailable) return this.endUnpaid(payout, now);
    }
    this.pending.change(payout, { sentAt: Date.now() });
    // Each retry checks first that the same player is still here: nobody else may be paid.
    const payment = outcome(this.client.payout(coupon.uuid, type, key), () => this.pending.isOwn(payout));
    const result = await firstValueFrom(payment);
    if (result.state === 'done') this.finish(payout, result.answer, isSeen);
    else if (result.state === 'refused' && !(wasAsked && OF_THE_SESSION.includes(result.status))) {
      const now = await this.read(coupon);
      // When a connection breaks, the browser itself sends the request again. Without idempotency keys, a refusal may
      // then mean that the first request has already paid.
      const mayBeOurs = !environment.idempotencyKeys && !!now && !now.isCashoutAvailable;
      if (mayBeOurs && type !== CashoutType.CURRENT_SESSION) return this.endByRecord(payout, now, isSeen);
      // When a shop has paid the coupon, the coupon's page names that shop.
      const isInShop = !!now?.merchantData?.payoutInfo?.date;
      if (mayBeOurs && !isInShop) {
        // The sportsbook's record doesn't say whose account got the money.
        this.notices.add(payout, `Kupon numer ${coupon.id} jest już wypłacony. Sprawdź stan konta.`);
        this.money.intervalBalanceRequest();
      } else if (this.pending.isOwn(payout) && !(isInShop && isSeen())) this.tellRefusal(result);
      this.giveUp(payout, now);
    } else if (environment.idempotencyKeys) this.pending.change(payout, { state: 'unknown' });
    else await this.lookUp(payout, isSeen);
  }

  /** Called when the cashier says that this till made the payout on record. */
  confirmFound(payout: Payout): void {
    if (payout.found) this.finish(payout, payout.found);
  }

  /** Called when the payout's dialog is closed. */
  close(payout: Payout): void {
    if (payout.state === 'unknown' && !payout.found) this.pending.change(payout, { state: 'put-aside' });
    else if (payout.state !== 'under-way') this.forget(payout);
  }

  /**
   * Whether the ticket's bearer is here. At a terminal somebody else may have come and would be paid, so the ticket
   * must have been scanned just now. A cashier holds the ticket herself.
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
    // The cashier may try an unpaid coupon again, which is a new payout with a key of its own.
    if (payout.type === CashoutType.MERCHANT && now.isCashoutAvailable && this.pending.isOwn(payout))
      this.propose(payout.coupon, payout.type);
    this.ended$.next(now);
  }

  private async read({ uuid }: MyBet): Promise<MyBet | undefined> {
    const coupon = await firstValueFrom(this.coupons.getDataByUuid(uuid)).catch(() => undefined);
    return isCoupon(coupon) ? coupon : undefined;
  }

  /**
   * Looks up what became of a payout. This is for services without idempotency keys: a second request might pay twice.
   */
  private async lookUp(payout: Payout, isSeen: () => boolean): Promise<void> {
    const found = await this.read(payout.coupon);
    if (found) this.endByRecord(payout, found, isSeen);
    else this.pending.change(payout, { state: 'unknown' });
  }

  /** For a payout whose answer was lost: the coupon's record shows how the payout has ended. */
  private endByRecord(payout: Payout, found: MyBet, isSeen: () => boolean): void {
    const isInShop = !!found.merchantData?.payoutInfo?.date;
    if (found.isCashoutAvailable) {
      if (isOverdue(payout)) this.endUnpaid(payout, found);
      else this.pending.change(payout, { state: 'unknown' });
    } else if (payout.type === CashoutType.MERCHANT) this.pending.change(payout, { state: 'unknown', found });
    else if (payout.type === CashoutType.CURRENT_SESSION && !isInShop) this.finish(payout, found, isSeen);
    else {
      // If a shop has paid, the coupon's page says where. If not, a voucher got lost with the answer, and only staff
      // can help.
      if (isInShop) {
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
