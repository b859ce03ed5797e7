import { fromEvent, merge } from 'rxjs';
import { plainStorage } from '../../core/device/plain-storage';
import { COMMAND_LIMIT } from '../../core/requests/command';
import { uuid } from '../../core/requests/uuid';
import { hashOf } from '../../session/shared-login.service';
import { LONGEST_HELD, strayLogins } from '../../session/stray-logins';

const OWNER = 'registration-owner';
const REQUESTS = 'registration-requests';
/**
 * An upload may take longer than the time limit of a command, so its tab notes at this interval, in milliseconds, that
 * it is still under way.
 */
const HEARTBEAT_INTERVAL = 5_000;

interface Sent {
  id: string;
  /** When the request ended. While it is under way: when it counts as given up, in case its tab has closed. */
  until: number;
  /**
   * Hash of the login that this request registers; only for the first step of a two-step registration. That step
   * doesn't name the person yet, so the server's data don't show whose registration it is.
   */
  login?: string;
  isTaken?: boolean;
}

/** "lost": no answer has come, and the request may still reach the server. */
export type RequestEnd = 'taken' | 'refused' | 'lost';

/** What the tabs of a browser share about the one registration that the server keeps for them all. */
export const sharedRegistration = {
  /**
   * Emits when another tab may have noted something about the registration, and when this tab comes to the front: after
   * a sleep, storage events arrive late.
   */
  changes: () => merge(fromEvent(window, 'storage'), fromEvent(document, 'visibilitychange')),

  owner: (): string | null => plainStorage.read(OWNER),

  takeOver(): string {
    const id = uuid();
    plainStorage.write(OWNER, id);
    return id;
  },

  isRequestUnderWay: (): boolean => requests().some(({ until }) => until > Date.now()),

  /**
   * Notes that a request is being sent, and its login if it is the first of two steps. Returns a function to call when
   * the request has ended.
   */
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
   * Whether the first step of some registration may still reach the server, or a login may bring a registration back.
   * True without storage: nobody knows then what other tabs send.
   */
  mayFirstStepArriveLate: (): boolean =>
    !plainStorage.isKept(OWNER) ||
    !plainStorage.isKept(REQUESTS) ||
    strayLogins.hashes().length > 0 ||
    requests().some(({ login, isTaken }) => login && !isTaken),

  /**
   * Whether the first step of a registration with another login may have reached the server after `since`, or may still
   * reach it.
   */
  isOvertaken: (own: string, since: number): boolean =>
    strayLogins.hashes().some((login) => login !== hashOf(own)) ||
    requests().some(({ login, until, isTaken }) => login && login !== hashOf(own) && (!isTaken || until > since)),
};

function requests(): Sent[] {
  const now = Date.now();
  try {
    const all = JSON.parse(plainStorage.read(REQUESTS) ?? '[]') as Sent[];
    // A request that was noted before the clock was set back doesn't count: it would keep everybody waiting.
    return all.filter(({ until }) => until > now - LONGEST_HELD && until <= now + COMMAND_LIMIT);
  } catch {
    return [];
  }
}
