import type { FastifyInstance } from 'fastify';
import { fields, refuse, text } from '../accounts/requests.ts';
import type { ServerContext, Service } from '../server-context.ts';
import { addHistory, addWonTicket } from './demo-coupons.ts';

const MOST = 5_000;

export const couponControls: Service = { base: '/control/coupons', register: registerControls };

function registerControls(app: FastifyInstance, { accounts, clock, coupons }: ServerContext): void {
  /** Adds `count` settled coupons to the account `login`. */
  app.post('/settled', (request) => {
    const sent = fields(request);
    const account = accounts.get(text(sent, 'login'));
    const count = Number(sent['count']);
    if (!account) throw refuse.request('Nie ma takiego konta', 404);
    if (!Number.isInteger(count) || count < 1 || count > MOST) throw refuse.request('Nieprawidłowa liczba kuponów');
    addHistory(coupons, count, clock.now(), account);
    return {};
  });

  /** Adds a won ticket that hasn't been paid out yet. Returns its code as `{ uuid }`. */
  app.post('/won-ticket', () => {
    const owner = accounts.get('kasjer')!;
    return { uuid: addWonTicket(coupons, clock.now(), { owner, soldBy: 'terminal' }).uuid };
  });
}
