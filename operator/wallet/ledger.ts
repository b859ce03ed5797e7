import type { Grosz } from './money.ts';

export type BookingKind =
  'opening' | 'deposit' | 'withdrawal' | 'stake' | 'win' | 'refund' | 'early-payout' | 'payout' | 'promotion';

export interface Booking {
  at: number;
  kind: BookingKind;
  /** Positive for money that comes in, negative for money that goes out. */
  amount: Grosz;
  /** The number of the coupon or payment that this booking belongs to. */
  reference?: string;
}

/**
 * The balance of one account and all amounts that were added or deducted. Bonus money isn't included until it becomes
 * real money.
 */
export class Ledger {
  readonly bookings: Booking[] = [];
  private sum: Grosz = 0;

  get balance(): Grosz {
    return this.sum;
  }

  /** Books the amount. If the balance would fall below 0, books nothing and returns false. */
  book(booking: Booking): boolean {
    if (!Number.isSafeInteger(booking.amount)) throw new Error('Only whole grosz can be booked');
    if (booking.amount < 0 && this.sum + booking.amount < 0) return false;
    this.sum += booking.amount;
    this.bookings.push(booking);
    return true;
  }

  /** Sum of all bookings of these kinds since `start`. Stakes are negative amounts. */
  since(start: number, ...kinds: BookingKind[]): Grosz {
    let sum = 0;
    for (let index = this.bookings.length - 1; index >= 0; index--) {
      const booking = this.bookings[index]!;
      if (booking.at >= start && kinds.includes(booking.kind)) sum += booking.amount;
    }
    return sum;
  }
}
