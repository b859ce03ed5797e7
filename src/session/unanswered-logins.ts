import { plainStorage } from '../core/device/plain-storage';
import { hashOf } from './shared-login.service';

const NAME = 'stray-logins';
/** Maximum time in milliseconds for which a gateway may delay a request. */
export const MAX_REQUEST_DELAY = 30 * 60_000;

interface Sent {
  login: string;
  at: number;
}

/**
 * Remembers logins that got no response, because they may still reach the server. For example, Adam logs in to finish
 * his registration, gets no response and leaves. If his login arrives while Zofia is registering in the same browser,
 * her data could end up in his account.
 */
export const unansweredLogins = {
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
    return all.filter(({ at }) => Math.abs(Date.now() - at) < MAX_REQUEST_DELAY);
  } catch {
    return [];
  }
}
