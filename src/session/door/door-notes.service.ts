import { DOCUMENT, DestroyRef, Service, inject } from '@angular/core';
import { filter, fromEvent, merge } from 'rxjs';
import { plainStorage } from '../../core/device/plain-storage';

export const TRANSITION = 'door';
/**
 * The storage key for the heartbeat of a tab that is logging somebody in or out. It isn't `TRANSITION`, as a heartbeat
 * must never overwrite a newer tab's turn.
 */
export const HEARTBEAT = 'door-pulse';
type Name = typeof TRANSITION | typeof HEARTBEAT;

/**
 * What all tabs must know about a login or logout under way, also after a reload. Where the storage is full or refused,
 * it is kept in a cookie: tabs that share a session share cookies, too.
 */
@Service()
export class DoorNotes {
  private readonly document = inject(DOCUMENT);
  /** Notifies other tabs when a cookie has changed, as browsers don't. */
  private readonly channel = new BroadcastChannel(TRANSITION);

  /** Another tab has written something about a login or logout. */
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

  /** Null removes the stored text. */
  write(name: Name, text: string | null): void {
    plainStorage.write(name, text);
    const unkept = plainStorage.isKept(name) ? null : text;
    if (unkept === null && this.cookie(name) === null) return;
    const value = unkept === null ? '; Max-Age=0' : encodeURIComponent(unkept);
    this.document.cookie = `${name}=${value}; Path=/; SameSite=Lax`;
    // Once the cookie holds the text, this tab's copy in memory is removed: the tab would still read it after another
    // tab has removed the cookie. A page that was opened as a file has no cookies, and keeps its copy.
    if (this.cookie(name) !== null) plainStorage.write(name, null);
    this.channel.postMessage(name);
  }

  private cookie(name: Name): string | null {
    const value = new RegExp(`(?:^|; )${name}=([^;]+)`).exec(this.document.cookie)?.[1];
    return value === undefined ? null : decodeURIComponent(value);
  }
}
