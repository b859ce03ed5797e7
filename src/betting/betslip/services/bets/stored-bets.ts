import { config } from '../../../../environments/config';
import type { Match } from '../../../../records/match.model';
import type { BetslipBet } from './betslip-bet';

export const MOST_BETS = config.customEnvironment?.betslip?.maxNumberOfBets ?? 20;

/** Format in which a bet is stored on the device and in e-coupons. */
export interface StoredBetslipBet {
  stake?: number | null;
  isBanker?: boolean;
  isSuspended?: boolean;
  match?: object & { date?: string };
  selection: {
    id: number;
    name?: string;
    limit?: number | null;
    /** In an e-coupon, the decimal odds may be a string. */
    rate?: { decimal?: number | string; fractional?: string };
    isSuspended?: boolean;
  };
  market: { id?: number; isSuspended?: boolean; matchId: number | null; name?: string };
}

export const prepareBetsForLocalStorage = (bets: readonly BetslipBet[]): StoredBetslipBet[] =>
  bets.map(({ stake, isBanker, isSuspended, match, selection, market }) => ({
    stake,
    isBanker,
    isSuspended,
    match: prepareMatch(match),
    selection: {
      id: selection.id,
      name: selection.name,
      limit: selection.limit,
      rate: { decimal: selection.rate?.decimal, fractional: selection.rate?.fractional },
      isSuspended: selection.isSuspended,
    },
    market: { id: market.id, isSuspended: market.isSuspended, matchId: market.matchId, name: market.name },
  }));

const prepareMatch = ({ id, date, isLive, sportsGroups, stats, participants, isSuspended }: Match) => ({
  id,
  date,
  isLive,
  sportsGroups: sportsGroups.slice(0, 3).map((group) => ({ id: group.id, name: group.name })),
  stats: stats ? { score: stats.score, info: stats.info } : {},
  participants: participants ? { home: participants.home, away: participants.away } : {},
  isSuspended,
});

/**
 * Returns only bets with a selection and a match id. An e-coupon may contain incomplete bets, because anybody can write
 * one.
 */
export const readStoredBets = (stored: unknown): StoredBetslipBet[] =>
  Array.isArray(stored)
    ? (stored as (Partial<StoredBetslipBet> | null)[]).filter(
        (bet): bet is StoredBetslipBet => !!bet?.selection?.id && !!bet.market?.matchId,
      )
    : [];
