import type { PendingOperation } from '../pending-operations/pending-operations';
import type { CouponData } from './receipt-data';

const STORE = 'unfinishedReceipts';

export interface UnfinishedJob {
  readonly data: CouponData;
  /** Hash of the login of the player who requested the receipt. The receipt waits until this player is logged in. */
  readonly owner?: string;
  readonly mayUseHost: boolean;
  /** Whether the app has to tell the sportsbook that the receipt has been printed. */
  readonly isReported: boolean;
  /**
   * Set only for a cashier's tickets and payout slips: the stored note that the customer must still get this receipt.
   */
  readonly owed?: PendingOperation;
}

interface UnfinishedJobs {
  readonly waiting: readonly UnfinishedJob[];
  /** Receipts that were being printed when the page closed. Nobody knows whether the printer finished them. */
  readonly uncertain: readonly UnfinishedJob[];
}

/**
 * Keeps unprinted receipts while the page reloads. They may contain personal data, so they are in the session storage,
 * which is cleared when the tab closes.
 */
export const unfinishedJobs = {
  /** Returns the stored receipts and deletes them, so that none is restored twice. */
  take(): UnfinishedJobs {
    try {
      const text = sessionStorage.getItem(STORE);
      sessionStorage.removeItem(STORE);
      if (text) return JSON.parse(text) as UnfinishedJobs;
    } catch (error) {
      console.error('No receipts of the last run', error);
    }
    return { waiting: [], uncertain: [] };
  },

  leave(jobs: UnfinishedJobs): void {
    try {
      sessionStorage.setItem(STORE, JSON.stringify(jobs));
    } catch (error) {
      console.error('The receipts that wait for the printer are lost', error);
    }
  },
};
