import { DOCUMENT, DestroyRef, Service, inject } from '@angular/core';
import { filter, fromEvent, merge } from 'rxjs';
import { plainStorage } from '../../core/device/plain-storage';

export const TRANSITION = 'door';
/**
 * While a tab logs somebody in or out, it regularly stores the time under this key. If the time were stored under
 * `TRANSITION`, it could overwrite the record of a login or logout that another tab has just started.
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
    // Once the text is in the cookie, it is removed from this tab's memory. If it stayed there, this tab would still
    // read it after another tab has deleted the cookie. A page that was opened as a file has no cookies, so it keeps
    // the text in memory.
    if (this.cookie(name) !== null) plainStorage.write(name, null);
    this.channel.postMessage(name);
  }

  private cookie(name: Name): string | null {
    const value = new RegExp(`(?:^|; )${name}=([^;]+)`).exec(this.document.cookie)?.[1];
    return value === undefined ? null : decodeURIComponent(value);
  }
}
