import { type WritableSignal, signal } from '@angular/core';

const revisions = new WeakMap<object, WritableSignal<number>>();

/**
 * Offer records change in place, which no signal notices. A view that shows one reads it after `followRecord`, and
 * whoever changes it calls `recordChanged`: only the views of that record are then worked out again.
 */
export function followRecord<T extends object>(record: T): T {
  let revision = revisions.get(record);
  if (!revision) revisions.set(record, (revision = signal(0)));
  revision();
  return record;
}

export const recordChanged = (record: object): void => revisions.get(record)?.update((count) => count + 1);
