import type { LiveUpdates } from '../live/updates.ts';
import { rateOf } from '../offer/odds.ts';
import type { Offer } from '../offer/offer.ts';
import type { Match } from '../offer/match.ts';

const EVERY = 50;

interface Wanted {
  perSecond: number;
  seconds: number;
  sport?: number;
}

/**
 * Changes odds much faster than real matches do. Each change is sent immediately, without the usual limit of one update
 * per second for each match.
 */
export function flood(offer: Offer, updates: LiveUpdates, { perSecond, seconds, sport }: Wanted): () => void {
  let last = performance.now();
  const end = last + seconds * 1_000;
  let due = 0;
  let turn = 0;
  const timer = setInterval(() => {
    // On a busy machine the timer runs late. So each run makes up for the whole time since the previous run.
    const now = Math.min(performance.now(), end);
    const passed = now - last;
    last = now;
    if (now === end) clearInterval(timer);
    const live = [...offer.matches()].filter(
      (match) => match.isLive && match.isVisible && (!sport || match.sportsGroups[0].id === sport),
    );
    if (live.length === 0) return;
    due += (perSecond * passed) / 1_000;
    while (due >= 1) {
      const changed = shake(live[turn++ % live.length]!);
      due -= Math.max(1, changed);
    }
  }, EVERY);

  const shake = (match: Match): number => {
    let count = 0;
    for (const { selections } of match.primaryMarkets) {
      for (const selection of selections) {
        const step = (turn + count) % 2 === 0 ? 1.02 : 1 / 1.02;
        const odds = Math.min(50, Math.max(1.02, Math.round(selection.rate.decimal * step * 100) / 100));
        selection.rate = rateOf(odds === selection.rate.decimal ? odds + 0.01 : odds);
        count++;
      }
    }
    updates.sendMatch(match);
    return count;
  };
  return () => clearInterval(timer);
}
