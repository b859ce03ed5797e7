import type { Market, MarketsGroup } from '../../records/market.model';
import type { Match } from '../../records/match.model';

/**
 * Returns the tabs of a match page: its visible markets by group, in the groups' order. Markets whose `order` is 0
 * aren't listed.
 */
export function sortMarketsByGroup(markets: Market[], match: Match): MarketsGroup[] {
  const groups = new Map<number, MarketsGroup>();
  for (const market of markets) {
    const group = market.marketGroup;
    if (!group) continue;
    if (!groups.has(group.id)) groups.set(group.id, { group, markets: [], order: Infinity });
    if (!match.isVisible || !market.isVisible || market.matchId !== match.id || !market.order) continue;
    const tab = groups.get(group.id) as MarketsGroup;
    tab.markets.push(market);
    tab.order = Math.min(tab.order, market.order);
  }
  const tabs = [...groups.values()]
    .filter((tab) => tab.markets.length)
    .sort((a, b) => a.order - b.order || a.group.id - b.group.id);
  const [only] = tabs;
  if (only && tabs.length === 1) only.group.expanded = true;
  return tabs;
}
