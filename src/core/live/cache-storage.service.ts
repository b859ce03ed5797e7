import { Service } from '@angular/core';
import type { HttpHeaders } from '@angular/common/http';

const NAME = 'cache-storage-service';
/**
 * Maximum number of match lists to keep. Each choice of sports and leagues has its own address and list, so there would
 * soon be hundreds.
 */
const MOST_ENTRIES = 30;

/** Stores match lists, so that a page can show a list before the server responds. */
@Service()
export class CacheStorageService {
  /**
   * Loads a match list from the server and stores it. If the server returns an error, the stored list stays and the
   * result is false.
   */
  async cache(requestKey: string, options: { headers?: HttpHeaders } = {}): Promise<boolean> {
    const cache = await this.open();
    const headers = Object.fromEntries(
      (options.headers?.keys() ?? []).map((name) => [name, options.headers?.getAll(name)?.join(', ') ?? '']),
    );
    const response = await fetch(requestKey, { headers });
    if (!response.ok) return false;
    await cache.put(requestKey, response);
    // `keys()` starts with the entry that was stored longest ago.
    const oldest = (await cache.keys()).slice(0, -MOST_ENTRIES);
    await Promise.all(oldest.map((request) => cache.delete(request)));
    return true;
  }

  /** Returns the stored match list for an address. Fails if there is none. */
  async search<Item>(requestKey: string): Promise<Item[]> {
    const cache = await this.open();
    const body: unknown = await (await cache.match(requestKey))?.json();
    if (!Array.isArray(body)) throw new Error('No stored answer');
    return body as Item[];
  }

  private open(): Promise<Cache> {
    // On plain http pages, browsers offer no cache.
    if (!('caches' in globalThis)) return Promise.reject(new Error('Browser not support cache API'));
    return caches.open(NAME);
  }
}
