import { type WritableSignal, signal } from '@angular/core';

const revisions = new WeakMap<object, WritableSignal<number>>();

/**
 * Offer records change in place, which no signal notices. So a view passes the record it shows to `followRecord`, and
 * whoever changes a record calls `recordChanged`: then only the views of that record are updated.
 */
export function followRecord<T extends object>(record: T): T {
  let revision = revisions.get(record);
  if (!revision) revisions.set(record, (revision = signal(0)));
  revision();
  return record;
}

export const recordChanged = (record: object): void => revisions.get(record)?.update((count) => count + 1);
