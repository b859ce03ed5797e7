import { config } from '../../../../environments/config';
import type { Match } from '../../../../records/match.model';
import type { BetslipBet } from './betslip-bet';

export const MOST_BETS = config.customEnvironment?.betslip?.maxNumberOfBets ?? 20;

/** Form in which a bet is stored, and sent as part of an e-coupon. Only ids, stake and banker are read back. */
export interface StoredBetslipBet {
  stake?: number | null;
  isBanker?: boolean;
  isSuspended?: boolean;
  match?: object & { date?: string };
  selection: {
    id: number;
    name?: string;
    limit?: number | null;
    /** E-coupons have the decimal odds as a text. */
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
 * Returns the stored bets that name their selection and match. Without these a bet can't be looked up, and they may be
 * missing: anybody may have written an e-coupon.
 */
export const readStoredBets = (stored: unknown): StoredBetslipBet[] =>
  Array.isArray(stored)
    ? (stored as (Partial<StoredBetslipBet> | null)[]).filter(
        (bet): bet is StoredBetslipBet => !!bet?.selection?.id && !!bet.market?.matchId,
      )
    : [];
