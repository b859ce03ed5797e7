export interface AcceptorTransactionsResponse {
  /**
   * Banknotes that the terminal has reported. Those with the status "confirmed" are booked; the sportsbook has no fixed
   * words for the others.
   */
  transactions: { transactionId: string | number; status: string }[];
  currency: string;
  /** The terminal's credit as the sportsbook counts it. */
  realMoney: number;
}

export interface CashoutResponse {
  cashvioVoucher: { url: string };
}
