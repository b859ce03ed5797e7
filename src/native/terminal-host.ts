import type { SignedId } from '../records/session.model';

/**
 * Global functions through which the app and a terminal's host program call each other. The app provides the functions
 * whose names begin with "on". The host program provides all others.
 */
export interface TerminalHost {
  /** Returns the terminal's name. The name of a cashier station contains "kioskdesk". */
  TerminalSerialNumber(): string;
  /** Returns the login token and the terminal's identity, signed with the terminal's own key. */
  TerminalSignedId(token: string): SignedId | Promise<SignedId>;
  TerminalVersion(): string;

  /** Returns the printable width in pixels. */
  TerminalPrinterWidth(): number;
  /** Prints an image, which must be the data URL of a PNG. Throws a string, or rejects with it, if printing fails. */
  TerminalPrint(image: string): void | Promise<void>;
  TerminalFiscalDrawerOpen(): void;

  /** Stores a text on the terminal, where it survives a restart. */
  TerminalSave(key: string, text: string): void;
  TerminalLoad(key: string): string | number | null | undefined;

  TerminalGetMoneyDepositHardware(): { deposit_supported: boolean };
  TerminalEnableMoneyDeposit(): void;
  TerminalPauseMoneyDeposit(): void;
  TerminalDisableMoneyDeposit(): void;
  TerminalGetMoneyDepositStatus(): SignedDeposit[];
  /** Tells the host program that the server has booked a deposit of banknotes. */
  TerminalServerConfirmedMoneyTransaction(transactionId: SignedDepositData['transaction_id']): void;
  /** Returns the terminal's own public key, which the operator registers when the terminal is mapped. */
  TerminalGetMoneyDepositPublicKey(): string | Promise<string>;
  onTerminalMoneyDepositStatus(deposits: SignedDeposit[]): void;

  /** Opens an address on the terminal's top display. */
  TerminalAuxScreenUrl(address: string): void;
  /** Sends a text to the terminal's other display, where `onTerminalMessage` receives it. */
  TerminalSendMessage(source: number, text: string): void;
  onTerminalMessage(source: unknown, text: string): void;
}

/**
 * `signed_data` is a `SignedDepositData` as JSON text. The text must reach the server unchanged, or the signature is
 * invalid.
 */
export type SignedDeposit = SignedId;

export interface SignedDepositData {
  /** The terminal's name. */
  id: string;
  utc_time: string;
  deposit_value: string;
  transaction_id: string | number;
  server_confirmed: boolean;
}

/**
 * Use this object to call the host program. Any function may be missing, for example in older host programs or on a
 * phone. So call them like this: `terminalHost.TerminalFiscalDrawerOpen?.()`.
 */
export const terminalHost = globalThis as Partial<TerminalHost>;

/** Calls the host program and returns undefined if the call fails. For calls that the app can do without. */
export function tryHost<T>(call: (host: Partial<TerminalHost>) => T): T | undefined {
  try {
    return call(terminalHost);
  } catch (error) {
    console.error('The host program has failed', error);
    return undefined;
  }
}

/** Returns the host program if it has all of these functions, otherwise undefined. */
export const hostWith = <Name extends keyof TerminalHost>(
  ...names: readonly Name[]
): Pick<TerminalHost, Name> | undefined =>
  names.every((name) => terminalHost[name]) ? (terminalHost as Pick<TerminalHost, Name>) : undefined;
