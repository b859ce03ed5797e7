import type { Match } from '../records/match.model';
import type { SportsGroup } from '../records/sports-group.model';

const LEAGUES = 20;
const MATCHES = 400;

const sport = { id: 5, name: 'Football', label: 'football' };
const region = { id: 50, name: 'Poland', label: 'poland' };

export const tree = [
  { ...sport, parentId: 1, primaryMarketTypes: [{ id: 1, name: '3-way', columns: ['1', 'x', '2'], hasLine: false }] },
] as unknown as SportsGroup[];

/** 400 live matches in 20 leagues, with 1,200 odds. */
export const matches = Array.from({ length: MATCHES }, (_, i): Match => {
  const id = i + 1;
  const league = Math.floor((i * LEAGUES) / MATCHES);
  const flags = { isLive: true, isSuspended: false, isVisible: true };
  const selections = ['1', 'x', '2'].map((name, s) => {
    const decimal = (130 + ((i * 37 + s * 91) % 500)) / 100;
    return { id: id * 10 + s, name, isSuspended: false, rate: { decimal, fractional: `${decimal}/1` } };
  });
  return {
    ...flags,
    id,
    isPre: false,
    date: '2026-03-14T17:30:00Z',
    participants: { home: `Home Town ${id}`, away: `Away City ${id}` },
    sportsGroups: [sport, region, { id: 500 + league, name: `League ${league}`, label: `league-${league}` }],
    group: sport,
    rank: 1,
    marketsCount: 1,
    primaryMarkets: [
      { ...flags, id, name: '3-way', matchId: id, order: 1, primaryColumn: 1, marketTypeId: 1, selections },
    ],
    stats: { score: '0:0', currentMinute: 1 + (i % 90), period: 0, eventType: 'period' },
  };
});

export interface FeedOrder {
  matches: Match[];
  perSecond: number;
  seconds: number;
}

/**
 * Imitates the server's live updates: 20 bursts a second, one match per message. Runs in a worker, so that this work
 * isn't measured.
 */
function feed(): void {
  let seed = 1;
  const random = () => (seed = (seed * 48271) % 2147483647) / 2147483647;

  /** Changes one to three odds of a match, sometimes also its minute or score. Returns how many odds have changed. */
  const sendItem = (items: Match[], most: number): number => {
    const match = items[Math.floor(random() * items.length)]!;
    const { selections } = match.primaryMarkets[0]!;
    const count = Math.min(most, 1 + Math.floor(random() * 3));
    for (const { rate } of selections.slice(0, count)) {
      const isUp = rate.decimal < 1.2 || random() < 0.5;
      rate.decimal = Math.round(rate.decimal * 100 + (isUp ? 5 : -5)) / 100;
      rate.fractional = `${rate.decimal}/1`;
    }
    if (random() < 0.02) selections[0]!.isSuspended = !selections[0]!.isSuspended;
    if (random() < 0.1) match.stats!.currentMinute!++;
    if (random() < 0.02) match.stats!.score = `${Math.floor(random() * 5)}:1`;
    postMessage(JSON.stringify(Object.assign({ channel: 'matches_1' }, match)));
    return count;
  };

  onmessage = ({ data: { matches, perSecond, seconds } }: MessageEvent<FeedOrder>) => {
    const start = performance.now();
    let sent = 0;
    const timer = setInterval(() => {
      const due = Math.floor(perSecond * Math.min(seconds, (performance.now() - start) / 1000));
      while (sent < due) sent += sendItem(matches, due - sent);
      if (sent < perSecond * seconds) return;
      clearInterval(timer);
      postMessage('end');
    }, 50);
  };
}

export const startFeed = (): Worker =>
  new Worker(URL.createObjectURL(new Blob([`(${feed.toString()})()`], { type: 'text/javascript' })));
