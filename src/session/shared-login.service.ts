import { Service } from '@angular/core';
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import { filter, fromEvent, throttleTime } from 'rxjs';
import { plainStorage } from '../core/device/plain-storage';

const NAME = 'login-of-all-tabs';
const NOBODY = '-';

/**
 * The tabs of a browser share its cookies, so a login in one of them is the login of all. Here each tab tells the
 * others whom the server has named as logged in.
 */
@Service()
export class SharedLogin {
  /** Hash of the login of whoever is logged in, as far as this tab knows. */
  private own?: string;

  /** The server has told another tab that somebody else is logged in. */
  readonly changed$ = fromEvent<StorageEvent>(window, 'storage').pipe(
    filter(({ key, newValue }) => key === NAME && !!newValue && newValue !== this.own),
    // If the server names different players to two tabs, each makes the other ask again, without end. This limits them
    // to one request a second.
    throttleTime(1_000, undefined, { leading: true, trailing: true }),
  );

  /**
   * The browser has restored a page from its cache. That page got no events meanwhile, and its player may have left.
   */
  readonly missed$ = fromEvent<PageTransitionEvent>(window, 'pageshow').pipe(
    filter(({ persisted }) => persisted && (this.isInDoubt || !plainStorage.isKept(NAME))),
  );

  /** Whether a request that is sent now may reach the account of a player who isn't on the screen. */
  get isInDoubt(): boolean {
    return plainStorage.read(NAME) !== this.own;
  }

  /** Called when somebody begins to log in or out: who is logged in is unknown until the server has named him. */
  doubt(): void {
    this.own = undefined;
  }

  tell(player: string | undefined): void {
    this.own = player === undefined ? NOBODY : hashOf(player);
    if (this.isInDoubt) plainStorage.write(NAME, this.own);
  }
}

/**
 * A hash that tells players apart and leaves no name on the device. It is so long that nobody can make up a login with
 * another player's hash.
 */
export const hashOf = (player: string): string => bytesToHex(sha256(utf8ToBytes(plain(player))).slice(0, 16));

/** Ignores capitals and outer spaces, as each of the operator's services may spell a login in its own way. */
export const isSameLogin = (one: string, other: string): boolean => plain(one) === plain(other);

const plain = (login: string): string => login.trim().toLowerCase();
