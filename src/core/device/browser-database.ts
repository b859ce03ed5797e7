import { firstValueFrom, from, timeout } from 'rxjs';

/** In ms: the longest wait for a read. The app's start waits for reads, and a damaged database may never respond. */
const READ_TIMEOUT = 5_000;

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
  return {
    get: <T>(name: string, limit = READ_TIMEOUT): Promise<T | undefined> =>
      firstValueFrom(from(inStore('readonly', (store) => store.get(name) as IDBRequest<T>)).pipe(timeout(limit))),
    /** Resolves when the value is on disk. */
    put: (name: string, value: unknown): Promise<unknown> => inStore('readwrite', (store) => store.put(value, name)),
  };
}

const done = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('The database is closed'));
  });
