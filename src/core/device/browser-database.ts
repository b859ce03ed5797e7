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
      return await done(act(opened.transaction(database, mode, { durability: 'strict' }).objectStore(database)));
    } finally {
      opened.close();
    }
  }
  return {
    get: <T>(name: string): Promise<T | undefined> =>
      firstValueFrom(
        from(inStore('readonly', (store) => store.get(name) as IDBRequest<T>)).pipe(timeout(READ_TIMEOUT)),
      ),
    put: (name: string, value: unknown): Promise<unknown> => inStore('readwrite', (store) => store.put(value, name)),
  };
}

const done = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error('The database is closed'));
  });
