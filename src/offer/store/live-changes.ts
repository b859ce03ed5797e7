import type { Market, Selection } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import type { LiveMarket, LiveSelection } from '../../core/live/live-messages';

/*
 * The functions in this file run for every live message. They copy objects with `Object.assign`, because the build
 * compiles object spreads to much slower code.
 */

/** Changed odds get a mark that shows whether they rose or fell. The mark stays until the odds change again. */
function updateSelections(stored: Selection[], incoming: LiveSelection[]): void {
  for (const { id, isSuspended, rate } of incoming) {
    const selection = stored.find((one) => one.id === id);
    if (!selection) continue;
    selection.isSuspended = isSuspended;
    const before = selection.rate.decimal;
    if (before > rate.decimal) selection.rate = Object.assign({ isDecreased: true }, rate);
    else if (before < rate.decimal) selection.rate = Object.assign({ isIncreased: true }, rate);
  }
}

export function updateMarket(stored: Market, incoming: LiveMarket): void {
  stored.isLive = incoming.isLive;
  stored.isSuspended = incoming.isSuspended;
  stored.isVisible = incoming.isVisible;
  updateSelections(stored.selections, incoming.selections);
}

/**
 * Updates the stored match, but only returns new markets instead of adding them. A new market from a live update has no
 * name yet, so the app must load the market first.
 */
export function updateMatch(stored: Match, incoming: Match): Market[] {
  stored.isLive = incoming.isLive;
  stored.isPre = incoming.isPre;
  stored.isSuspended = incoming.isSuspended;
  stored.isVisible = incoming.isVisible;
  updateCount(stored, incoming.marketsCount);
  stored.date = incoming.date;
  // The match may have been loaded without this id of the external match tracker: the id is often added only when the
  // match starts.
  if (incoming.livescoreproId) stored.livescoreproId = incoming.livescoreproId;
  stored.primaryMarkets = stored.primaryMarkets.filter((market) => {
    const update = incoming.primaryMarkets.find(({ id }) => id === market.id);
    if (update) updateMarket(market, update);
    return !!update;
  });
  stored.stats = incoming.stats;
  return incoming.primaryMarkets.filter(({ id }) => !stored.primaryMarkets.some((market) => market.id === id));
}

function updateCount(stored: Match, count: number): void {
  if (count === stored.marketsCount) return;
  stored.countIncreased = count > stored.marketsCount || undefined;
  stored.countDecreased = count < stored.marketsCount || undefined;
  stored.marketsCount = count;
}

export function marketDiffers(stored: Market, incoming: LiveMarket): boolean {
  return (
    stored.isLive !== incoming.isLive ||
    stored.isSuspended !== incoming.isSuspended ||
    stored.isVisible !== incoming.isVisible ||
    stored.selections.some((selection, index) => {
      const update = incoming.selections[index];
      return (
        update?.id !== selection.id ||
        update.isSuspended !== selection.isSuspended ||
        update.rate.decimal !== selection.rate.decimal
      );
    })
  );
}

export function matchDiffers(stored: Match, incoming: Match): boolean {
  return (
    stored.isLive !== incoming.isLive ||
    !!stored.isPre !== !!incoming.isPre ||
    stored.isSuspended !== incoming.isSuspended ||
    stored.isVisible !== incoming.isVisible ||
    stored.marketsCount !== incoming.marketsCount ||
    stored.date !== incoming.date ||
    stored.primaryMarkets.length !== incoming.primaryMarkets.length ||
    stored.primaryMarkets.some((market, index) => {
      const update = incoming.primaryMarkets[index];
      return update?.id !== market.id || marketDiffers(market, update);
    }) ||
    JSON.stringify(stored.stats) !== JSON.stringify(incoming.stats)
  );
}
