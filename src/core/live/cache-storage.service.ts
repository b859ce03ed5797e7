import { Service } from '@angular/core';
import type { HttpHeaders } from '@angular/common/http';

const NAME = 'cache-storage-service';
/**
 * How many lists of matches are kept at most. Each choice of sports or leagues has a list at an address of its own, so
 * without a limit they would pile up.
 */
const MOST_ENTRIES = 30;

/**
 * Keeps the last good answer of the latest match-list requests, so that a list shows before the network has answered.
 */
@Service()
export class CacheStorageService {
  /**
   * Reads a list of matches again and stores the answer. After an error answer the stored list stays, and the result is
   * false.
   */
  async cache(requestKey: string, options: { headers?: HttpHeaders } = {}): Promise<boolean> {
    const cache = await this.open();
    const headers = Object.fromEntries(
      (options.headers?.keys() ?? []).map((name) => [name, options.headers?.getAll(name)?.join(', ') ?? '']),
    );
    const response = await fetch(requestKey, { headers });
    if (!response.ok) return false;
    await cache.put(requestKey, response);
    // The cache names its entries in the order in which they were last stored.
    const oldest = (await cache.keys()).slice(0, -MOST_ENTRIES);
    await Promise.all(oldest.map((request) => cache.delete(request)));
    return true;
  }

  /** Gives the stored answer for an address. Fails when there is none, or one that is no list. */
  async search<Item>(requestKey: string): Promise<Item[]> {
    const cache = await this.open();
    const body: unknown = await (await cache.match(requestKey))?.json();
    if (!Array.isArray(body)) throw new Error('No stored answer');
    return body as Item[];
  }

  private open(): Promise<Cache> {
    // Only pages that come from a secure address have a response cache.
    if (!('caches' in globalThis)) return Promise.reject(new Error('Browser not support cache API'));
    return caches.open(NAME);
  }
}
