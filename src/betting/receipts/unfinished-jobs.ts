import type { Wish } from '../wishes/wish-book';
import type { CouponData } from './receipt-data';

const STORE = 'unfinishedReceipts';

export interface UnfinishedJob {
  readonly data: CouponData;
  /** Who was logged in. What the printer left of it waits for the same one, and is nobody else's business. */
  readonly owner?: string;
  readonly mayUseHost: boolean;
  /** Somebody waits for the news that it is on paper. */
  readonly isReported: boolean;
  /** Its place among the `OwedReceipts`. */
  readonly owed?: Wish;
}

interface UnfinishedJobs {
  readonly waiting: readonly UnfinishedJob[];
  /** On their way when the page closed: there may be a paper. */
  readonly uncertain: readonly UnfinishedJob[];
}

/** What waits for the printer outlives a restart of the page. It may name a person, so it ends with the tab. */
export const unfinishedJobs = {
  /** Leaves nothing behind: a receipt must not come back twice. */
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
