import type { MyBet } from '../../records/my-bet.model';

/** A receipt to print, as plain data: jobs may be stored until the printer is back. */
export type CouponData = { isCopy?: boolean } & (
  | MyBet
  | { type: 'payoutConfirmation'; myBet: MyBet }
  /** With the person that was paid. */
  | { type: 'extraPayoutConfirmation'; myBet: MyBet; userName: string; userSurname: string; userId: string }
);
