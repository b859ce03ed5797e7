import type { Market, Rate } from '../../records/market.model';
import type { Match } from '../../records/match.model';
import type { GroupCount } from '../../records/sports-group.model';

/** A message from the live connection. `readLiveMessage` has validated it, so other code can rely on its fields. */
export type LiveMessage =
  | { kind: 'pong' }
  | { kind: 'match'; channel: string; item: Match }
  | { kind: 'market'; channel: string; item: LiveMarket }
  | { kind: 'sportsGroup'; channel: string; item: LiveSportsGroup }
  | { kind: 'user'; channel: string; data: Record<string, unknown> };

/** A selection in a live message. It has only the fields that can change, so its name is missing. */
export type LiveSelection = { id: number; isSuspended: boolean; rate: Rate };
export type LiveMarket = Pick<Market, 'id' | 'matchId' | 'isLive' | 'isSuspended' | 'isVisible'> & {
  selections: LiveSelection[];
};
export interface LiveSportsGroup {
  id: number;
  count: GroupCount;
}

type Fields = Record<string, unknown>;

/** Parses a message from the live connection. Returns undefined if the message is malformed. */
export function readLiveMessage(text: unknown): LiveMessage | undefined {
  const message = parse(text);
  if (!isRecord(message)) return undefined;
  if (message['action'] === 'pong') return { kind: 'pong' };
  const channel = message['channel'];
  if (typeof channel !== 'string') return undefined;
  if (channel.includes('matches')) return isMatch(message) ? { kind: 'match', channel, item: message } : undefined;
  if (channel.includes('markets')) return isMarket(message) ? { kind: 'market', channel, item: message } : undefined;
  if (channel.includes('sportsGroups'))
    return isSportsGroup(message) ? { kind: 'sportsGroup', channel, item: message } : undefined;
  const data = message['data'];
  return channel.includes('user') && isRecord(data) ? { kind: 'user', channel, data } : undefined;
}

function parse(text: unknown): unknown {
  try {
    return JSON.parse(String(text));
  } catch {
    return undefined;
  }
}

const isRecord = (value: unknown): value is Fields => typeof value === 'object' && value !== null;

const isMatch = (item: unknown): item is Match =>
  isRecord(item) &&
  typeof item['id'] === 'number' &&
  Array.isArray(item['primaryMarkets']) &&
  item['primaryMarkets'].every(isMarket);

const isMarket = (item: unknown): item is LiveMarket =>
  isRecord(item) &&
  typeof item['id'] === 'number' &&
  Array.isArray(item['selections']) &&
  item['selections'].every(isSelection);

const isSelection = (item: unknown): item is LiveSelection =>
  isRecord(item) && isRecord(item['rate']) && typeof item['rate']['decimal'] === 'number';

const isSportsGroup = (item: unknown): item is LiveSportsGroup =>
  isRecord(item) && typeof item['id'] === 'number' && isRecord(item['count']);
