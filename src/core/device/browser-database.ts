import { firstValueFrom, from, timeout } from 'rxjs';

/** In ms. The app's start and printing wait for the database, and a damaged one may never respond. */
const LONGEST_WAIT = 5_000;

/** Stores values by name in IndexedDB, which writes them to disk at once. `localStorage` may write them later. */
export function browserDatabase(database: string) {
  async function inStore<T>(mode: IDBTransactionMode, act: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
    const opening = indexedDB.open(database);
    opening.onupgradeneeded = () => opening.result.createObjectStore(database);
    const opened = await done(opening);
    try {
      const transaction = opened.transaction(database, mode, { durability: 'strict' });
      const request = act(transaction.objectStore(database));
      // The data aren't on disk when the request has succeeded, only when the whole transaction is complete.
      await new Promise<void>((resolve, reject) => {
        transaction.oncomplete = () => resolve();
        transaction.onabort = () => reject(transaction.error ?? new Error('The database is closed'));
      });
      return request.result;
    } finally {
      opened.close();
    }
  }
  const inTime = <T>(work: Promise<T>, limit = LONGEST_WAIT): Promise<T> =>
    firstValueFrom(from(work).pipe(timeout(limit)));
  return {
    get: <T>(name: string, limit?: number): Promise<T | undefined> =>
      inTime(
        inStore('readonly', (store) => store.get(name) as IDBRequest<T>),
        limit,
      ),
    /** Resolves when the value is on disk. */
    put: (name: string, value: unknown): Promise<unknown> =>
      inTime(inStore('readwrite', (store) => store.put(value, name))),
  };
}

const done = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('The database is closed'));
  });
