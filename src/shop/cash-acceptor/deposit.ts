import type { SignedDeposit, SignedDepositData } from '../../native/terminal-host';

export const DepositSource = { Terminal: 0, Backend: 1 } as const;
export type DepositSource = (typeof DepositSource)[keyof typeof DepositSource];

/** A terminal's credit. */
export interface DepositInfo {
  sum: number;
  /** Sum of the inserted notes that the server hasn't booked yet. */
  unconfirmedSum: number;
  currency: string;
  /** Whether `sum` was calculated by the terminal or by the server. The terminal's sum doesn't include winnings. */
  source: DepositSource;
}

export interface ReadDeposit extends Partial<SignedDepositData> {
  signed: SignedDeposit;
  value: number;
}

/** Skips deposits that can't be parsed, so that the others are still credited. */
export function readDeposits(deposits: readonly SignedDeposit[]): ReadDeposit[] {
  return deposits.flatMap((signed) => {
    try {
      const data = JSON.parse(signed.signed_data) as Partial<SignedDepositData>;
      const value = Number(data.deposit_value);
      if (!Number.isFinite(value)) console.error(`A deposit without a value: ${signed.signed_data}`);
      return [{ ...data, signed, value: Number.isFinite(value) ? value : 0 }];
    } catch {
      console.error(`A deposit that isn't readable: ${signed?.signed_data}`);
      return [];
    }
  });
}
