/*
 * Registers the read-only routes for sports groups, matches, markets and the calendar. Each
 * handler parses its query, selects from the shared `offer` on every request, then sorts or trims
 * the result. Handlers copy a match before giving it another `group`, because the records belong
 * to the offer. Lookups of a single group or match that find nothing end in a 404, while lists
 * simply leave out what they can't find.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify';
import type { ResolvedMarket } from '../../src/records/market.model.ts';
import type { GroupRef, SportsGroup } from '../../src/records/sports-group.model.ts';
import type { PlayClock } from '../context.ts';
import { HttpError } from '../errors.ts';
import { ranged } from '../range.ts';
import { firstThat } from './first-that.ts';
import type { Match } from './match.ts';
import type { Offer } from './offer.ts';
import { ROOT } from './groups.ts';
import { HOUR } from './times.ts';
import { flagOf, idOf, idsOf, limitOf, momentOf, type Query, textOf } from '../query.ts';

/**
 * A heading made up for the first `IN_TOP` matches of the prematch top list.
 */
const TOP: GroupRef = { id: -1, name: 'Top', label: 'top' };
const IN_TOP = 5;

const queryOf = (request: FastifyRequest): Query => request.query as Query;
/**
 * Returns `never`, so it can stand after `??` without widening the type of the value.
 */
const unknown = (): never => {
  throw new HttpError(404, { message: 'Nie znaleziono' });
};
/**
 * Highest rank first; the lower id wins a tie, which keeps the order stable between requests.
 */
const byRank = (one: Match, other: Match): number => other.rank - one.rank || one.id - other.id;
/**
 * Compares dates as text, which is chronological only while all dates share one sortable format.
 */
const byDate = (one: Match, other: Match): number => one.date.localeCompare(other.date) || byRank(one, other);

/**
 * Mixes the sports in the list of top live matches. Each further match of a sport ranks lower, so that football doesn't
 * fill the whole list.
 */
const mixed = (matches: readonly Match[]): Match[] => {
  // Counts the matches already seen per sport. The input must come sorted by rank, so that a
  // sport's best match keeps its full weight. Football ranked 100, 100, 100 weighs 100, 90, 81, so
  // a tennis match ranked 85 moves up to third place.
  const placed = new Map<number, number>();
  const weighed = matches.map((match) => {
    const sport = match.sportsGroups[0].id;
    const place = placed.get(sport) ?? 0;
    placed.set(sport, place + 1);
    return { match, weight: match.rank * 0.9 ** place };
  });
  return weighed.sort((one, other) => other.weight - one.weight).map(({ match }) => match);
};

/**
 * Both bounds are inclusive, and a missing one is open. A date that can't be parsed fails even
 * without bounds, since comparisons with NaN are false.
 */
const within = (match: Match, from = -Infinity, to = Infinity): boolean => {
  const date = Date.parse(match.date);
  return date >= from && date <= to;
};

/** How long the page of an ended match can still be opened. Results and coupons show the match for longer. */
const KNOWN_AFTER_END = HOUR;

export function registerOffer(app: FastifyInstance, offer: Offer, clock: PlayClock): void {
  const visible = (isLive: boolean): Match[] =>
    [...offer.matches()].filter((match) => match.isVisible && match.isLive === isLive);
  /**
   * Outrights (the winner of a race or a season) are left out, because they have no primary market to show in a list.
   */
  const best = (isLive: boolean, most = Infinity): Match[] =>
    firstThat(visible(isLive).sort(byRank), most, ({ primaryMarkets }) => primaryMarkets.length > 0);

  app.get('/sports-groups/tree/', () => offer.tree);

  app.get('/sports-groups/', (request) => {
    const query = queryOf(request);
    const parents = idsOf(query, 'parent_id');
    const ids = idsOf(query, 'sports_groups_ids');
    const groups: SportsGroup[] = [];
    const collect = (level: readonly SportsGroup[]): void => {
      for (const group of level) {
        // Without either filter, only groups directly under `ROOT` pass. With ids alone, the
        // parent isn't checked: the optional call yields `undefined`, which differs from `false`.
        // With both, a group must satisfy both.
        if (
          (parents ?? (ids ? undefined : [ROOT]))?.includes(group.parentId) !== false &&
          ids?.includes(group.id) !== false
        ) {
          const { children: _children, ...flat } = group;
          const isEmpty = !group.count.live && !group.count.prematch;
          // Groups without matches are hidden only when parents were requested.
          if (!parents || !isEmpty) groups.push(flat);
        }
        // Descends even below a group that was rejected, because a requested group may lie deeper.
        collect(group.children ?? []);
      }
    };
    collect(offer.tree);
    return groups;
  });

  app.get('/sports-groups/:id', (request) => offer.group(idOf((request.params as { id: string }).id)) ?? unknown());

  app.get('/matches/', (request) => {
    const query = queryOf(request);
    const ids = idsOf(query, 'sports_groups_ids');
    const from = momentOf(query, 'date_from');
    const to = momentOf(query, 'date_to');
    const matches = visible(flagOf(query, 'is_live')).filter((match) => within(match, from, to));
    matches.sort(byDate);
    // Asking for `ROOT` means everything, so each match keeps its own `group`.
    if (!ids || ids.includes(ROOT)) return matches;
    return matches.flatMap((match) => {
      // The app shows `group` as the heading above a match. So it must be the sport, region or league that was
      // requested.
      const group = match.sportsGroups.find(({ id }) => ids.includes(id));
      return group ? [{ ...match, group } satisfies Match] : [];
    });
  });

  // The limit applies after mixing, because the weights can lift a match from further down the
  // list.
  app.get('/matches/top/live/', (request) => mixed(best(true)).slice(0, limitOf(queryOf(request), 10)));
  app.get('/matches/top/pre/', (request) =>
    best(false, limitOf(queryOf(request), 10)).map((match, index) =>
      index < IN_TOP ? ({ ...match, group: TOP } satisfies Match) : match,
    ),
  );

  const known = ({ params }: FastifyRequest): Match => {
    // A match that hasn't ended gets `Infinity` and so never expires here.
    const { record, endedAt = Infinity } = offer.fixture(idOf((params as { id: string }).id)) ?? unknown();
    return endedAt + KNOWN_AFTER_END > clock.now() ? record : unknown();
  };
  app.get('/matches/:id', known);
  app.get('/matches/full/:id', (request) => {
    const match = known(request);
    // Spreading copies only own enumerable properties; naming `markets` includes it in any case.
    return { ...match, markets: match.markets } satisfies Match;
  });

  app.get('/markets/', (request) =>
    (idsOf(queryOf(request), 'markets_list_ids') ?? []).flatMap((id) => offer.market(id) ?? []),
  );

  app.get('/markets/recently-resolved', (request) =>
    offer.recentlyResolved.slice(0, limitOf(queryOf(request), 10)).map(
      ({ name, matchId, selections }) =>
        ({
          name,
          matchId,
          selections: selections.map((selection) => ({ name: selection.name, status: selection.status })),
        }) satisfies ResolvedMarket,
    ),
  );

  app.get('/calendar/', (request, reply) => {
    const query = queryOf(request);
    const from = momentOf(query, 'date_from');
    const to = momentOf(query, 'date_to');
    const region = textOf(query, 'region');
    const ids = idsOf(query, 'sports_groups_ids');
    // Unlike `/matches/`, this takes live and other matches together and leaves `group` unchanged.
    // An id may match at any of the three levels.
    const matches = [...offer.matches()].filter(
      (match) =>
        match.isVisible &&
        within(match, from, to) &&
        (!region || match.sportsGroups[1].label === region) &&
        (!ids || match.sportsGroups.some(({ id }) => ids.includes(id))),
    );
    return ranged(matches.sort(byDate), request, reply);
  });
}
