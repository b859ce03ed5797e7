export interface AcceptorTransactionsResponse {
  /** Banknotes that the terminal has reported. Only those with the status "confirmed" are booked. */
  transactions: { transactionId: string | number; status: string }[];
  currency: string;
  /** The terminal's credit according to the sportsbook. */
  realMoney: number;
}

export interface CashoutResponse {
  cashvioVoucher: { url: string };
}
