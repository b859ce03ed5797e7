import { createPublicKey, createVerify, randomBytes, type KeyObject } from 'node:crypto';
import type { FastifyInstance } from 'fastify';
import type { TerminalAuthResponse } from '../../src/records/session.model.ts';
import { AccountKind, openAccount, type Account } from '../accounts/account.ts';
import { fields, isRecord, refuse, text } from '../accounts/requests.ts';
import type { Session } from '../accounts/sessions.ts';
import { lazyState, type ServerContext, type Service } from '../server-context.ts';

const TOKEN_LIFE = 5 * 60_000;
const MOST_TOKENS = 10_000;
const LONGEST_NAME = 100;
/** The name of a terminal that starts with some credit. All others start with none. */
const DEMO_TERMINAL = 'default_terminal';
const DEMO_CREDIT = 200_00;

const location = { id: 7, name: 'Punkt Karniew', address: 'Rynek 7, Karniew', agent: 'Kiosk Sosna' };

/**
 * Registers the public keys of shop devices, and checks the devices' signatures. A terminal logs in with its signature
 * instead of a password.
 */
export const terminals: Service = { base: '/sportsbook', register: registerTerminals };

/** What the operator can approve a device for: selling bets at the counter, or accepting bank notes. */
const USES = ['till', 'notes'] as const;
type Use = (typeof USES)[number];

interface MappedDevice {
  key: KeyObject;
  /**
   * What the operator has approved the device for. Mapping alone approves nothing, because anybody can map a device.
   */
  uses: readonly Use[];
}
/** Mapped devices by their names. */
const devicesOf = lazyState<ServerContext['accounts'], Map<string, MappedDevice>>(() => new Map());

export function isGenuine(
  { accounts, switches }: ServerContext,
  id: string,
  data: string,
  signature: string,
  requiredUse?: Use,
): boolean {
  const device = devicesOf(accounts).get(id);
  const isApproved = requiredUse ? device?.uses.includes(requiredUse) : !!device?.uses.length;
  if (switches.refuseUnknownDevices && !isApproved) return false;
  // While `refuseUnknownDevices` is off, unmapped devices are accepted, too. Their signatures can't be checked, because
  // the server doesn't have their public keys.
  return !device || createVerify('RSA-SHA1').update(data).verify(device.key, Buffer.from(signature, 'hex'));
}

export const terminalControls: Service = {
  base: '/control/terminal',
  register(app, server) {
    /**
     * Approves a mapped device. Body: `{ name, uses? }`. Without `uses`, the device is approved for everything. An
     * empty list revokes the approval.
     */
    app.post('/approve', (request) => {
      const { uses } = fields(request);
      const name = text(fields(request), 'name');
      const device = devicesOf(server.accounts).get(name);
      if (!device) throw refuse.request('Nie ma takiego urządzenia', 404);
      device.uses = Array.isArray(uses) ? USES.filter((use) => uses.includes(use)) : USES;
      if (!device.uses.includes('notes'))
        for (const session of server.sessions.of(terminalAccount(server, name))) server.sessions.logOut(session);
      return {};
    });
  },
};
/**
 * Name of the terminal that the session belongs to. It stays the same when a player or cashier logs in at the terminal.
 */
export const terminalOf = lazyState<Session, { device?: string }>(() => ({}));

function registerTerminals(app: FastifyInstance, server: ServerContext): void {
  const { clock, sessions, accounts } = server;
  /**
   * Tokens for device logins, with the CSRF token of the cookie session that has asked for each. Only this session can
   * log in with the token, so a stolen signature is useless elsewhere. Its cookie may change meanwhile, for example when
   * a customer logs in, but its CSRF token doesn't.
   */
  const tokens = new Map<string, { until: number; csrf: string }>();
  const devices = devicesOf(accounts);

  app.get('/_api/v1/auth/terminal/generate-token/', (request, reply) => {
    const now = clock.now();
    for (const [token, { until }] of tokens) {
      if (until > now && tokens.size < MOST_TOKENS) break;
      tokens.delete(token);
    }
    const token = randomBytes(16).toString('hex');
    tokens.set(token, { until: now + TOKEN_LIFE, csrf: sessions.open(request, reply).csrf });
    return reply.type('application/json').send(JSON.stringify(token));
  });

  app.post('/_api/v1/auth/terminal/', (request, reply) => {
    const signed = fields(request)['terminal_signed_id'];
    if (!isRecord(signed)) throw refuse.request('Brak podpisu urządzenia');
    const data = text(signed, 'signed_data');
    const { id, token } = readIdentity(data);

    const session = sessions.find(request);
    const asked = tokens.get(token);
    if (!session || asked?.csrf !== session.csrf || asked.until < clock.now())
      throw refuse.request('Token urządzenia wygasł');
    tokens.delete(token);
    const isCashier = sessions.account(request)?.kind === AccountKind.Cashier;
    // After its login, a terminal starts to accept bank notes. So it must be approved for notes. Otherwise customers
    // would put in money that is never credited.
    if (!isGenuine(server, id, data, text(signed, 'signature'), isCashier ? undefined : 'notes')) {
      throw refuse.request('Urządzenie nie jest zatwierdzone albo jego podpis jest nieprawidłowy');
    }

    if (!isCashier) sessions.logIn(session, terminalAccount(server, id), reply);
    // Remembers which device sent this request. If the device's name later passes to a new device, the old device must
    // not sell bets with the new device's permission.
    const device = devices.get(id);
    session.maySell = () =>
      !server.switches.refuseUnknownDevices || (devices.get(id) === device && !!device?.uses.includes('till'));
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
    // If the response was lost, the device sends the same public key again. This must succeed, too.
    if (known?.key.equals(key)) return { name };
    // Only a cashier may replace a device's public key. Otherwise, anybody could register his own key and log in as
    // that device.
    if (known && sessions.account(request)?.kind !== AccountKind.Cashier) {
      throw refuse.request('Urządzenie o tej nazwie jest już zmapowane');
    }
    // The public key of an approved device can't be replaced. Otherwise the device would lose its approval, and the
    // operator might then approve a stranger's key under this name.
    if (known?.uses.length)
      throw refuse.request('To urządzenie jest zatwierdzone. Nowy klucz przyjmiemy, gdy biuro cofnie zatwierdzenie.');
    devices.set(name, { key, uses: [] });
    return { name };
  });
}

/** Returns the terminal's own account, which holds the customers' credit. Creates it if necessary. */
export function terminalAccount({ accounts, clock }: ServerContext, device: string): Account {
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

function readKey(pem: string): KeyObject {
  if (!pem.trim()) throw refuse.request('To urządzenie nie ma klucza, więc nie można go zmapować');
  try {
    return createPublicKey(pem);
  } catch {
    throw refuse.request('Nieprawidłowy klucz publiczny');
  }
}
