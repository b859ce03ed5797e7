import { randomUUID } from 'node:crypto';
import type { FastifyInstance } from 'fastify';
import { GetInfoStatus } from '../../src/records/account.enums.ts';
import { AccountKind } from '../accounts/account.ts';
import { fields, refuse, text } from '../accounts/requests.ts';
import { page } from '../content/pages.ts';
import { lazyState, type ServerContext, type Service } from '../server-context.ts';
import { type Query, textOf } from '../query.ts';
import { moneyText } from '../wallet/money.ts';
import { addressesOf } from './addresses.ts';
import { isResult, paymentsOf, Result } from './payments.ts';

const LONGEST_VISIT = 30 * 60_000;

/** A visit to the cash provider's login page, and who has logged in there. */
interface Visit {
  /**
   * The CSRF token of the cookie session that has opened the page. Only this session can log in with the visit. Its
   * cookie may change meanwhile, for example when a terminal logs into its own account, but its token doesn't.
   */
  csrf: string;
  until: number;
  status: GetInfoStatus;
  login: string;
}
const visitsOf = lazyState((_server: ServerContext) => new Map<string, Visit>());

/** The operator's routes for logins through the cash provider. */
export const cashProviderLogin: Service = {
  base: '/user-api',
  register(app, server) {
    const { sessions, accounts, clock } = server;
    const visits = visitsOf(server);

    app.get('/cashvio/payment_data/', (request, reply) => {
      const code = textOf(request.query as Query, 'pay_code');
      if (code && !/^[A-Z0-9]{24}$/i.test(code)) throw refuse.action('Ten kod Cashvio jest nieprawidłowy.');
      const now = clock.now();
      for (const [visit, { until }] of visits) if (until < now) visits.delete(visit);
      const visit = randomUUID();
      const { csrf } = sessions.open(request, reply);
      visits.set(visit, { csrf, until: now + LONGEST_VISIT, status: GetInfoStatus.NOT_LOGGED, login: '' });
      return { iframe_src: `${addressesOf(request).provider}login/${visit}${code ? `?pay_code=${code}` : ''}` };
    });

    /**
     * Completes a login through the cash provider. The browser sends only the id of its visit to the provider's login
     * page, and the provider says who has logged in there.
     */
    app.post('/cashvio/terminal/login/', (request, reply) => {
      const name = text(fields(request), 'visit');
      const visit = visits.get(name);
      const session = sessions.open(request, reply);
      if (visit?.csrf !== session.csrf || visit.until < clock.now()) throw refuse.action('Sesja Cashvio wygasła.');
      visits.delete(name);
      const { status, login } = visit;
      if (status !== GetInfoStatus.LOGGED) return { status };
      const account = accounts.get(login);
      if (account?.kind !== AccountKind.Player) throw refuse.action('Nie ma takiego konta gracza.');
      sessions.logIn(session, account, reply);
      return { status };
    });
  },
};

export const cashProvider: Service = { base: '/cash-provider', register: registerPages };

function registerPages(app: FastifyInstance, server: ServerContext): void {
  const payments = paymentsOf(server);

  app.get('/payment/:key', (request, reply) => {
    const { key, amount } = payments.find((request.params as { key: string }).key);
    const content = `<p>Kwota: <b>${moneyText(amount)}</b></p>`;
    return reply.type('text/html; charset=utf-8').send(providerPage(content, `/cash-provider/payment/${key}`));
  });

  app.post('/payment/:key', (request) => {
    const deposit = payments.find((request.params as { key: string }).key);
    const result = text(fields(request), 'result');
    if (isResult(result)) payments.finish(deposit, result);
    return { isPaid: deposit.state === Result.Ok };
  });

  app.get('/login/:visit', (request, reply) => {
    const { visit } = request.params as { visit: string };
    if (!visitsOf(server).has(visit)) throw refuse.request('Sesja Cashvio wygasła.', 404);
    const code = textOf(request.query as Query, 'pay_code') ?? '';
    const answers = [GetInfoStatus.LOGGED, GetInfoStatus.INACTIVE, GetInfoStatus.ABORTED];
    const choice = answers.map((status) => `<option>${status}</option>`).join('');
    return reply
      .type('text/html; charset=utf-8')
      .send(
        providerPage(
          `<input type="hidden" name="visit" value="${visit}">` +
            (/^[A-Z0-9]{24}$/i.test(code) ? `<p>Kod: ${code}</p>` : '') +
            '<p><label>Login <input name="login" value="gracz"></label></p>' +
            `<p><label>Odpowiedź <select name="status">${choice}</select></label></p>`,
          `/cash-provider/login/${visit}`,
        ),
      );
  });

  app.post('/login/:visit', (request) => {
    const visit = visitsOf(server).get((request.params as { visit: string }).visit);
    if (!visit) throw refuse.request('Sesja Cashvio wygasła.', 404);
    const sent = fields(request);
    const { ABORTED, INACTIVE } = GetInfoStatus;
    const answer = Object.values(GetInfoStatus).find((one) => one === text(sent, 'status')) ?? INACTIVE;
    visit.status = text(sent, 'result') === Result.Ok ? answer : ABORTED;
    visit.login = text(sent, 'login');
    return {};
  });
}

/**
 * A page of the cash provider, which the app shows in an iframe. Its buttons report the result to the provider first,
 * and then to the app.
 */
const providerPage = (content: string, own: string): string =>
  page(
    'Cashvio',
    `<form>${content}</form>
    <p><button data-event="SESSION_SUCCEEDED" data-result="ok">Zatwierdź</button></p>
    <p><button data-event="USER_LEFT_SESSION" data-result="abort">Opuść Cashvio</button></p>
    <p><button data-event="USER_REDIRECTED" data-result="abort">Wróć do zakładów</button></p>
    <p><button data-event="PAGE_SCROLLED">Inne zdarzenie</button></p>
    <script>
      document.addEventListener('click', async ({ target }) => {
        let { event, result } = target.dataset;
        if (!event) return;
        const sent = Object.fromEntries(new FormData(document.querySelector('form')));
        if (result) {
          const body = new URLSearchParams({ ...sent, result });
          const { isPaid } = await (await fetch(${JSON.stringify(own)}, { method: 'POST', body })).json();
          // The voucher may have been paid in on another page meanwhile. A login's answer has no "isPaid".
          if (event === 'SESSION_SUCCEEDED' && isPaid === false) event = 'USER_LEFT_SESSION';
          // The answer to "Zatwierdź" may have been lost. The player must still hear that he has paid.
          if (isPaid) event = 'SESSION_SUCCEEDED';
        }
        parent.postMessage(JSON.stringify({ event, visit: sent.visit }), '*');
      });
    </script>`,
  );
