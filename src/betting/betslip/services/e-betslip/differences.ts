import { Type } from '../../../../records/betslip.enums';
import type { Participants } from '../../../../records/match.model';
import type { BetslipBet } from '../bets/betslip-bet';
import type { BetslipRecord } from './payload';

/** Differences between an e-coupon and the betslip that was loaded from it. */
export interface BetslipDifferences {
  rate?: {
    /** Name of the market. */
    name: string;
    participants: Participants;
    before: number | string;
    after: number;
    isSuspended: boolean;
    increased: boolean;
    decreased: boolean;
  }[];
  selectionsLength?: { before: number; after: number; difference: number };
  activeType?: { before: Type; after: Type };
  noBets?: true;
}

/**
 * `before` is the original number of bets in the e-coupon. `record` may contain fewer, because unknown selections were
 * dropped.
 */
export function findDifferences(
  record: BetslipRecord,
  before: number,
  bets: readonly BetslipBet[],
): BetslipDifferences | undefined {
  const differences: BetslipDifferences = {};
  const rate = (record.bets ?? []).flatMap(({ selection }) => {
    const bet = bets.find((one) => one.selection.id === selection.id);
    const was = selection.rate?.decimal;
    const now = Number(bet?.selection.rate.decimal);
    if (!bet || was === undefined || Number(was) === now) return [];
    const { market, match, isSuspended } = bet;
    const [increased, decreased] = [Number(was) < now, Number(was) > now];
    return {
      name: market.name,
      participants: match.participants,
      before: was,
      after: now,
      isSuspended,
      increased,
      decreased,
    };
  });
  if (rate.length > 0) differences.rate = rate;

  const after = bets.length;
  if (after !== before) differences.selectionsLength = { before, after, difference: after - before };

  const type = record.activeType ?? Type.Single;
  const typeNow = typeFor(type, bets);
  // Without bets, `typeNow` is always `Type.Single`, so a comparison would mean nothing.
  if (after > 0 && typeNow !== type) differences.activeType = { before: type, after: typeNow };

  if (!record.bets?.length) differences.noBets = true;
  return Object.keys(differences).length > 0 ? differences : undefined;
}

function typeFor(type: Type, bets: readonly BetslipBet[]): Type {
  if (bets.length < 2) return Type.Single;
  return type === Type.System && bets.some(({ match }) => match.isLive) ? Type.Combi : type;
}
