import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { InboxMessage } from '../../src/records/inbox.model.ts';
import { lazyState, type ServerContext, type Service } from '../server-context.ts';
import { type Query, textOf } from '../query.ts';
import { localDate } from '../wallet/bonuses.ts';
import type { Account } from './account.ts';
import { paged, refuse } from './requests.ts';

export const inbox: Service = { base: '/user-api', register: registerInbox };

const inboxOf = lazyState((_account: Account): InboxMessage[] => []);

export function deliver(account: Account, now: number, message: Pick<InboxMessage, 'title' | 'text' | 'url'>): void {
  const messages = inboxOf(account);
  const id = Math.max(0, ...messages.map((one) => one.id)) + 1;
  messages.unshift({ id, is_unread: true, created_date: localDate(now), ...message });
}

function registerInbox(app: FastifyInstance, { clock, sessions, accounts }: ServerContext): void {
  inboxOf(accounts.get('gracz')!).push(...demoMessages(clock.now()));

  app.get('/inbox/me/', (request) => {
    const messages = inboxOf(sessions.loggedIn(request).account);
    const full = textOf(request.query as Query, 'full');
    return paged(messages, request, `/user-api/inbox/me/${full ? `?full=${encodeURIComponent(full)}` : ''}`);
  });

  const find = (request: FastifyRequest) => {
    const messages = inboxOf(sessions.loggedIn(request).account);
    const index = messages.findIndex((message) => String(message.id) === (request.params as { id: string }).id);
    if (index < 0) throw refuse.request('Nie ma takiej wiadomości', 404);
    return { messages, index };
  };

  app.get('/inbox/pages/breaks/', (_request, reply) =>
    reply
      .type('text/html; charset=utf-8')
      .send('<!doctype html><title>Przerwy</title><h1>Przerwa też jest częścią gry</h1><p>Odpocznij, wróć jutro.</p>'),
  );

  app.get('/inbox/me/:id/', (request) => {
    const { messages, index } = find(request);
    const message = messages[index]!;
    message.is_unread = false;
    return message;
  });

  app.delete('/inbox/me/:id/', (request) => {
    const { messages, index } = find(request);
    messages.splice(index, 1);
    return {};
  });
}

function demoMessages(now: number): InboxMessage[] {
  const topics = [
    ['Twój kupon został rozliczony', '<p>Tw&oacute;j wynik znajdziesz w&nbsp;zakładce <b>Moje zakłady</b>.</p>'],
    [
      'Przerwa też jest częścią gry',
      '<p>Ustaw limity wpłat i czasu gry. Zrobisz to w ustawieniach konta.</p>',
      'inbox/pages/breaks/',
    ],
    ['Nowe ligi w ofercie', '<p>Dodaliśmy rozgrywki regionalne w siatkówce i piłce ręcznej.</p>'],
    ['Prace techniczne w nocy', '<p>Między 3:00 a 4:00 wpłaty mogą trwać dłużej niż zwykle.</p>'],
    ['Potwierdzenie zmiany limitu', '<p>Niższy limit obowiązuje od razu.</p>'],
  ] as const;
  return Array.from({ length: 25 }, (_, index) => {
    const [title, text, url] = topics[index % topics.length]!;
    return {
      id: 1025 - index,
      is_unread: index < 4,
      created_date: localDate(now - (index * 31 + 2) * 3_600_000),
      title,
      text,
      ...(url && { url }),
    };
  });
}
