import { Service, computed, inject, signal } from '@angular/core';
import { Subject, firstValueFrom } from 'rxjs';
import { LocalStorageNamespace, LocalStorageService } from '../../../core/device/local-storage.service';
import { SnackContentEnum, SnackbarService } from '../../../core/messages/snackbar.service';
import { amountText } from '../../../core/money/money';
import { outcome } from '../../../core/requests/command';
import { uuid } from '../../../core/requests/uuid';
import { environment } from '../../../environments/environment';
import { terminalHost } from '../../../native/terminal-host';
import { CashoutType } from '../../../records/account.enums';
import type { MyBet } from '../../../records/my-bet.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { PlayerSession } from '../../../session/player-session';
import { VouchersService } from '../../receipts/vouchers.service';
import { isCoupon } from '../../coupon/coupon';
import { MyBetsService } from '../my-bets.service';
import { MyBetsPayoutService } from './my-bets-payout.service';

/** A win that somebody at this device has asked for. */
export interface Payout {
  /** The sportsbook pays once for it, however often it is asked. */
  readonly key: string;
  /** Mark of who it was. */
  readonly player?: string;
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
}

const { PAYOUTS } = LocalStorageNamespace;
const MOST_KEPT = 10;
/** After a lost answer they speak of the session, not of the payout. */
const OF_THE_SESSION = [401, 403];

/**
 * Pays wins out: into the session, as a voucher, or in cash by a cashier. Each payout is remembered until its money is
 * where it belongs: beyond the page, another player, a restart.
 */
@Service()
export class PayoutsService {
  private readonly client = inject(MyBetsPayoutService);
  private readonly coupons = inject(MyBetsService);
  private readonly session = inject(PlayerSession);
  private readonly money = inject(AuthorizationService);
  private readonly snackbar = inject(SnackbarService);
  private readonly store = inject(LocalStorageService);
  private readonly vouchers = inject(VouchersService);

  private readonly payouts = signal<readonly Payout[]>([]);
  /** By key: whatever else the store holds is another tab's. */
  private readonly known = new Set<string>();
  private readonly own = computed(() => this.payouts().filter(({ player }) => player === this.session.mark()));
  /** What whoever is here has to know of, one at a time. */
  readonly current = computed(() => this.own().find(({ state }) => state !== 'put-aside'));
  /** The last coupon that was paid into this session. */
  readonly credited = this.session.state<MyBet | undefined>(undefined);
  /** The coupon as it is after a payout or a refusal. */
  readonly ended$ = new Subject<MyBet>();

  constructor() {
    this.store.initialize(PAYOUTS);
    // Not sent again by itself: whoever asked may have gone to the cashier with the ticket.
    const left = this.stored.map((one) => (one.state === 'under-way' ? { ...one, state: 'unknown' as const } : one));
    left.forEach(({ key }) => this.known.add(key));
    this.payouts.set(left);
  }

  /** Nobody knows yet whether this one is paid. */
  openOf({ uuid }: MyBet): Payout | undefined {
    return this.own().find(({ coupon, state }) => coupon.uuid === uuid && state === 'put-aside');
  }

  /** `isSeen` tells whether the coupon's page can say that the money has come. */
  begin(coupon: MyBet, type: CashoutType, isSeen: () => boolean): void {
    if (this.current()) return;
    const payout: Payout = { key: uuid(), player: this.session.mark(), type, coupon, state: 'to-confirm' };
    this.keep([...this.payouts(), payout].slice(-MOST_KEPT));
    if (type === CashoutType.MERCHANT) terminalHost.TerminalFiscalDrawerOpen?.();
    else void this.send(payout, isSeen);
  }

  /** Asks the sportsbook, again if need be. */
  async send({ key }: Payout, isSeen = () => false): Promise<void> {
    const payout = this.payouts().find((one) => one.key === key);
    if (!payout || payout.state === 'under-way' || payout.state === 'paid') return;
    const wasAsked = payout.state !== 'to-confirm';
    this.change(payout, { state: 'under-way' });
    if (wasAsked && !environment.idempotencyKeys) return this.lookUp(payout, isSeen);
    const { coupon, type } = payout;
    // What is sent again must not be paid to the next player.
    const payment = outcome(this.client.payout(coupon.uuid, type, key), () => this.isPlayerHere(payout));
    const result = await firstValueFrom(payment);
    if (result.state === 'done') this.finish(payout, result.answer, isSeen);
    else if (result.state === 'refused' && !(wasAsked && OF_THE_SESSION.includes(result.status))) {
      const now = await this.read(coupon);
      // A browser sends it twice by itself when the connection breaks. Without keys this is the answer to the second.
      const mayBeOurs = !environment.idempotencyKeys && type !== CashoutType.CURRENT_SESSION;
      if (mayBeOurs && now && !now.isCashoutAvailable) return this.settle(payout, now, isSeen);
      // Its page says where it was paid.
      const isTold = !!now?.merchantData?.payoutInfo?.date && isSeen();
      if (this.isPlayerHere(payout) && !isTold) this.client.showRefusal(result.refusal);
      this.giveUp(payout, now);
    } else if (environment.idempotencyKeys) this.change(payout, { state: 'unknown' });
    else await this.lookUp(payout, isSeen);
  }

  /** The cashier says that the payout on record is the one of this till. */
  confirmFound(payout: Payout): void {
    if (payout.found) this.finish(payout, payout.found);
  }

  /** The dialog about it is closed. */
  close(payout: Payout): void {
    if (payout.state === 'unknown' && !payout.found) this.change(payout, { state: 'put-aside' });
    else if (payout.state !== 'under-way') this.forget(payout);
  }

  private finish(payout: Payout, paid: MyBet, isSeen = () => false): void {
    const { coupon, player, type } = payout;
    if (type === CashoutType.MERCHANT) {
      this.change(payout, { state: 'paid' });
      this.client.printMerchantPayoutConfirmation(coupon);
    } else {
      const url = paid.cashvioVoucher?.url;
      if (url) this.vouchers.add({ url, coupon: coupon.id, owner: player });
      this.forget(payout);
      void this.vouchers.print();
    }
    if (type === CashoutType.CURRENT_SESSION && this.isPlayerHere(payout)) {
      this.credited.set(paid);
      this.money.intervalBalanceRequest();
      if (!isSeen())
        this.snackbar.show({
          content: `Kupon numer ${coupon.id}: wypłacone ${amountText(paid.payout.net)} ${paid.currency}`,
        });
    }
    this.ended$.next(paid);
  }

  private giveUp(payout: Payout, now = payout.coupon): void {
    // The cashier may try again, which is a new wish.
    if (payout.type === CashoutType.MERCHANT && now.isCashoutAvailable)
      this.change(payout, { state: 'to-confirm', key: uuid() });
    else this.forget(payout);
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
    else this.change(payout, { state: 'unknown' });
  }

  /** By the sportsbook's record, without its answer. */
  private settle(payout: Payout, found: MyBet, isSeen: () => boolean): void {
    const isInShop = !!found.merchantData?.payoutInfo?.date;
    if (found.isCashoutAvailable) {
      this.snackbar.show({ content: SnackContentEnum.CONNECTION_PROBLEM });
      this.giveUp(payout, found);
    } else if (payout.type === CashoutType.MERCHANT) this.change(payout, { state: 'unknown', found });
    else if (payout.type === CashoutType.CURRENT_SESSION && !isInShop) this.finish(payout, found, isSeen);
    else {
      // Its page says where; a voucher is lost, and only staff can help.
      if (isInShop) {
        if (this.isPlayerHere(payout) && !isSeen()) this.client.showRefusal({});
        this.forget(payout);
      } else this.change(payout, { state: 'unknown' });
      this.ended$.next(found);
    }
  }

  private isPlayerHere({ player }: Payout): boolean {
    return player === this.session.mark();
  }

  private change({ key }: Payout, change: Partial<Payout>): void {
    this.keep(this.payouts().map((one) => (one.key === key ? { ...one, ...change } : one)));
  }

  private forget({ key }: Payout): void {
    this.keep(this.payouts().filter((one) => one.key !== key));
  }

  private get stored(): readonly Payout[] {
    return this.store.getValue<Payout[]>(PAYOUTS, 'coupons') ?? [];
  }

  private keep(payouts: readonly Payout[]): void {
    this.payouts.set(payouts);
    payouts.forEach(({ key }) => this.known.add(key));
    this.store.takeOver(PAYOUTS);
    const others = this.stored.filter(({ key }) => !this.known.has(key));
    // Until it is sent, a wish ends with the page.
    const asked = payouts.filter(({ state }) => state !== 'to-confirm');
    this.store.setValue(PAYOUTS, 'coupons', [...others, ...asked]);
  }
}
