export interface AcceptorTransactionsResponse {
  /**
   * Money put into the terminal. It is booked where the status is "confirmed"; the sportsbook has no fixed words for
   * others.
   */
  transactions: { transactionId: string | number; status: string }[];
  currency: string;
  /** The terminal's credit as the sportsbook counts it. */
  realMoney: number;
}

export interface CashoutResponse {
  cashvioVoucher: { url: string };
}
