export interface AcceptorTransactionsResponse {
  transactions: { transactionId: string | number; status: 'confirmed' | string }[];
  currency: string;
  /** The terminal's credit as the sportsbook counts it. */
  realMoney: number;
}

export interface CashoutResponse {
  cashvioVoucher: { url: string };
}
