import { fromEvent, merge } from 'rxjs';
import { plainStorage } from '../../core/device/plain-storage';
import { COMMAND_TIMEOUT } from '../../core/requests/command';
import { uuid } from '../../core/requests/uuid';
import { hashOf } from '../../session/shared-login.service';
import { MAX_REQUEST_DELAY, unansweredLogins } from '../../session/unanswered-logins';

const OWNER = 'registration-owner';
const REQUESTS = 'registration-requests';
/**
 * Time in milliseconds between two messages from a tab that is sending a registration. Without these messages, another
 * tab could send its own registration at the same time.
 */
const HEARTBEAT_INTERVAL = 5_000;

interface Sent {
  id: string;
  /**
   * Time at which the other tabs stop waiting for this request. When the request ends, this field is set to the current
   * time.
   */
  until: number;
  /**
   * Hash of the login that the player has chosen. The app treats every request with a login as the first step of a
   * two-step registration, so all other requests must leave this field empty.
   */
  login?: string;
  /** Whether the server has accepted this request. */
  isTaken?: boolean;
}

/** "lost" means that there was no response. The request may still reach the server. */
export type RequestEnd = 'accepted' | 'refused' | 'lost';

/**
 * Lets the browser's tabs know about each other's registrations. The server keeps only one unfinished registration per
 * browser, so a registration in one tab can replace another tab's registration.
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
    const sent: Sent = { id: uuid(), until: Date.now() + COMMAND_TIMEOUT, login: login && hashOf(login) };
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
      note(sent.login && end !== 'refused' ? { ...sent, until: Date.now(), isTaken: end === 'accepted' } : undefined);
    };
  },

  /**
   * True if an older request may still replace the player's new login and password on the server, or if the app can't
   * tell.
   */
  mayFirstStepArriveLate: (): boolean =>
    !plainStorage.isKept(OWNER) ||
    !plainStorage.isKept(REQUESTS) ||
    unansweredLogins.hashes().length > 0 ||
    requests().some(({ login, isTaken }) => login && !isTaken),

  /**
   * Whether the server may now have another person's registration instead of the player's own. If so, the player must
   * not continue, because his personal data could end up in the other person's account.
   */
  isOvertaken: (own: string, since: number): boolean =>
    unansweredLogins.hashes().some((login) => login !== hashOf(own)) ||
    requests().some(({ login, until, isTaken }) => login && login !== hashOf(own) && (!isTaken || until > since)),
};

function requests(): Sent[] {
  const now = Date.now();
  try {
    const all = JSON.parse(plainStorage.read(REQUESTS) ?? '[]') as Sent[];
    // If `until` is more than `COMMAND_TIMEOUT` in the future, the device's clock has been set back since the request
    // was sent. Such a request is ignored, because the next registration would wait far too long for it.
    return all.filter(({ until }) => until > now - MAX_REQUEST_DELAY && until <= now + COMMAND_TIMEOUT);
  } catch {
    return [];
  }
}
