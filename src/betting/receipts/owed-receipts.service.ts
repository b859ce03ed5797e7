import { Service, computed } from '@angular/core';
import { LocalStorageNamespace } from '../../core/device/local-storage.service';
import { type Wish, WishBook } from '../wishes/wish-book';
import { type CouponData, isPlaced } from './receipt-data';

export interface OwedReceipt extends Wish {
  readonly data: CouponData;
  /** The tab that was to print this receipt is closed: nobody prints it unless the cashier asks. */
  readonly isLeft: boolean;
}

/** How many owed papers are kept at most: nobody sells so many tickets without changing an empty roll of paper. */
const MOST_KEPT = 50;

/**
 * Remembers the papers that a cashier owes his customers, even when his station is switched off. What was written down
 * in the station's last seconds may be lost, so he is asked about each paper: none is printed by itself.
 */
@Service()
export class OwedReceipts {
  private readonly book = new WishBook<OwedReceipt>({
    store: LocalStorageNamespace.PRINTED_COUPONS,
    field: 'owed',
    isUnderWay: ({ isLeft }) => !isLeft,
    cutOff: { isLeft: true },
    mostKept: MOST_KEPT,
  });

  readonly left = computed(() => this.book.own().filter(({ isLeft }) => isLeft));

  /** Writes down what a cashier owes: tickets and payout slips only, and no name with them. */
  add({ username: _, ...data }: CouponData): Wish | undefined {
    const isOwed = data.isLoggedAsMerchant && !data.isCopy && (isPlaced(data) || data.type === 'payoutConfirmation');
    if (!isOwed) return undefined;
    const wish = this.book.begin();
    this.book.add({ ...wish, data, isLeft: false });
    return wish;
  }

  /**
   * Called after a page load, when the queue goes on with this receipt. False when another tab has seen to it
   * meanwhile.
   */
  takeBack(wish: Wish): boolean {
    this.book.change(wish, { isLeft: false });
    return !!this.book.find(wish);
  }

  /** False when another tab has removed the receipt before. */
  remove(wish: Wish): boolean {
    const isThere = !!this.book.find(wish);
    this.book.remove(wish);
    return isThere;
  }
}
