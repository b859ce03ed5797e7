import type { FastifyInstance, FastifyReply } from 'fastify';
import { page, textPage } from '../content/pages.ts';
import type { ServerContext, Service } from '../server-context.ts';
import { moneyText } from '../wallet/money.ts';
import { isResult, paymentsOf, Result } from './payments.ts';

const words: Record<Result, string> = { ok: 'Zapłać', fail: 'Odrzuć płatność', abort: 'Przerwij i wróć' };

/** Stand-in for the payment pages of banks. */
export const bank: Service = { base: '/site', register: registerBank };

function registerBank(app: FastifyInstance, server: ServerContext): void {
  const payments = paymentsOf(server);
  const html = (reply: FastifyReply, text: string) => reply.type('text/html; charset=utf-8').send(text);

  app.get('/bank/:key', (request, reply) => {
    const { key } = request.params as { key: string };
    const { method, amount, state, returnTo } = payments.find(key);
    const buttons = Object.values(Result).map(
      (result) => `<form method="post" action="${key}/${result}"><p><button>${words[result]}</button></p></form>`,
    );
    const isOver = `<p>Ta płatność jest już zakończona.</p><p><a class="button" href="${returnTo}${state}">Wróć</a></p>`;
    const content = `<p>${method}: <b>${moneyText(amount)}</b></p>${state === 'open' ? buttons.join('') : isOver}`;
    return html(reply, page('Bank', content));
  });

  app.post('/bank/:key/:result', (request, reply) => {
    const { key, result } = request.params as { key: string; result: string };
    const deposit = payments.find(key);
    if (isResult(result)) payments.finish(deposit, result);
    return reply.redirect(`${deposit.returnTo}${deposit.state}`, 303);
  });

  app.get('/muchbetter', (_request, reply) =>
    html(
      reply,
      textPage('Portfel elektroniczny', [{ title: 'Załóż konto', content: '<p>Tu zakłada się konto u dostawcy.</p>' }]),
    ),
  );
}
