import { Service, computed } from '@angular/core';
import { LocalStorageNamespace } from '../../core/device/local-storage.service';
import { type PendingOperation, PendingOperations } from '../pending-operations/pending-operations';
import { type CouponData, isPlaced } from './receipt-data';

export interface OwedReceipt extends PendingOperation {
  readonly data: CouponData;
  /** The tab that was to print this receipt is closed: the receipt is printed only if the cashier asks for it. */
  readonly isLeft: boolean;
}

/** How many owed receipts are kept at most: nobody sells so many tickets without replacing an empty paper roll. */
const MOST_KEPT = 50;

/**
 * Remembers the receipts that a cashier owes his customers, even when his station is switched off. What was stored in
 * the station's last seconds may be lost, so no receipt is printed automatically: the cashier is asked about each one.
 */
@Service()
export class OwedReceipts {
  private readonly pending = new PendingOperations<OwedReceipt>({
    store: LocalStorageNamespace.PRINTED_COUPONS,
    field: 'owed',
    isUnderWay: ({ isLeft }) => !isLeft,
    cutOff: { isLeft: true },
    mostKept: MOST_KEPT,
  });

  readonly left = computed(() => this.pending.own().filter(({ isLeft }) => isLeft));

  /** Stores what a cashier owes: only tickets and payout slips, and no name with them. */
  add({ username: _, ...data }: CouponData): PendingOperation | undefined {
    const isOwed = data.isLoggedAsMerchant && !data.isCopy && (isPlaced(data) || data.type === 'payoutConfirmation');
    if (!isOwed) return undefined;
    const operation = this.pending.begin();
    this.pending.add({ ...operation, data, isLeft: false });
    return operation;
  }

  /**
   * Called after a page load, when the queue takes this receipt up again. False when another tab has already dealt with
   * it.
   */
  takeBack(operation: PendingOperation): boolean {
    this.pending.change(operation, { isLeft: false });
    return !!this.pending.find(operation);
  }

  /** False when another tab has removed the receipt before. */
  remove(operation: PendingOperation): boolean {
    const isThere = !!this.pending.find(operation);
    this.pending.remove(operation);
    return isThere;
  }
}
