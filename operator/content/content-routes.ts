import { readdirSync, readFileSync } from 'node:fs';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { refuse } from '../accounts/requests.ts';
import type { OfferView } from '../context.ts';
import type { ServerContext, Service } from '../server-context.ts';
import { firstThat } from '../offer/first-that.ts';
import type { Match } from '../offer/match.ts';
import { appPage, pointsPage, textPage, type Section } from './pages.ts';
import { picture, voucher } from './pictures.ts';
import { trackedMatch, trackerPage, trackerScript } from './tracker.ts';

const here = (path: string) => new URL(path, import.meta.url);

/** Placeholder for the site's address in the site's texts. It is replaced with the address from the request. */
const SITE = '{site}';

interface Question {
  question: string;
  answer: string;
}

export const content: Service = { base: '/site', register: registerContent };

function registerContent(app: FastifyInstance, { offer, switches }: ServerContext): void {
  const documents = new Map(
    readdirSync(here('documents')).map((file) => [
      file.replace(/\.json$/, ''),
      readFileSync(here(`documents/${file}`), 'utf8'),
    ]),
  );
  const { version } = JSON.parse(readFileSync(here('../../package.json'), 'utf8')) as { version: string };

  app.get('/pl/json/:file', (request, reply) => {
    const [, kind, key = ''] = /^(mobile|web|terminal|jackpot)-([a-z-]+)\.json$/.exec(name(request)) ?? [];
    if (kind === 'terminal' && key === 'promoted-leagues') throw refuse.request('Nie ma takiego dokumentu', 404);
    const fromOffer = Object.hasOwn(offerDocuments, key) ? offerDocuments[key] : undefined;
    if (fromOffer) return fromOffer(offer);
    const document = documents.get(`${kind}-${key}`) ?? documents.get(key);
    if (document === undefined) throw refuse.request('Nie ma takiego dokumentu', 404);
    const site = `${request.protocol}://${request.host}/site/`;
    return reply.type('application/json; charset=utf-8').send(document.replaceAll(SITE, site));
  });

  app.get('/pictures/:file', (request, reply) => {
    const drawing = picture(name(request).replace(/\.svg$/, ''));
    if (!drawing) throw refuse.request('Nie ma takiego obrazu', 404);
    return reply.type('image/svg+xml').header('Cache-Control', 'max-age=3600').send(drawing);
  });

  app.get('/vouchers/:file', (request, reply) => {
    const [, code] = /^([A-Z0-9]{24})\.svg$/.exec(name(request)) ?? [];
    const { amount, width, at } = request.query as { amount?: unknown; width?: unknown; at?: unknown };
    if (!code || typeof amount !== 'string' || !/^\d{1,9}\.\d\d$/.test(amount)) {
      throw refuse.request('Nie ma takiego vouchera', 404);
    }
    const drawing = voucher(code, amount, Number(at) || Date.now(), Number(width) || 600);
    return reply.type('image/svg+xml').send(drawing);
  });

  app.get('/mobile-app/version.json', (_request, reply) =>
    reply.header('Cache-Control', 'no-store').send({ version: switches.publishedVersion ?? version }),
  );

  const bytes = packageBytes();
  app.get('/mobile/quorvapl-pl.apk', (request, reply) => {
    reply.type('application/vnd.android.package-archive');
    if (!switches.failPackage || request.method === 'HEAD') return reply.send(bytes);
    reply.hijack();
    reply.raw.writeHead(200, { ...(reply.getHeaders() as Record<string, string>), 'Content-Length': bytes.length });
    reply.raw.write(bytes.subarray(0, bytes.length / 2), () => reply.raw.destroy());
    return reply;
  });

  const html = (page: string) => (_request: FastifyRequest, reply: FastifyReply) =>
    reply.type('text/html; charset=utf-8').send(page);
  const sections = (key: string) => JSON.parse(documents.get(key)!) as Section[];
  const privacy = textPage('Polityka prywatności', sections('privacy-policy'));
  const terms = textPage('Regulamin', sections('regulations'));
  const answers = (questions: Question[]) => questions.map((one) => ({ title: one.question, content: one.answer }));
  const faq = (JSON.parse(documents.get('faq')!) as { content: Question[] }[]).flatMap(({ content }) => content);
  app.get('/aplikacja-mobilna', html(appPage(version)));
  app.get('/regulamin', html(terms));
  app.get('/pl/regulamin', html(terms));
  app.get('/faq', html(textPage('FAQ', answers(faq))));
  app.get('/pomoc', html(textPage('Pomoc', answers(JSON.parse(documents.get('help')!) as Question[]))));
  app.get('/polityka-prywatnosci', html(privacy));
  app.get('/pl/polityka-prywatnosci', html(privacy));
  app.get('/pl/odpowiedzialna-gra', html(textPage('Odpowiedzialna gra', sections('responsible-gaming'))));
  app.get('/pl/qv-lokale', html(pointsPage));

  app.get('/mobile-app-softnet', html(trackerPage));
  app.get('/tracker.js', (_request, reply) => reply.type('text/javascript; charset=utf-8').send(trackerScript));
  app.get('/tracker/:file', (request) => {
    const match = trackedMatch(offer, name(request));
    if (!match) throw refuse.request('Nie ma takiego meczu', 404);
    return match;
  });
}

const name = (request: FastifyRequest) => (request.params as { file: string }).file;

/**
 * The site's lists of promoted matches, leagues and bets. They are made from the current offer, so that they contain no
 * outdated ids.
 */
const offerDocuments: Record<string, (offer: OfferView) => object[]> = {
  'promo-prematches': (offer) => leading(offer, 5).map(({ id }) => ({ matchId: id })),
  'promoted-leagues': (offer) => {
    const leagues = new Set(leading(offer, 40).map(({ sportsGroups }) => sportsGroups[2].id));
    return [...leagues].slice(0, 6).map((leagueId) => ({ leagueId }));
  },
  combobox: (offer) =>
    leading(offer, 3).map(({ id, primaryMarkets }) => {
      const market = primaryMarkets[0]!;
      const favourite = market.selections.reduce((best, one) => (one.rate.decimal < best.rate.decimal ? one : best));
      return { matchId: id, marketId: market.id, selectedSelectionId: favourite.id };
    }),
};

/** The highest-ranked upcoming matches that have odds. */
function leading(offer: OfferView, count: number): Match[] {
  const coming = [...offer.matches()].filter(({ isPre, isVisible }) => isPre && isVisible);
  return firstThat(
    coming.sort((a, b) => b.rank - a.rank),
    count,
    ({ primaryMarkets }) => (primaryMarkets[0]?.selections.length ?? 0) > 0,
  );
}

/** A dummy update package for the phone app. It is large enough to show the progress bar. */
function packageBytes(): Buffer {
  const bytes = Buffer.alloc(4 * 1024 * 1024);
  bytes.write('PK\u0003\u0004', 'latin1');
  return bytes;
}
