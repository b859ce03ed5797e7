import type { SignedDeposit, SignedDepositData } from '../../native/terminal-host';

export const DepositSource = { Terminal: 0, Backend: 1 } as const;
export type DepositSource = (typeof DepositSource)[keyof typeof DepositSource];

/** A terminal's credit. */
export interface DepositInfo {
  sum: number;
  /** Sum of the notes that the server hasn't booked yet. */
  unconfirmedSum: number;
  currency: string;
  /**
   * Whether the sum comes from the terminal or from the server. The server's is the right one: the terminal doesn't
   * know about winnings.
   */
  source: DepositSource;
}

export interface ReadDeposit extends Partial<SignedDepositData> {
  signed: SignedDeposit;
  value: number;
}

/** A deposit that isn't readable must not keep the others from being credited. */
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
