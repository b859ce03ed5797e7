import type { FastifyInstance } from 'fastify';
import type { ServerContext, Service } from '../server-context.ts';
import { fields, refuse, text } from './requests.ts';

/** Routes for tests and demos. They do to accounts what the operator's staff would do. */
export const accountControls: Service = { base: '/control/accounts', register: registerControls };

function registerControls(app: FastifyInstance, { sessions, accounts }: ServerContext): void {
  /** Logs an account out on all devices. Body: `{ login, reason? }`. The app shows the reason to the player. */
  app.post('/log-out', (request) => {
    const sent = fields(request);
    const account = accounts.get(text(sent, 'login'));
    if (!account) throw refuse.request('Nie ma takiego konta', 404);
    const open = [...sessions.of(account)];
    for (const session of open) sessions.logOut(session, text(sent, 'reason') || undefined);
    return { ended: open.length };
  });
}
