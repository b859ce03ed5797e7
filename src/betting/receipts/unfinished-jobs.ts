import type { PendingOperation } from '../pending-operations/pending-operations';
import type { CouponData } from './receipt-data';

const STORE = 'unfinishedReceipts';

export interface UnfinishedJob {
  readonly data: CouponData;
  /** Who was logged in when the receipt was requested. Until he is back the receipt waits, and nobody else sees it. */
  readonly owner?: string;
  readonly mayUseHost: boolean;
  /** The sender has to know when the receipt is printed. */
  readonly isReported: boolean;
  /** The receipt's entry in `OwedReceipts`. */
  readonly owed?: PendingOperation;
}

interface UnfinishedJobs {
  readonly waiting: readonly UnfinishedJob[];
  /** Receipts that were on their way to the printer when the page closed: they may have been printed. */
  readonly uncertain: readonly UnfinishedJob[];
}

/**
 * Stores the receipts that wait for the printer over a reload of the page. They may name a person, so they are deleted
 * with the tab.
 */
export const unfinishedJobs = {
  /** Returns the stored receipts and deletes them all: none may be restored twice. */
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
