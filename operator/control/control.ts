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
 * time        { held?, step? }                        stops (`held`) or restarts the server's clock. `step` stops
 *                                                     it and moves it forward by so many ms. Returns { now, held }
 * match       { id, suspended?, visible?, score?,     changes a match. `score`, such as "2:1", suspends its markets
 *               start?, newMarkets?, tracked?,        for 5 s. `start` makes an upcoming match live. It keeps its
 *               playing? }                            markets unless `newMarkets` is set. `tracked` lets the
 *                                                     external match tracker cover a live match
 * event       { id, type, side?, period? }            sets the latest event in the match's statistics, such as
 *                                                     "corner" for side 1 or 2
 * market      { id, suspended?, visible? }            changes a market
 * selection   { id, odds?, suspended? }               changes a selection. After `odds`, the simulation no longer
 *                                                     changes the odds of its market
 * add-market  { matchId, name,                        adds a market with these odds, and returns it
 *               selections: { name, odds }[] }
 * end         { id, score?, results? }                ends a match and settles its markets by the final score, or
 *                                                     by `results`: { [selection id]: "won"|"lost"|"return" }
 * fail        { path, method?, times?, status?,       makes the next response (or the next `times` responses) go
 *               body?, delay?, hang?, cut?, drop?,    wrong, if the request's address contains `path`. The fields
 *               processed? }                          are explained in faults.ts
 * sockets     { cut?, refuseFor?, answerPings?,       `cut` closes all sockets, `refuseFor` refuses new ones for so
 *               delay? }                              many ms, `answerPings: false` leaves pings unanswered, and
 *                                                     `delay` delays all messages by so many ms
 * flood       { perSecond, seconds, sport? }          changes so many odds of live matches per second
 * switches    any of the switches in switches.ts      sets these switches. Returns all switches
 * reset       {}                                      ends all faults, floods and socket faults, and restarts the
 *                                                     clock
 *
 * The simulation doesn't change a match that was changed here, until a call sets { id, playing: true }.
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
