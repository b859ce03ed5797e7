import type { MyBet, MyBetItem, PlacedBet } from '../../records/my-bet.model';

/** Checks that a coupon has all the fields that the screens rely on. */
export function isCoupon(body: unknown): body is MyBet {
  const coupon = (body ?? {}) as Partial<MyBet>;
  return (
    !!coupon.id &&
    !!coupon.uuid &&
    !!coupon.status &&
    !!coupon.totalStake &&
    !!coupon.payout &&
    !!coupon.possibleWinnings &&
    Array.isArray(coupon.bets)
  );
}

/** Checks that a coupon has all the details for its own page. Lists of coupons need fewer details. */
export const hasSelections = ({ bets }: MyBet): boolean =>
  bets.every(
    ({ stake, betItems }) =>
      !!stake &&
      Array.isArray(betItems) &&
      betItems.every(({ selection, match }) => !!selection?.market && Array.isArray(match?.sportsGroups)),
  );

export const isOpen = ({ status }: MyBet): boolean => status.label === 'open';

export const isCashedOut = ({ bonusInfo }: MyBet): boolean => !!bonusInfo?.earlyCashout;

export interface CouponSelection {
  item: MyBetItem;
  /**
   * The coupon's first bet that contains this selection. In a system, each combination is a bet, so several bets can
   * contain the selection.
   */
  bet: PlacedBet;
}

/** Returns each selection only once, even if several bets contain it. */
export function uniqueBetItems(bets: readonly PlacedBet[]): CouponSelection[] {
  const found = new Map<number, CouponSelection>();
  for (const bet of bets)
    for (const item of bet.betItems) if (!found.has(item.selection.id)) found.set(item.selection.id, { item, bet });
  return [...found.values()];
}
