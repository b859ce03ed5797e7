import type { FastifyInstance } from 'fastify';
import { setTimeout as wait } from 'node:timers/promises';
import type { SelectionStatus } from '../../src/records/selection-status.ts';
import type { Market } from '../../src/records/market.model.ts';
import type { OperatorClock } from '../clock.ts';
import type { Switches } from '../switches.ts';
import { HttpError } from '../errors.ts';
import type { LiveUpdates } from '../live/updates.ts';
import type { Fixture } from '../offer/fixture.ts';
import type { Offer } from '../offer/offer.ts';
import type { Fault, Faults } from './faults.ts';
import { flood } from './flood.ts';

/*
 * Calls for tests: POST /control/<call> with a JSON body. `e2e/support/operator-control.ts` wraps them.
 *
 * call        body                                    does
 * ----------  --------------------------------------  ---------------------------------------------------------
 * time        { held?, step? }                        holds or releases the playing time; `step` holds it and
 *                                                     runs so many ms. Answers { now, held }
 * match       { id, suspended?, visible?, score?,     changes a match. `score` "2:1" pauses its markets 5 s like
 *               start?, newMarkets?, tracked?,        a goal; `start` makes an upcoming match live; it keeps its
 *               playing? }                            markets unless it gets `newMarkets`; `tracked` gives a live one
 *                                                     its outside tracker
 * event       { id, type, side?, period? }            sets the latest event in the match's statistics, such as
 *                                                     "corner" for side 1 or 2; without a side it's nobody's
 * market      { id, suspended?, visible? }            changes a market
 * selection   { id, odds?, suspended? }               changes a selection; its market keeps its odds from then on
 * add-market  { matchId, name,                        opens a market with these odds. Answers the market
 *               selections: { name, odds }[] }
 * end         { id, score?, results? }                ends a match and settles its markets by the final score, or
 *                                                     by `results`: { [selection id]: "won"|"lost"|"return" }
 * fail        { path, method?, times?, status?,       the next answer (or `times`) whose address contains `path` has
 *               body?, delay?, hang?, cut?, drop?,    this status and body, comes `delay` ms late, never comes,
 *               acted? }                              breaks off, or the connection closes without a byte; with
 *                                                     `acted` once the server has done its work
 * sockets     { cut?, refuseFor?, answerPings?,       cuts all sockets, refuses new ones for so many ms, stops
 *               delay? }                              answering pings, delays all messages by so many ms
 * flood       { perSecond, seconds, sport? }          changes so many odds of live matches a second
 * switches    any of the switches in switches.ts      sets them. Answers all
 * reset       {}                                      ends faults, floods and socket trouble, releases the time
 *
 * A match changed here is left alone by the simulation (no goals, no drift) until { id, playing: true }.
 */

interface Parts {
  clock: OperatorClock;
  offer: Offer;
  updates: LiveUpdates;
  faults: Faults;
  switches: Switches;
}

export interface MatchChange {
  id: number;
  suspended?: boolean;
  visible?: boolean;
  score?: string;
  start?: boolean;
  newMarkets?: boolean;
  tracked?: boolean;
  playing?: boolean;
}

interface EventOfMatch {
  id: number;
  type: string;
  side?: 1 | 2;
  period?: number;
}

interface EndOfMatch {
  id: number;
  score?: string;
  results?: Record<string, SelectionStatus>;
}

interface Trouble {
  cut?: boolean;
  refuseFor?: number;
  answerPings?: boolean;
  delay?: number;
}

function readScore(text: string): [number, number] {
  const score = /^(\d{1,3}):(\d{1,3})$/.exec(text);
  if (!score) throw new HttpError(400, `Not a score: ${text}`);
  return [Number(score[1]), Number(score[2])];
}

export function registerControl(app: FastifyInstance, { clock, offer, updates, faults, switches }: Parts): void {
  let stopFlood: () => void = () => undefined;

  const call = <Body>(name: string, work: (body: Body) => unknown): void => {
    app.post(`/control/${name}`, (request) => work((request.body ?? {}) as Body) ?? {});
  };
  const taken = (id: number): Fixture => {
    const fixture = offer.fixture(id);
    if (!fixture) throw new HttpError(404, `No match ${id}`);
    fixture.isTakenOver = true;
    return fixture;
  };
  const marketOf = (id: number): [Fixture, Market] => {
    const market = offer.market(id);
    if (!market) throw new HttpError(404, `No market ${id}`);
    return [taken(market.matchId), market];
  };

  call('time', ({ held, step }: { held?: boolean; step?: number }) => {
    if (held && !clock.isHeld) {
      clock.hold();
      offer.endPauses();
    }
    if (held === false) clock.release();
    if (step) clock.step(step);
    return { now: clock.now(), held: clock.isHeld };
  });

  call('match', ({ id, suspended, visible, score, start, newMarkets, tracked, playing }: MatchChange) => {
    const fixture = taken(id);
    if (start) offer.start(fixture, !newMarkets);
    if (tracked && fixture.record.isLive) fixture.track();
    if (suspended !== undefined) fixture.record.isSuspended = suspended;
    if (visible !== undefined) fixture.record.isVisible = visible;
    if (score !== undefined) offer.score(fixture, readScore(score));
    if (playing) fixture.isTakenOver = false;
    offer.announce(fixture, [], visible !== undefined);
  });

  call('event', ({ id, type, side, period }: EventOfMatch) => {
    if (!type) throw new HttpError(400, 'An event needs a type');
    const fixture = taken(id);
    const { side: _before, ...stats } = fixture.record.stats ?? {};
    fixture.record.stats = {
      ...stats,
      eventType: type,
      ...(side && { side }),
      ...(period !== undefined && { period }),
    };
    offer.announce(fixture);
  });

  call('market', ({ id, suspended, visible }: { id: number; suspended?: boolean; visible?: boolean }) => {
    const [fixture, market] = marketOf(id);
    if (suspended !== undefined) fixture.holdBack(id, suspended);
    if (visible !== undefined) market.isVisible = visible;
    offer.announce(fixture, [market]);
  });

  call('selection', ({ id, odds, suspended }: { id: number; odds?: number; suspended?: boolean }) => {
    const found = offer.selection(id);
    if (!found) throw new HttpError(404, `No selection ${id}`);
    const [fixture, market] = marketOf(found.market.id);
    if (odds !== undefined) fixture.setOdds(found.selection, market.id, odds);
    if (suspended !== undefined) fixture.holdBack(market.id, suspended, id);
    offer.announce(fixture, [market]);
  });

  call('add-market', (body: { matchId: number; name: string; selections: { name: string; odds: number }[] }) => {
    const fixture = taken(body.matchId);
    const market = fixture.addMarket(body.name, body.selections);
    offer.announce(fixture, [market]);
    return market;
  });

  call('end', ({ id, score, results }: EndOfMatch) => {
    offer.finish(taken(id), score === undefined ? undefined : readScore(score), results);
  });

  call('fail', (fault: Fault) => {
    if (!fault.path) throw new HttpError(400, 'A fault needs a path');
    faults.add(fault);
  });

  call('sockets', ({ cut, refuseFor, answerPings, delay }: Trouble) => {
    if (refuseFor !== undefined) updates.trouble.refusedUntil = Date.now() + refuseFor;
    if (answerPings !== undefined) updates.trouble.answersPings = answerPings;
    if (delay !== undefined) updates.trouble.delay = delay;
    if (cut) updates.cutAll();
    return { connections: updates.connections };
  });

  call('flood', (wanted: { perSecond: number; seconds: number; sport?: number }) => {
    stopFlood();
    stopFlood = flood(offer, updates, wanted);
  });

  call('switches', (wanted: Partial<Switches>) => Object.assign(switches, wanted));

  call('reset', () => {
    stopFlood();
    faults.clear();
    Object.assign(updates.trouble, { answersPings: true, delay: 0, refusedUntil: 0 });
    clock.release();
  });

  app.addHook('onRequest', async ({ method, url }) => {
    if (switches.readTime && method === 'GET' && /^\/(sportsbook|site)\//.test(url)) await wait(switches.readTime);
  });
  app.addHook('onClose', async () => stopFlood());
}
