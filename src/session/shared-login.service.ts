import { Service } from '@angular/core';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { filter, fromEvent, throttleTime } from 'rxjs';
import { plainStorage } from '../core/device/plain-storage';

const NAME = 'login-of-all-tabs';
const NOBODY = '-';

/**
 * All tabs of a browser share its cookies, so a login in one tab logs in all of them. This service tells the other tabs
 * who is logged in.
 */
@Service()
export class SharedLogin {
  /** Hash of the login of the player who is logged in, as far as this tab knows. `NOBODY` if there is none. */
  private own?: string;

  /** Emits when another tab has learned from the server that somebody else is logged in. */
  readonly changed$ = fromEvent<StorageEvent>(window, 'storage').pipe(
    filter(({ key, newValue }) => key === NAME && !!newValue && newValue !== this.own),
    // If the server gives two tabs different answers about who is logged in, the tabs make each other ask again and
    // again. The limit keeps each tab to one request a second.
    throttleTime(1_000, undefined, { leading: true, trailing: true }),
  );

  /**
   * Emits when the browser has restored this page from its cache and the player may have logged out in the meantime.
   * Cached pages get no storage events.
   */
  readonly restoredFromCache$ = fromEvent<PageTransitionEvent>(window, 'pageshow').pipe(
    filter(({ persisted }) => persisted && (this.isInDoubt || !plainStorage.isKept(NAME))),
  );

  /**
   * Whether somebody other than the player on the screen may be logged in. A request that is sent now could then reach
   * the wrong account.
   */
  get isInDoubt(): boolean {
    return plainStorage.read(NAME) !== this.own;
  }

  /**
   * Called when somebody starts logging in or out. From then on it is unknown who is logged in, until the server has
   * said so.
   */
  invalidate(): void {
    this.own = undefined;
  }

  publish(player: string | undefined): void {
    this.own = player === undefined ? NOBODY : hashOf(player);
    if (this.isInDoubt) plainStorage.write(NAME, this.own);
  }
}

/**
 * Identifies a player without storing his login on the device. With a shorter hash, two players could be mistaken for
 * each other.
 */
export const hashOf = (player: string): string => bytesToHex(sha256(utf8ToBytes(plain(player))).slice(0, 16));

/** Ignores upper and lower case and outer spaces: each of the operator's services may spell a login differently. */
export const isSameLogin = (one: string, other: string): boolean => plain(one) === plain(other);

const plain = (login: string): string => login.trim().toLowerCase();
