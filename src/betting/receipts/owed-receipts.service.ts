import { Service, computed } from '@angular/core';
import { LocalStorageNamespace } from '../../core/device/local-storage.service';
import { type PendingOperation, PendingOperations } from '../pending-operations/pending-operations';
import { type CouponData, isPlaced } from './receipt-data';

export interface OwedReceipt extends PendingOperation {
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
  private readonly pending = new PendingOperations<OwedReceipt>({
    store: LocalStorageNamespace.PRINTED_COUPONS,
    field: 'owed',
    isUnderWay: ({ isLeft }) => !isLeft,
    cutOff: { isLeft: true },
    mostKept: MOST_KEPT,
  });

  readonly left = computed(() => this.pending.own().filter(({ isLeft }) => isLeft));

  /** Writes down what a cashier owes: tickets and payout slips only, and no name with them. */
  add({ username: _, ...data }: CouponData): PendingOperation | undefined {
    const isOwed = data.isLoggedAsMerchant && !data.isCopy && (isPlaced(data) || data.type === 'payoutConfirmation');
    if (!isOwed) return undefined;
    const operation = this.pending.begin();
    this.pending.add({ ...operation, data, isLeft: false });
    return operation;
  }

  /**
   * Called after a page load, when the queue goes on with this receipt. False when another tab has seen to it
   * meanwhile.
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
