import { type WritableSignal, signal } from '@angular/core';

const revisions = new WeakMap<object, WritableSignal<number>>();

/**
 * Makes the calling signal depend on an object that is mutated, such as a match. Code that mutates the object has to
 * call `recordChanged`.
 */
export function followRecord<T extends object>(record: T): T {
  let revision = revisions.get(record);
  if (!revision) revisions.set(record, (revision = signal(0)));
  revision();
  return record;
}

export const recordChanged = (record: object): void => revisions.get(record)?.update((count) => count + 1);
