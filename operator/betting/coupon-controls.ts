import type { FastifyInstance } from 'fastify';
import { fields, refuse, text } from '../accounts/requests.ts';
import type { Office, Service } from '../office.ts';
import { addHistory, addWonTicket } from './demo-coupons.ts';

const MOST = 5_000;

export const couponControls: Service = { base: '/control/coupons', register: registerControls };

function registerControls(app: FastifyInstance, { accounts, clock, coupons }: Office): void {
  /** Adds settled coupons of all kinds to an account: `{ login, count }`. */
  app.post('/settled', (request) => {
    const sent = fields(request);
    const account = accounts.get(text(sent, 'login'));
    const count = Number(sent['count']);
    if (!account) throw refuse.request('Nie ma takiego konta', 404);
    if (!Number.isInteger(count) || count < 1 || count > MOST) throw refuse.request('Nieprawidłowa liczba kuponów');
    addHistory(coupons, count, clock.now(), account);
    return {};
  });

  /** Adds a won ticket that nobody has cashed yet, and returns its code: `{ uuid }`. */
  app.post('/won-ticket', () => {
    const owner = accounts.get('kasjer')!;
    return { uuid: addWonTicket(coupons, clock.now(), { owner, soldBy: 'terminal' }).uuid };
  });
}
