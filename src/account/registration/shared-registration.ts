import { fromEvent, merge } from 'rxjs';
import { plainStorage } from '../../core/device/plain-storage';
import { COMMAND_LIMIT } from '../../core/requests/command';
import { uuid } from '../../core/requests/uuid';
import { hashOf } from '../../session/shared-login.service';
import { LONGEST_HELD, strayLogins } from '../../session/stray-logins';

const OWNER = 'registration-owner';
const REQUESTS = 'registration-requests';
/**
 * Interval in milliseconds at which a tab notes that its request is still running. Otherwise, other tabs would stop
 * waiting for it during a long upload.
 */
const HEARTBEAT_INTERVAL = 5_000;

interface Sent {
  id: string;
  /** While the request is running: when other tabs stop waiting for it. Afterwards: when it ended. */
  until: number;
  /**
   * Hash of the login in this request. Set only for the first step of a two-step registration, because that step
   * contains no name or telephone number to identify it.
   */
  login?: string;
  isTaken?: boolean;
}

/** "lost" means that there was no response. The request may still reach the server. */
export type RequestEnd = 'taken' | 'refused' | 'lost';

/**
 * Information that the browser's tabs share about the registration, because the server keeps only one for all of them.
 */
export const sharedRegistration = {
  /**
   * Emits when another tab may have changed the shared information. Also emits when this tab becomes visible, because
   * storage events arrive late after a phone has slept.
   */
  changes: () => merge(fromEvent(window, 'storage'), fromEvent(document, 'visibilitychange')),

  owner: (): string | null => plainStorage.read(OWNER),

  takeOver(): string {
    const id = uuid();
    plainStorage.write(OWNER, id);
    return id;
  },

  isRequestUnderWay: (): boolean => requests().some(({ until }) => until > Date.now()),

  /** Tells the other tabs that a request is being sent. Call the returned function when the request has ended. */
  noteRequest(login?: string): (end: RequestEnd) => void {
    const sent: Sent = { id: uuid(), until: Date.now() + COMMAND_LIMIT, login: login && hashOf(login) };
    const note = (now?: Sent) => {
      const all = [...requests().filter(({ id }) => id !== sent.id), ...(now ? [now] : [])];
      plainStorage.write(REQUESTS, all.length ? JSON.stringify(all) : null);
    };
    note(sent);
    const beat = setInterval(
      () => note({ ...sent, until: Math.max(sent.until, Date.now() + 2 * HEARTBEAT_INTERVAL) }),
      HEARTBEAT_INTERVAL,
    );
    return (end) => {
      clearInterval(beat);
      note(sent.login && end !== 'refused' ? { ...sent, until: Date.now(), isTaken: end === 'taken' } : undefined);
    };
  },

  /**
   * Whether a request that was already sent may still replace the registration on the server. Always true without
   * storage, because this tab can't know what other tabs have sent.
   */
  mayFirstStepArriveLate: (): boolean =>
    !plainStorage.isKept(OWNER) ||
    !plainStorage.isKept(REQUESTS) ||
    strayLogins.hashes().length > 0 ||
    requests().some(({ login, isTaken }) => login && !isTaken),

  /**
   * Whether somebody else's registration may have replaced this one on the server after `since`, or may still replace
   * it. `own` is the login of this registration.
   */
  isOvertaken: (own: string, since: number): boolean =>
    strayLogins.hashes().some((login) => login !== hashOf(own)) ||
    requests().some(({ login, until, isTaken }) => login && login !== hashOf(own) && (!isTaken || until > since)),
};

function requests(): Sent[] {
  const now = Date.now();
  try {
    const all = JSON.parse(plainStorage.read(REQUESTS) ?? '[]') as Sent[];
    // Ignores requests whose `until` is too far in the future, which happens if the clock was set back. Other dialogs
    // would wait for them too long.
    return all.filter(({ until }) => until > now - LONGEST_HELD && until <= now + COMMAND_LIMIT);
  } catch {
    return [];
  }
}
