import { Service, computed } from '@angular/core';
import { LocalStorageNamespace } from '../../core/device/local-storage.service';
import { hasFields } from '../../core/device/stored-list';
import { type PendingOperation, PendingOperations } from '../pending-operations/pending-operations';
import { type CouponData, isPlaced } from './receipt-data';

export interface OwedReceipt extends PendingOperation {
  readonly data: CouponData;
  /**
   * Whether the tab that should have printed this receipt was closed. The cashier is then asked whether the receipt was
   * printed.
   */
  readonly isLeft: boolean;
}

/**
 * Maximum number of stored receipts. They accumulate while the printer can't print, for example without paper, and a
 * cashier notices that long before there are 50.
 */
const MOST_KEPT = 50;

/**
 * Stores the receipts that a cashier still owes to customers. After a power cut, a stored receipt may already have been
 * printed, so the app asks the cashier.
 */
@Service()
export class OwedReceipts {
  private readonly pending = new PendingOperations<OwedReceipt>({
    store: LocalStorageNamespace.PRINTED_COUPONS,
    field: 'owed',
    isReadable: hasFields('key', 'data'),
    isUnderWay: ({ isLeft }) => !isLeft,
    ifInterrupted: { isLeft: true },
    mostKept: MOST_KEPT,
  });

  readonly left = computed(() => this.pending.own().filter(({ isLeft }) => isLeft));

  /**
   * Stores a cashier's ticket or payout slip. Personal data must not be stored here: the cashier's login is left out,
   * and slips with the payee's name aren't stored at all.
   */
  add({ username: _, ...data }: CouponData): PendingOperation | undefined {
    const isOwed = data.isLoggedAsMerchant && !data.isCopy && (isPlaced(data) || data.type === 'payoutConfirmation');
    if (!isOwed) return undefined;
    const operation = this.pending.begin();
    this.pending.add({ ...operation, data, isLeft: false });
    return operation;
  }

  /**
   * Called when the print queue resumes this receipt after a page load. Returns false if another tab has already dealt
   * with the receipt.
   */
  takeBack(operation: PendingOperation): boolean {
    this.pending.change(operation, { isLeft: false });
    return !!this.pending.find(operation);
  }

  /** Returns false if another tab has already removed the receipt. */
  remove(operation: PendingOperation): boolean {
    const isThere = !!this.pending.find(operation);
    this.pending.remove(operation);
    return isThere;
  }
}
