import { plainStorage } from '../core/device/plain-storage';
import { hashOf } from './shared-login.service';

const NAME = 'stray-logins';
/** Maximum time in milliseconds for which a gateway may delay a request. */
export const LONGEST_HELD = 30 * 60_000;

interface Sent {
  login: string;
  at: number;
}

/**
 * Logins that were sent but got no response. If such a login reaches the server late, the server may continue that
 * account's unfinished registration in place of the current one.
 */
export const strayLogins = {
  /** Records a login that is being sent. Returns a function that must be called when the response has arrived. */
  note(login: string): () => void {
    const sent = { login: hashOf(login), at: Date.now() };
    keep([...stored(), sent]);
    return () => keep(stored().filter(({ login, at }) => login !== sent.login || at !== sent.at));
  },

  hashes: (): string[] => stored().map(({ login }) => login),
};

function keep(all: Sent[]): void {
  plainStorage.write(NAME, all.length ? JSON.stringify(all) : null);
}

function stored(): Sent[] {
  try {
    const all = JSON.parse(plainStorage.read(NAME) ?? '[]') as Sent[];
    return all.filter(({ at }) => Math.abs(Date.now() - at) < LONGEST_HELD);
  } catch {
    return [];
  }
}
