import type { SignedId } from './session.model';

/** A deposit as the terminal's host tells it; goes to the sportsbook unchanged. */
export type MoneyDepositStatus = SignedId;

export interface AcceptorTransactionsResponse {
  transactions: { transactionId: string | number; status: 'confirmed' | string }[];
  currency: string;
  /** The terminal's credit as the sportsbook counts it. */
  realMoney: number;
}

export interface CashoutResponse {
  cashvioVoucher: { url: string };
}
