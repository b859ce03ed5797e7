import type { FastifyInstance } from 'fastify';
import { registerAccountControls } from './accounts/control-routes.ts';
import { demoAccounts } from './accounts/demo-accounts.ts';
import { Sessions } from './accounts/sessions.ts';
import { registerUser } from './accounts/user-routes.ts';
import { registerBetting } from './betting/betting-routes.ts';
import { Coupons } from './betting/coupons.ts';
import { addDemoCoupons } from './betting/demo-coupons.ts';
import { registerContent } from './content/content-routes.ts';
import type { Context } from './context.ts';
import { registerTerminals } from './terminal/terminal-routes.ts';
import { registerWallet } from './wallet/wallet-routes.ts';

/**
 * Accounts, sessions, betslip, coupons, wallet and content.
 *
 * The server has registered cookies and multipart before. Any other body arrives in `request.body`
 * as a record, whatever its `Content-Type` says: JSON read, or the decoded fields of a form.
 */
export async function registerBackOffice(app: FastifyInstance, context: Context): Promise<void> {
  const { clock, switches } = context;
  const sessions = new Sessions(() => clock.now());
  const accounts = new Map(demoAccounts(clock.now()).map((account) => [account.login, account]));
  const coupons = new Coupons(context, sessions);
  addDemoCoupons(coupons, context.offer, clock.now(), accounts.get('gracz')!, accounts.get('kasjer')!);

  const guarded = (register: (service: FastifyInstance) => void) => async (service: FastifyInstance) => {
    service.addHook('preHandler', async (request) => {
      if (request.method !== 'GET' && request.method !== 'HEAD') sessions.checkToken(request);
    });
    register(service);
  };

  await app.register(
    guarded((service) => registerUser(service, { clock, sessions, accounts })),
    {
      prefix: '/user-api',
    },
  );
  await app.register(
    guarded((service) => registerWallet(service, { clock, switches, sessions })),
    {
      prefix: '/wallet-api',
    },
  );
  await app.register(
    async (service) => {
      registerBetting(service, { context, sessions, coupons });
      registerTerminals(service, { clock, switches, sessions, accounts });
    },
    { prefix: '/sportsbook' },
  );
  await app.register(async (service) => registerAccountControls(service, sessions, accounts), {
    prefix: '/control/accounts',
  });
  await app.register(async (service) => registerContent(service, context), { prefix: '/site' });
}
