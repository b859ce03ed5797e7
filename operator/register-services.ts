import type { FastifyInstance } from 'fastify';
import { demoAccounts } from './accounts/demo-accounts.ts';
import { Sessions } from './accounts/sessions.ts';
import { Coupons } from './betting/coupons.ts';
import { addDemoCoupons } from './betting/demo-coupons.ts';
import type { Context } from './context.ts';
import { supportIdempotencyKeys } from './idempotency.ts';
import type { ServerContext, Service } from './server-context.ts';
import * as services from './services.ts';

/** Services where every request that changes data must carry the session's CSRF token. */
const GUARDED: readonly Service['base'][] = ['/user-api', '/wallet-api', '/payment-api'];

/**
 * Creates the accounts, sessions and coupons, and registers all services.
 *
 * The caller must already have registered the plugins for cookies and multipart bodies. Any other body must
 * arrive in `request.body` as an object: parsed JSON, or the decoded fields of a form.
 */
export async function registerServices(app: FastifyInstance, context: Context): Promise<void> {
  const { clock } = context;
  const sessions = new Sessions(() => clock.now());
  const accounts = new Map(demoAccounts(clock.now()).map((account) => [account.login, account]));
  const coupons = new Coupons(context, sessions);
  addDemoCoupons(coupons, context.offer, clock.now(), accounts.get('gracz')!, accounts.get('kasjer')!);

  const server: ServerContext = { ...context, sessions, accounts, coupons };
  for (const { base, register } of Object.values<Service>(services)) {
    await app.register(
      async (scope) => {
        if (GUARDED.includes(base)) {
          scope.addHook('preHandler', async (request) => {
            if (request.method !== 'GET' && request.method !== 'HEAD') sessions.checkToken(request);
          });
        }
        supportIdempotencyKeys(scope, server);
        register(scope, server);
      },
      { prefix: base },
    );
  }
}
