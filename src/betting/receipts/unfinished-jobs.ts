import type { CouponData } from './receipt-data';

const STORE = 'unfinishedReceipts';

interface UnfinishedJob {
  readonly data: CouponData;
  readonly owner?: string;
  readonly mayUseHost: boolean;
}

interface UnfinishedJobs<Job> {
  readonly waiting: readonly Job[];
  /** On their way when the page closed: there may be a paper. */
  readonly uncertain: readonly Job[];
}

/** What waits for the printer outlives a restart of the page. It may name a person, so it ends with the tab. */
export const unfinishedJobs = {
  /** Leaves nothing behind: a receipt must not come back twice. */
  take(): UnfinishedJobs<UnfinishedJob> {
    try {
      const text = sessionStorage.getItem(STORE);
      sessionStorage.removeItem(STORE);
      if (text) return JSON.parse(text) as UnfinishedJobs<UnfinishedJob>;
    } catch (error) {
      console.error('No receipts of the last run', error);
    }
    return { waiting: [], uncertain: [] };
  },

  leave(jobs: UnfinishedJobs<UnfinishedJob>): void {
    try {
      sessionStorage.setItem(STORE, JSON.stringify(jobs));
    } catch (error) {
      console.error('The receipts that wait for the printer are lost', error);
    }
  },
};
