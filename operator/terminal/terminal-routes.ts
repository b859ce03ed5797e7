import { createPublicKey, createVerify, randomBytes, type KeyObject } from 'node:crypto';
import type { FastifyInstance } from 'fastify';
import type { TerminalAuthResponse } from '../../src/records/session.model.ts';
import { AccountKind, openAccount, type Account } from '../accounts/account.ts';
import { fields, isRecord, refuse, text } from '../accounts/requests.ts';
import type { Session } from '../accounts/sessions.ts';
import { lazyState, type Office, type Service } from '../office.ts';

const TOKEN_LIFE = 5 * 60_000;
const MOST_TOKENS = 10_000;
const LONGEST_NAME = 100;
/** The demo's terminal starts with a few notes in; others get their credit from the bank-note acceptor alone. */
const DEMO_TERMINAL = 'default_terminal';
const DEMO_CREDIT = 200_00;

const location = { id: 7, name: 'Punkt Karniew', address: 'Rynek 7, Karniew', agent: 'Kiosk Sosna' };

/** Login of shop terminals and cashiers' devices by a signed text instead of a password. */
export const terminals: Service = { base: '/sportsbook', register: registerTerminals };

/** What the operator can approve a device for: to sell at the counter, or to take bank notes. */
const USES = ['till', 'notes'] as const;
type Use = (typeof USES)[number];

interface MappedDevice {
  key: KeyObject;
  /** What the operator has approved the device for: anybody can map one, and that alone proves nothing. */
  uses: readonly Use[];
}
/** Mapped devices by their names. */
const devicesOf = lazyState<Office['accounts'], Map<string, MappedDevice>>(() => new Map());

/**
 * Whether the device itself has signed the data, and is approved for this use (without `use`: for any). While
 * `refuseUnknownDevices` is off, no approval is needed, and a device that was never mapped is believed.
 */
export function isGenuine(
  { accounts, switches }: Office,
  id: string,
  data: string,
  signature: string,
  use?: Use,
): boolean {
  const device = devicesOf(accounts).get(id);
  const isApproved = use ? device?.uses.includes(use) : !!device?.uses.length;
  if (switches.refuseUnknownDevices && !isApproved) return false;
  return !device || createVerify('RSA-SHA1').update(data).verify(device.key, Buffer.from(signature, 'hex'));
}

export const terminalControls: Service = {
  base: '/control/terminal',
  register(app, office) {
    /**
     * Approves a mapped device: `{ name, uses? }`. Without `uses` it may both sell and take notes; an empty list takes
     * the approval back.
     */
    app.post('/approve', (request) => {
      const { uses } = fields(request);
      const name = text(fields(request), 'name');
      const device = devicesOf(office.accounts).get(name);
      if (!device) throw refuse.request('Nie ma takiego urządzenia', 404);
      device.uses = Array.isArray(uses) ? USES.filter((use) => uses.includes(use)) : USES;
      if (!device.uses.includes('notes'))
        for (const session of office.sessions.of(terminalAccount(office, name))) office.sessions.logOut(session);
      return {};
    });
  },
};
/** The terminal at which the session runs, whoever has logged in there since. */
export const terminalOf = lazyState<Session, { device?: string }>(() => ({}));

function registerTerminals(app: FastifyInstance, office: Office): void {
  const { clock, sessions, accounts } = office;
  const tokens = new Map<string, number>();
  const devices = devicesOf(accounts);

  app.get('/_api/v1/auth/terminal/generate-token/', (_request, reply) => {
    const now = clock.now();
    for (const [token, until] of tokens) {
      if (until > now && tokens.size < MOST_TOKENS) break;
      tokens.delete(token);
    }
    const token = randomBytes(16).toString('hex');
    tokens.set(token, now + TOKEN_LIFE);
    return reply.type('application/json').send(JSON.stringify(token));
  });

  app.post('/_api/v1/auth/terminal/', (request, reply) => {
    const signed = fields(request)['terminal_signed_id'];
    if (!isRecord(signed)) throw refuse.request('Brak podpisu urządzenia');
    const data = text(signed, 'signed_data');
    const { id, token } = readIdentity(data);

    const until = tokens.get(token);
    tokens.delete(token);
    if (!until || until < clock.now()) throw refuse.request('Token urządzenia wygasł', 403);
    const isCashier = sessions.account(request)?.kind === AccountKind.Cashier;
    // A terminal that logs in starts its bank-note acceptor: without an approval it would keep notes that are never
    // credited.
    if (!isGenuine(office, id, data, text(signed, 'signature'), isCashier ? undefined : 'notes')) {
      throw refuse.request('Urządzenie nie jest zatwierdzone albo jego podpis jest nieprawidłowy', 403);
    }

    const session = sessions.open(request, reply);
    if (!isCashier) sessions.logIn(session, terminalAccount(office, id), reply);
    // Another device may be mapped under this name later: the approval of that device doesn't allow this one to sell.
    const device = devices.get(id);
    session.maySell = () =>
      !office.switches.refuseUnknownDevices || (devices.get(id) === device && !!device?.uses.includes('till'));
    terminalOf(session).device = id;
    return {
      type: isCashier ? 'merchant' : 'terminal',
      name: id,
      login: session.account!.login,
      hasToken: true,
      location,
    } satisfies TerminalAuthResponse;
  });

  app.post('/_api/v1/auth/terminal/map/', (request) => {
    const sent = fields(request);
    const name = text(sent, 'name').trim();
    if (!name || name.length > LONGEST_NAME) throw refuse.request('Podaj nazwę urządzenia');
    const key = readKey(text(sent, 'public_key'));
    const known = devices.get(name);
    // A device that sends the same public key again stays as it is: the first answer may have been lost.
    if (key && known?.key.equals(key)) return { name };
    // Whoever could replace a device's public key could log in as that device.
    if (known && sessions.account(request)?.kind !== AccountKind.Cashier) {
      throw refuse.request('Urządzenie o tej nazwie jest już zmapowane', 403);
    }
    if (!key) return { name };
    // An approved device keeps its public key. With a new one it would lose its approval, and the operator might then
    // approve a stranger's key under this name.
    if (known?.uses.length)
      throw refuse.request(
        'To urządzenie jest zatwierdzone. Nowy klucz przyjmiemy, gdy biuro cofnie zatwierdzenie.',
        403,
      );
    devices.set(name, { key, uses: [] });
    return { name };
  });
}

/** Every terminal has an account of its own, which holds the money that was put in. */
export function terminalAccount({ accounts, clock }: Office, device: string): Account {
  const login = `terminal:${device}`;
  const known = accounts.get(login);
  if (known) return known;
  const account = openAccount({ id: 10_000 + accounts.size, login, password: '', kind: AccountKind.Terminal });
  if (device === DEMO_TERMINAL) account.ledger.book({ at: clock.now(), kind: 'opening', amount: DEMO_CREDIT });
  accounts.set(login, account);
  return account;
}

function readIdentity(data: string): { id: string; token: string } {
  let identity: unknown;
  try {
    identity = JSON.parse(data);
  } catch {
    identity = undefined;
  }
  const id = isRecord(identity) ? text(identity, 'id') : '';
  if (!isRecord(identity) || !id || id.length > LONGEST_NAME) throw refuse.request('Nieprawidłowy podpis urządzenia');
  return { id, token: text(identity, 'user_data') };
}

/** A device that sends no public key can't be checked: it stays an unknown one. */
function readKey(pem: string): KeyObject | undefined {
  if (!pem.trim()) return undefined;
  try {
    return createPublicKey(pem);
  } catch {
    throw refuse.request('Nieprawidłowy klucz publiczny');
  }
}
