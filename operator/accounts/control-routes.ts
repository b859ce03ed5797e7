import type { FastifyInstance } from 'fastify';
import type { Account } from './account.ts';
import { fields, refuse, text } from './requests.ts';
import type { Sessions } from './sessions.ts';

/** What a test or a demo does from the operator's side of the counter. */
export function registerAccountControls(
  app: FastifyInstance,
  sessions: Sessions,
  accounts: ReadonlyMap<string, Account>,
): void {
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
