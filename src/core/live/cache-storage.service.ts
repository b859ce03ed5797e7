import { Service } from '@angular/core';
import type { HttpHeaders } from '@angular/common/http';

const NAME = 'cache-storage-service';
/**
 * How many lists of matches are kept at most. Each choice of sports or leagues has a list at an address of its own, so
 * without a limit they would pile up.
 */
const MOST_ENTRIES = 30;

/**
 * Stores the last good answers to requests for lists of matches, so that a list can be shown before the network has
 * answered.
 */
@Service()
export class CacheStorageService {
  /**
   * Reloads a list of matches and stores the answer. If the server returns an error, the stored list is kept and the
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
    // `keys()` returns the entries in the order in which they were last stored.
    const oldest = (await cache.keys()).slice(0, -MOST_ENTRIES);
    await Promise.all(oldest.map((request) => cache.delete(request)));
    return true;
  }

  /** Returns the stored answer for an address. Fails if there is none, or if it isn't a list. */
  async search<Item>(requestKey: string): Promise<Item[]> {
    const cache = await this.open();
    const body: unknown = await (await cache.match(requestKey))?.json();
    if (!Array.isArray(body)) throw new Error('No stored answer');
    return body as Item[];
  }

  private open(): Promise<Cache> {
    // Browsers offer the response cache only to pages from a secure address.
    if (!('caches' in globalThis)) return Promise.reject(new Error('Browser not support cache API'));
    return caches.open(NAME);
  }
}
