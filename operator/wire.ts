/** Records of the sportsbook as they travel; ids are numbers, times ISO 8601, money in currency units. */

export type Iso = string;
export type Money = number;

export interface Rate {
  decimal: number;
  /** Profit per unit as a fraction, without the stake: "17/20". */
  fractional: string;
}

export interface GroupRef {
  id: number;
  name: string;
  label: string;
}

export const SelectionResult = { Open: 'open', Won: 'won', Lost: 'lost', Return: 'return' } as const;
export type SelectionResult = (typeof SelectionResult)[keyof typeof SelectionResult];

export interface Selection {
  id: number;
  name: string;
  isSuspended: boolean;
  rate: Rate;
  limit?: Money | null;
  /** Only on settled markets. */
  status?: { label: SelectionResult; name?: string };
}

export interface Market {
  id: number;
  name: string;
  matchId: number;
  isLive: boolean;
  isSuspended: boolean;
  isVisible: boolean;
  order: number;
  marketGroup?: { id: number; name: string };
  primaryColumn?: number;
  marketTypeId?: number;
  line?: number;
  selections: Selection[];
}

export interface Stats {
  score?: string;
  period?: number;
  eventType?: string;
  currentMinute?: number;
  remainingTime?: string;
  info?: string;
  extraTimeScore?: string;
  periodScore?: string;
  gameScore?: string;
  setScore?: string;
  cornerScore?: string;
  yellowcardScore?: string;
  redcardScore?: string;
  setCount?: number;
  server?: 1 | 2;
  side?: 1 | 2;
  sportKind?: number;
  [setScore: `set${number}Score`]: string | undefined;
}

export interface Match {
  id: number;
  date: Iso;
  isLive: boolean;
  isPre: boolean;
  isSuspended: boolean;
  isVisible: boolean;
  participants: { home: string; away?: string };
  sportsGroups: [GroupRef, GroupRef, GroupRef];
  group: GroupRef;
  rank: number;
  marketsCount: number;
  primaryMarkets: Market[];
  markets?: Market[];
  stats?: Stats;
  livescoreproId?: number | string;
  scoreframeId?: number | string;
}

export interface PrimaryMarketType {
  id: number;
  name: string;
  columns: string[];
  hasLine: boolean;
}

export interface SportsGroup extends GroupRef {
  parentId: number;
  count: { live: number; prematch: number };
  children?: SportsGroup[];
  primaryMarketTypes?: PrimaryMarketType[];
}
