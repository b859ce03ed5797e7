import type { FastifyInstance } from 'fastify';
import type { Office, Service } from '../office.ts';
import { fields, refuse, text } from './requests.ts';

/** Calls by which a test or a demo acts on accounts in the operator's place. */
export const accountControls: Service = { base: '/control/accounts', register: registerControls };

function registerControls(app: FastifyInstance, { sessions, accounts }: Office): void {
  /** Ends all logins of an account: `{ login, reason? }`; the app shows the reason. */
  app.post('/log-out', (request) => {
    const sent = fields(request);
    const account = accounts.get(text(sent, 'login'));
    if (!account) throw refuse.request('Nie ma takiego konta', 404);
    const open = [...sessions.of(account)];
    for (const session of open) sessions.logOut(session, text(sent, 'reason') || undefined);
    return { ended: open.length };
  });
}
