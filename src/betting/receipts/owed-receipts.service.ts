import { Service, computed } from '@angular/core';
import { LocalStorageNamespace } from '../../core/device/local-storage.service';
import { type Wish, WishBook } from '../wishes/wish-book';
import { type CouponData, isPlaced } from './receipt-data';

export interface OwedReceipt extends Wish {
  readonly data: CouponData;
  /** Its tab has ended, and no queue holds it. */
  readonly isLeft: boolean;
}

/** A roll of paper that nobody changes for so many sales. */
const MOST_KEPT = 50;

/**
 * The papers that a cashier owes his customers, beyond a station that is switched off. What was written down in its last
 * seconds may be lost, so he is asked about each: none is printed by itself.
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

  /** Tickets and payout slips only, and no name with them. */
  add({ username: _, ...data }: CouponData): Wish | undefined {
    const isOwed = data.isLoggedAsMerchant && !data.isCopy && (isPlaced(data) || data.type === 'payoutConfirmation');
    if (!isOwed) return undefined;
    const wish = this.book.begin();
    this.book.add({ ...wish, data, isLeft: false });
    return wish;
  }

  /** The page was only loaded anew, and its queue goes on. False when another tab has seen to it meanwhile. */
  takeBack(wish: Wish): boolean {
    this.book.change(wish, { isLeft: false });
    return !!this.book.find(wish);
  }

  /** False when another tab has done so before. */
  remove(wish: Wish): boolean {
    const isThere = !!this.book.find(wish);
    this.book.remove(wish);
    return isThere;
  }
}
