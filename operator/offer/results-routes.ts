/*
 * Serves the results pages over HTTP: sports, then matches of one sport, then selections of one
 * match, with a parallel pair of routes for virtual matches. Rows come from the offer's ended
 * fixtures or are derived from the clock's time, and every route answers through `ranged`.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { ResultMatch, ResultSelection, ResultSport } from '../../src/records/results.model.ts';
import type { SelectionStatus } from '../../src/records/selection-status.ts';
import type { PlayClock } from '../context.ts';
import { HttpError } from '../errors.ts';
import { ranged } from '../range.ts';
import type { Offer } from './offer.ts';
import { idsOf, momentOf, type Query } from '../query.ts';
import { virtualMatches, VIRTUAL_SPORT, virtualSelections } from './virtual.ts';

const RESULTS: Record<SelectionStatus, string> = {
  open: 'Otwarty',
  won: 'Wygrany',
  lost: 'Przegrany',
  return: 'Zwrot',
};

const queryOf = (request: FastifyRequest): Query => request.query as Query;

/**
 * Takes the first id under the given name and ignores others. Without one, the request fails with
 * status 400.
 */
function onlyId(request: FastifyRequest, name: string): number {
  const [id] = idsOf(queryOf(request), name) ?? [];
  if (id === undefined) throw new HttpError(400, { message: `Brak parametru ${name}` });
  return id;
}

/**
 * Both ends are inclusive, and a missing bound becomes infinite, so a request without dates keeps
 * all rows with a valid date.
 */
const inRequestedRange = (request: FastifyRequest): ((row: { date: string }) => boolean) => {
  const from = momentOf(queryOf(request), 'date_from') ?? -Infinity;
  const to = momentOf(queryOf(request), 'date_to') ?? Infinity;
  return ({ date }) => Date.parse(date) >= from && Date.parse(date) <= to;
};

export function registerResults(app: FastifyInstance, offer: Offer, clock: PlayClock): void {
  app.get('/sports/', (request, reply) => {
    // Lists a sport only if it has an ended match, in the order of the offer's tree.
    const played = new Set(offer.finished().map(({ sport }) => sport.id));
    const sports = offer.tree
      .filter(({ id }) => played.has(id))
      .map(({ id, name, label }, index): ResultSport => ({ id, name, label, type: 'sport', position: index + 1 }));
    // The virtual sport comes last: after three played sports it gets position 4.
    return ranged([...sports, { ...VIRTUAL_SPORT, position: sports.length + 1 }], request, reply);
  });

  app.get('/matches/', (request, reply) => {
    const sportId = onlyId(request, 'sport_id');
    const rows = offer
      .finished()
      .filter(({ sport }) => sport.id === sportId)
      .map(({ id, record }): ResultMatch => ({
        id,
        participants: record.participants,
        region: record.sportsGroups[1].name,
        date: record.date,
      }));
    return ranged(rows.filter(inRequestedRange(request)), request, reply);
  });

  app.get('/selections/', (request, reply) => {
    const fixture = offer.fixture(onlyId(request, 'match_id'));
    // An unknown match and one that has not ended both give an empty list, not an error.
    if (!fixture?.endedAt) return ranged([], request, reply);
    const updated = new Date(fixture.endedAt).toISOString();
    // One row per selection. A selection without a status is reported as returned.
    const rows = fixture.markets().flatMap((market) =>
      market.selections.map(({ name, status }): ResultSelection => ({
        marketName: market.name,
        name,
        updated,
        result: RESULTS[status?.label ?? 'return'],
      })),
    );
    return ranged(rows, request, reply);
  });

  app.get('/virtual-matches/', (request, reply) => {
    // Any other sport gives an empty list.
    const rows = onlyId(request, 'sport_id') === VIRTUAL_SPORT.id ? virtualMatches(clock.now()) : [];
    return ranged(rows.filter(inRequestedRange(request)), request, reply);
  });

  app.get('/virtual-selections/', (request, reply) =>
    ranged(virtualSelections(clock.now(), onlyId(request, 'match_id')), request, reply),
  );
}
