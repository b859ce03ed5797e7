import type { BetslipBet } from '../../services/bets/betslip-bet';

interface MatchBets {
  readonly matchId: number;
  readonly bets: readonly BetslipBet[];
}

/** Groups the bets by match. Each group takes the place that its first bet has in the list. */
export function groupByMatch(bets: readonly BetslipBet[]): MatchBets[] {
  const groups = new Map<number, BetslipBet[]>();
  for (const bet of bets) {
    const group = groups.get(bet.market.matchId);
    if (group) group.push(bet);
    else groups.set(bet.market.matchId, [bet]);
  }
  return [...groups].map(([matchId, group]) => ({ matchId, bets: group }));
}
