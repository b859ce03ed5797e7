import type { FastifyInstance } from 'fastify';
import type { TimeBlockOptions } from '../../src/records/time-block.model.ts';
import type { ServerContext, Service } from '../server-context.ts';
import { fields, refuse, text } from './requests.ts';
import { blockMessage, ofPerson } from './sessions.ts';

export const timeBlocks: Service = { base: '/user-api', register: registerTimeBlocks };

const DAY = 24 * 60 * 60 * 1000;

const periods = {
  day: { key: '1d', name: '24 godziny', ms: DAY },
  week: { key: '7d', name: '7 dni', ms: 7 * DAY },
  quarter: { key: '3m', name: '3 miesiące', ms: 92 * DAY },
  halfYear: { key: '6m', name: '6 miesięcy', ms: 183 * DAY },
  forGood: { key: 'permanent', name: 'Na stałe', ms: Infinity },
};
const { day, week, quarter, halfYear, forGood } = periods;
const listed = (...list: (typeof day)[]) => list.map(({ key, name }) => ({ key, name }));

function registerTimeBlocks(app: FastifyInstance, { clock, sessions }: ServerContext): void {
  app.get('/user/time_block/', (request) => {
    sessions.loggedIn(request);
    return {
      results: listed(day, week, quarter, halfYear, forGood),
      is_uk: false,
      block_periods: { 'short-break': listed(day), 'self-exclusion': listed(quarter, forGood) },
    } satisfies TimeBlockOptions;
  });

  app.post('/user/time_block/', (request) => {
    const { account } = ofPerson(sessions.authorized(request));
    const wanted = text(fields(request), 'time');
    const period = Object.values(periods).find(({ key }) => key === wanted);
    if (!period) throw refuse.action('Wybierz, na jak długo zablokować konto.');
    account.blockedUntil = clock.now() + period.ms;
    for (const session of [...sessions.of(account)])
      sessions.logOut(session, blockMessage(account.blockedUntil), account.blockedUntil);
    return {};
  });
}
