import type { SignedId } from '../records/session.model';

/** What a shop terminal's host program adds to the page's globals, and the callbacks that it looks for there. */
export interface TerminalHost {
  /** The terminal's name; one that contains "kioskdesk" marks a cashier station. */
  TerminalSerialNumber(): string;
  /** The login token together with the terminal's identity, signed with the terminal's own key. */
  TerminalSignedId(token: string): SignedId | Promise<SignedId>;
  TerminalVersion(): string;

  /** Printable width in pixels. */
  TerminalPrinterWidth(): number;
  /** Takes a PNG as a data URL. If it returns, the image was printed; a failure is thrown as a text. */
  TerminalPrint(image: string): void;
  TerminalFiscalDrawerOpen(): void;

  /** Stores a text that outlives a restart of the terminal. */
  TerminalSave(key: string, text: string): void;
  TerminalLoad(key: string): string | number | null | undefined;

  TerminalGetMoneyDepositHardware(): { deposit_supported: boolean };
  TerminalEnableMoneyDeposit(): void;
  TerminalPauseMoneyDeposit(): void;
  TerminalDisableMoneyDeposit(): void;
  TerminalGetMoneyDepositStatus(): SignedDeposit[];
  /** Tells the host program that the server has booked a deposit of bank notes. */
  TerminalServerConfirmedMoneyTransaction(transactionId: SignedDepositData['transaction_id']): void;
  /** The terminal's own public key, registered when it is mapped. */
  TerminalGetMoneyDepositPublicKey(): string | Promise<string>;
  onTerminalMoneyDepositStatus(deposits: SignedDeposit[]): void;

  /** Opens an address on the top display; only terminals have one. */
  TerminalAuxScreenUrl(address: string): void;
  /** Hands a text to the other display's `onTerminalMessage`. */
  TerminalSendMessage(source: number, text: string): void;
  onTerminalMessage(source: unknown, text: string): void;
}

/** `signed_data` is the JSON text of a `SignedDepositData`, which goes to the server as it came. */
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
 * The only way to the host's globals. Any of them may be missing (older hosts, a phone, a plain browser), so they are
 * looked up at every call: `terminalHost.TerminalFiscalDrawerOpen?.()`.
 */
export const terminalHost = globalThis as Partial<TerminalHost>;

/** For calls that the app can go on without: if the call fails, the result is undefined, as with a missing function. */
export function tryHost<T>(call: (host: Partial<TerminalHost>) => T): T | undefined {
  try {
    return call(terminalHost);
  } catch (error) {
    console.error('The host program has failed', error);
    return undefined;
  }
}

/** For features that need several functions: returns the host if it offers all of them. */
export const hostWith = <Name extends keyof TerminalHost>(
  ...names: readonly Name[]
): Pick<TerminalHost, Name> | undefined =>
  names.every((name) => terminalHost[name]) ? (terminalHost as Pick<TerminalHost, Name>) : undefined;
