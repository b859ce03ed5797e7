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
import { KeptNotices } from '../../wishes/kept-notices.service';
import { type Wish, WishBook } from '../../wishes/wish-book';
import { MyBetsService } from '../my-bets.service';
import { MyBetsPayoutService } from './my-bets-payout.service';

/** A win that somebody at this device has asked for. */
export interface Payout extends Wish {
  readonly type: CashoutType;
  /** As it was read by whoever asked. */
  readonly coupon: MyBet;
  readonly state:
    | 'to-confirm' // by the cashier
    | 'under-way'
    | 'unknown'
    | 'put-aside' // unknown still, and out of the way of others
    | 'paid'; // and the cashier hasn't handed the money out yet
  /** It is paid, and nobody but the cashier can say whether by this till: the services here book no keys. */
  readonly found?: MyBet;
  /** When it last went out. */
  readonly sentAt?: number;
}

/** A terminal's customer has no paper yet. */
export const IN_CREDIT = 'dopisano do stanu konta terminala. Voucher wydrukuje przycisk „Wypłać” u góry.';

/** Longer than it takes to read a system of eight rows. */
const BEARER_STAYS = 60_000;

/** After a lost answer they speak of the session, not of the payout. */
const OF_THE_SESSION = [401, 403];

/** It is asked about so long after it went out that the sportsbook can't be at it any more. */
const isOverdue = ({ state, sentAt = 0 }: Payout): boolean =>
  state !== 'to-confirm' && Math.abs(Date.now() - sentAt) > COMMAND_LIMIT;

/**
 * Pays wins out: into the session, as a voucher, or in cash by a cashier. Each payout is remembered until its money is
 * where it belongs: beyond the page, another player, a restart.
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
  private readonly notices = inject(KeptNotices);
  private readonly snackbar = inject(SnackbarService);
  private readonly tapShield = inject(TapShieldService);
  private readonly vouchers = inject(VouchersService);

  private readonly book = new WishBook<Payout>({
    store: LocalStorageNamespace.PAYOUTS,
    field: 'coupons',
    isUnderWay: ({ state }) => state === 'under-way',
    // Not sent again by itself: whoever asked may have gone to the cashier with the ticket.
    cutOff: { state: 'unknown' },
  });
  /** Until it is sent, a wish ends with the page. */
  private readonly toConfirm = this.session.state<Payout | undefined>(undefined);
  /** What whoever is here has to know of, one at a time. */
  readonly current = computed(() => this.book.own().find(({ state }) => state !== 'put-aside') ?? this.toConfirm());
  /** The last coupon that was paid into this session. */
  readonly credited = this.session.state<MyBet | undefined>(undefined);
  /** The coupon as it is after a payout or a refusal. */
  readonly ended$ = new Subject<MyBet>();

  /** Nobody knows yet whether this one is paid. */
  openOf({ uuid }: MyBet): Payout | undefined {
    return this.book.own().find(({ coupon, state }) => coupon.uuid === uuid && state === 'put-aside');
  }

  /** `isSeen` tells whether the coupon's page can say that the money has come. */
  begin(coupon: MyBet, type: CashoutType, isSeen: () => boolean): void {
    if (this.current() || !this.isBearerHere(coupon, type)) return;
    const payout = this.propose(coupon, type);
    if (type === CashoutType.MERCHANT) this.merchant.pullOutCashbox();
    else void this.send(payout, isSeen);
  }

  /** Asks the sportsbook, again if need be. */
  async send(payout: Payout, isSeen = () => false): Promise<void> {
    const wasAsked = payout !== this.toConfirm();
    if (wasAsked) {
      const state = this.book.find(payout)?.state;
      if (state !== 'unknown' && state !== 'put-aside') return;
      if (!this.isBearerHere(payout.coupon, payout.type)) return this.book.change(payout, { state: 'put-aside' });
      this.book.change(payout, { state: 'under-way' });
    } else {
      this.toConfirm.set(undefined);
      this.book.add({ ...payout, state: 'under-way' });
    }
    await this.ask(payout, wasAsked, isSeen);
    if (this.book.isOwn(payout)) this.tapShield.restBack();
  }

  private async ask(payout: Payout, wasAsked: boolean, isSeen: () => boolean): Promise<void> {
    if (wasAsked && !environment.idempotencyKeys) return this.lookUp(payout, isSeen);
    const { coupon, key, type } = payout;
    // Sent again, one that never arrived would be made now, and in a shop the ticket's bearer may have gone.
    if (isOverdue(payout) && (type === CashoutType.MERCHANT || this.money.isLoggedInAsTerminal())) {
      const now = await this.read(coupon);
      if (!now) return this.book.change(payout, { state: 'unknown' });
      if (now.isCashoutAvailable) return this.endUnpaid(payout, now);
    }
    this.book.change(payout, { sentAt: Date.now() });
    // What is sent again must not be paid to the next player.
    const payment = outcome(this.client.payout(coupon.uuid, type, key), () => this.book.isOwn(payout));
    const result = await firstValueFrom(payment);
    if (result.state === 'done') this.finish(payout, result.answer, isSeen);
    else if (result.state === 'refused' && !(wasAsked && OF_THE_SESSION.includes(result.status))) {
      const now = await this.read(coupon);
      // A browser sends it twice by itself when the connection breaks. Without keys this is the answer to the second.
      const mayBeOurs = !environment.idempotencyKeys && !!now && !now.isCashoutAvailable;
      if (mayBeOurs && type !== CashoutType.CURRENT_SESSION) return this.settle(payout, now, isSeen);
      // Its page says where it was paid.
      const isInShop = !!now?.merchantData?.payoutInfo?.date;
      if (mayBeOurs && !isInShop) {
        // Into whose session, the record doesn't say.
        this.notices.add(payout, `Kupon numer ${coupon.id} jest już wypłacony. Sprawdź stan konta.`);
        this.money.intervalBalanceRequest();
      } else if (this.book.isOwn(payout) && !(isInShop && isSeen())) this.tellRefusal(result);
      this.giveUp(payout, now);
    } else if (environment.idempotencyKeys) this.book.change(payout, { state: 'unknown' });
    else await this.lookUp(payout, isSeen);
  }

  /** The cashier says that the payout on record is the one of this till. */
  confirmFound(payout: Payout): void {
    if (payout.found) this.finish(payout, payout.found);
  }

  /** The dialog about it is closed. */
  close(payout: Payout): void {
    if (payout.state === 'unknown' && !payout.found) this.book.change(payout, { state: 'put-aside' });
    else if (payout.state !== 'under-way') this.forget(payout);
  }

  /** At a terminal whoever has come since would be paid: he shows the ticket first. A cashier holds it herself. */
  private isBearerHere({ uuid }: MyBet, type: CashoutType): boolean {
    const { inHand, scannedAt } = this.coupons;
    const hasShown = uuid === inHand() && Date.now() - scannedAt < BEARER_STAYS;
    if (config.app !== AppType.terminal || type === CashoutType.MERCHANT || hasShown) return true;
    this.snackbar.show({ content: 'Zeskanuj kupon ponownie, aby wypłacić.' });
    void this.dialogs.open('qrcode-scanner');
    return false;
  }

  private propose(coupon: MyBet, type: CashoutType): Payout {
    const payout: Payout = { ...this.book.begin(), type, coupon, state: 'to-confirm' };
    this.toConfirm.set(payout);
    return payout;
  }

  private finish(payout: Payout, paid: MyBet, isSeen = () => false): void {
    const { coupon, player, type } = payout;
    if (type === CashoutType.MERCHANT) {
      this.book.change(payout, { state: 'paid' });
      this.client.printMerchantPayoutConfirmation(coupon);
    } else {
      const url = paid.cashvioVoucher?.url;
      if (url) this.vouchers.add({ url, coupon: coupon.id, owner: player });
      this.forget(payout);
      void this.vouchers.print();
    }
    if (type === CashoutType.CURRENT_SESSION) {
      const amount = `${amountText(paid.payout.net)} ${paid.currency}`;
      const isOfTerminal = this.book.isOwn(payout) && this.money.isLoggedInAsTerminal();
      const words = isOfTerminal ? `${amount} ${IN_CREDIT}` : `wypłacone ${amount}`;
      this.notices.add(payout, `Kupon numer ${coupon.id}: ${words}`, isSeen());
      if (this.book.isOwn(payout)) {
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
    if (this.book.isOwn(payout)) this.snackbar.show({ content: `Kupon numer ${now.id} nie został wypłacony` });
    this.giveUp(payout, now);
  }

  private giveUp(payout: Payout, now = payout.coupon): void {
    this.forget(payout);
    // The cashier may try again, which is a new wish.
    if (payout.type === CashoutType.MERCHANT && now.isCashoutAvailable && this.book.isOwn(payout))
      this.propose(payout.coupon, payout.type);
    this.ended$.next(now);
  }

  private async read({ uuid }: MyBet): Promise<MyBet | undefined> {
    const coupon = await firstValueFrom(this.coupons.getDataByUuid(uuid)).catch(() => undefined);
    return isCoupon(coupon) ? coupon : undefined;
  }

  /** For services that book no keys: asked again, they might pay twice. */
  private async lookUp(payout: Payout, isSeen: () => boolean): Promise<void> {
    const found = await this.read(payout.coupon);
    if (found) this.settle(payout, found, isSeen);
    else this.book.change(payout, { state: 'unknown' });
  }

  /** By the sportsbook's record, without its answer. */
  private settle(payout: Payout, found: MyBet, isSeen: () => boolean): void {
    const isInShop = !!found.merchantData?.payoutInfo?.date;
    if (found.isCashoutAvailable) {
      if (isOverdue(payout)) this.endUnpaid(payout, found);
      else this.book.change(payout, { state: 'unknown' });
    } else if (payout.type === CashoutType.MERCHANT) this.book.change(payout, { state: 'unknown', found });
    else if (payout.type === CashoutType.CURRENT_SESSION && !isInShop) this.finish(payout, found, isSeen);
    else {
      // Its page says where; a voucher is lost, and only staff can help.
      if (isInShop) {
        if (this.book.isOwn(payout) && !isSeen()) this.client.showRefusal({});
        this.forget(payout);
      } else this.book.change(payout, { state: 'unknown' });
      this.ended$.next(found);
    }
  }

  private tellRefusal({ refusal, status }: { refusal: object; status: number }): void {
    if (status === 401 && this.navigation.checkIfShowLoginModal()) void this.navigation.navigateToLogin();
    else this.client.showRefusal(refusal);
  }

  private forget(payout: Payout): void {
    if (payout === this.toConfirm()) this.toConfirm.set(undefined);
    else this.book.remove(payout);
  }
}
