import type { BetslipBet } from '../../services/bets/betslip-bet';

interface MatchBets {
  readonly matchId: number;
  readonly bets: readonly BetslipBet[];
}

/** Groups the bets by match. The groups are in the order of their first bets. */
export function groupByMatch(bets: readonly BetslipBet[]): MatchBets[] {
  const groups = new Map<number, BetslipBet[]>();
  for (const bet of bets) {
    const group = groups.get(bet.market.matchId);
    if (group) group.push(bet);
    else groups.set(bet.market.matchId, [bet]);
  }
  return [...groups].map(([matchId, group]) => ({ matchId, bets: group }));
}
