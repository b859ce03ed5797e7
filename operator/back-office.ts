import type { FastifyInstance } from 'fastify';
import { demoAccounts } from './accounts/demo-accounts.ts';
import { Sessions } from './accounts/sessions.ts';
import { Coupons } from './betting/coupons.ts';
import { addDemoCoupons } from './betting/demo-coupons.ts';
import type { Context } from './context.ts';
import { supportIdempotencyKeys } from './idempotency.ts';
import type { Office, Service } from './office.ts';
import * as services from './services.ts';

/** Changing calls to these services must carry the session's token. */
const GUARDED: readonly Service['base'][] = ['/user-api', '/wallet-api', '/payment-api'];

/**
 * Accounts, sessions, coupons and the services that work with them.
 *
 * The server has already registered cookies and multipart. Any other body arrives in `request.body`
 * as a record, whatever its `Content-Type` says: parsed JSON, or the decoded fields of a form.
 */
export async function registerBackOffice(app: FastifyInstance, context: Context): Promise<void> {
  const { clock } = context;
  const sessions = new Sessions(() => clock.now());
  const accounts = new Map(demoAccounts(clock.now()).map((account) => [account.login, account]));
  const coupons = new Coupons(context, sessions);
  addDemoCoupons(coupons, context.offer, clock.now(), accounts.get('gracz')!, accounts.get('kasjer')!);

  const office: Office = { ...context, sessions, accounts, coupons };
  for (const { base, register } of Object.values<Service>(services)) {
    await app.register(
      async (scope) => {
        if (GUARDED.includes(base)) {
          scope.addHook('preHandler', async (request) => {
            if (request.method !== 'GET' && request.method !== 'HEAD') sessions.checkToken(request);
          });
        }
        supportIdempotencyKeys(scope, office);
        register(scope, office);
      },
      { prefix: base },
    );
  }
}
