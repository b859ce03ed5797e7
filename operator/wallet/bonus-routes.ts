import type { FastifyInstance } from 'fastify';
import { fields, paged, refuse, text } from '../accounts/requests.ts';
import type { ServerContext } from '../server-context.ts';
import { reorder } from './bonuses.ts';

export function registerBonuses(app: FastifyInstance, { sessions }: ServerContext): void {
  const unknown = () => refuse.action('Nie ma takiego bonusu.', 404);

  app.get('/api/user/get-user-bonus-queue/', (request) =>
    paged(sessions.loggedIn(request).account.bonusQueue, request, '/wallet-api/api/user/get-user-bonus-queue/'),
  );

  app.post('/api/user/reorder-user-bonus-queue-item/', (request) => {
    const { account } = sessions.loggedIn(request);
    const sent = fields(request);
    const direction = Number(text(sent, 'dir'));
    if (direction !== 1 && direction !== -1) throw refuse.action('Nieprawidłowy kierunek.');
    if (!reorder(account.bonusQueue, Number(text(sent, 'item')), direction)) throw unknown();
    return {};
  });

  app.post('/api/user/cancel-user-bonus-queue-item/', (request) => {
    const { account } = sessions.loggedIn(request);
    const id = Number(text(fields(request), 'item'));
    const index = account.bonusQueue.findIndex((bonus) => bonus.id === id);
    if (index < 0) throw unknown();
    account.bonusQueue.splice(index, 1);
    return {};
  });

  app.get('/api/user/list_bonuses/', (request) =>
    paged(sessions.loggedIn(request).account.grantedBonuses, request, '/wallet-api/api/user/list_bonuses/'),
  );

  app.post('/api/user/cancel-bonus/', (request) => {
    const { account } = sessions.loggedIn(request);
    const id = Number(text(fields(request), 'item'));
    const bonus = account.grantedBonuses.find((one) => one.id === id && one.raw_status === 'A');
    if (!bonus) throw unknown();
    bonus.raw_status = 'C';
    bonus.status = 'Anulowany';
    bonus.active_bonus_balance.bonus = 0;
    return {};
  });

  app.get('/freespins/user-list/', (request) =>
    paged(sessions.loggedIn(request).account.freeSpins, request, '/wallet-api/freespins/user-list/'),
  );
}
