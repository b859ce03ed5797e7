import { DOCUMENT, DestroyRef, Service, inject } from '@angular/core';
import { filter, fromEvent, merge } from 'rxjs';
import { plainStorage } from '../../core/device/plain-storage';

export const TRANSITION = 'door';
/**
 * Storage key of the heartbeat that a tab writes while it logs somebody in or out. With a key of its own, it can't
 * overwrite another tab's login or logout in `TRANSITION`.
 */
export const HEARTBEAT = 'door-pulse';
type Name = typeof TRANSITION | typeof HEARTBEAT;

/**
 * Stores what all tabs must know about a login or logout in progress. If the local storage is full or blocked, a cookie
 * is used instead.
 */
@Service()
export class DoorNotes {
  private readonly document = inject(DOCUMENT);
  /** Notifies other tabs when a cookie has changed, because browsers don't do that. */
  private readonly channel = new BroadcastChannel(TRANSITION);

  /** Emits when another tab has written something about a login or logout. */
  readonly changes$ = merge(
    fromEvent<StorageEvent>(window, 'storage').pipe(filter(({ key }) => key === TRANSITION || key === HEARTBEAT)),
    fromEvent(this.channel, 'message'),
  );

  constructor() {
    inject(DestroyRef).onDestroy(() => this.channel.close());
  }

  read(name: Name): string | null {
    return this.cookie(name) ?? plainStorage.read(name);
  }

  /** Stores `text`; null removes the stored text. */
  write(name: Name, text: string | null): void {
    plainStorage.write(name, text);
    const unkept = plainStorage.isKept(name) ? null : text;
    if (unkept === null && this.cookie(name) === null) return;
    const value = unkept === null ? '; Max-Age=0' : encodeURIComponent(unkept);
    this.document.cookie = `${name}=${value}; Path=/; SameSite=Lax`;
    // If the cookie has stored the text, this tab's own copy in memory is removed. Otherwise, the tab would still read
    // that copy after another tab has deleted the cookie. A page that was opened as a file has no cookies, so it must
    // keep its copy.
    if (this.cookie(name) !== null) plainStorage.write(name, null);
    this.channel.postMessage(name);
  }

  private cookie(name: Name): string | null {
    const value = new RegExp(`(?:^|; )${name}=([^;]+)`).exec(this.document.cookie)?.[1];
    return value === undefined ? null : decodeURIComponent(value);
  }
}
