import type { MyBet, MyBetItem, PlacedBet } from '../../records/my-bet.model';

/** Whether the record of a coupon holds all that the screens read without checking it first. */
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

/**
 * Whether the record holds all that a coupon's own page shows of each selection. Rows of a list of coupons do without.
 */
export const hasSelections = ({ bets }: MyBet): boolean =>
  bets.every(
    ({ stake, betItems }) =>
      !!stake &&
      Array.isArray(betItems) &&
      betItems.every(({ selection, match }) => !!selection?.market && Array.isArray(match?.sportsGroups)),
  );

export const isOpen = ({ status }: MyBet): boolean => status.label === 'open';

/** The player has ended the coupon by an early cash-out, before its results. */
export const isCashedOut = ({ bonusInfo }: MyBet): boolean => !!bonusInfo?.earlyCashout;

/** A selection with the first bet that it is part of. */
export interface CouponSelection {
  item: MyBetItem;
  bet: PlacedBet;
}

/** Every selection once, however many bets share it. */
export function uniqueBetItems(bets: readonly PlacedBet[]): CouponSelection[] {
  const found = new Map<number, CouponSelection>();
  for (const bet of bets)
    for (const item of bet.betItems) if (!found.has(item.selection.id)) found.set(item.selection.id, { item, bet });
  return [...found.values()];
}
