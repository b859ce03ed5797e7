import type { PendingOperation } from '../pending-operations/pending-operations';
import type { CouponData } from './receipt-data';

const STORE = 'unfinishedReceipts';

export interface UnfinishedJob {
  readonly data: CouponData;
  /**
   * Who was logged in when the receipt was asked for. Until he is back, the receipt waits and is nobody else's
   * business.
   */
  readonly owner?: string;
  readonly mayUseHost: boolean;
  /** Whoever sent the receipt waits for the news that it is on paper. */
  readonly isReported: boolean;
  /** The receipt's entry in `OwedReceipts`. */
  readonly owed?: PendingOperation;
}

interface UnfinishedJobs {
  readonly waiting: readonly UnfinishedJob[];
  /** Receipts that were on their way to the printer when the page closed: there may be a paper. */
  readonly uncertain: readonly UnfinishedJob[];
}

/**
 * Receipts that wait for the printer outlive a restart of the page. They may name a person, so they end with the tab.
 */
export const unfinishedJobs = {
  /** Gives the stored receipts and removes them all: none may come back twice. */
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
