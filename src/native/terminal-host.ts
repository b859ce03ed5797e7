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

  TerminalGetMoneyDepositHardware(): MoneyDepositHardware | Promise<MoneyDepositHardware>;
  TerminalEnableMoneyDeposit(): void;
  TerminalPauseMoneyDeposit(): void;
  TerminalDisableMoneyDeposit(): void;
  TerminalGetMoneyDepositStatus(): SignedDeposit[] | Promise<SignedDeposit[]>;
  /** Tells the host program that the server has booked a deposit of banknotes. */
  TerminalServerConfirmedMoneyTransaction(transactionId: SignedDepositData['transaction_id']): void;
  /** Returns the terminal's own public key, which the operator registers when the terminal is mapped. */
  TerminalGetMoneyDepositPublicKey(): string | Promise<string>;
  onTerminalMoneyDepositStatus(deposits: SignedDeposit[]): void;

  /** Opens an address on the terminal's top display. */
  TerminalAuxScreenUrl(address: string): void | Promise<void>;
  /** Sends a text to the terminal's other display, where `onTerminalMessage` receives it. */
  TerminalSendMessage(source: number, text: string): void;
  onTerminalMessage(source: unknown, text: string): void;
}

interface MoneyDepositHardware {
  deposit_supported: boolean;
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
  const log = (error: unknown) => console.error('The host program has failed', error);
  try {
    const answer = call(terminalHost);
    // The browser would report each rejection anew, but the app reports the same message only once.
    if (answer instanceof Promise) answer.catch(log);
    return answer;
  } catch (error) {
    log(error);
    return undefined;
  }
}

/** Milliseconds that the app's start waits for the paper's width, and between two attempts to get an answer. */
const PATIENCE = 5_000;
const pause = () => new Promise((resolve) => setTimeout(resolve, PATIENCE));

/**
 * In many embedded browsers, all host functions return promises, but the app needs the terminal's name and the width of
 * its paper at once. Neither ever changes, so this function waits for both before the app starts. From then on, their
 * functions return them directly.
 */
export async function awaitConstants(): Promise<void> {
  const width = awaitConstant('TerminalPrinterWidth');
  // The app can't start without the name: it couldn't log the device in, and wouldn't know whether the device is a
  // cashier station.
  await awaitConstant('TerminalSerialNumber');
  await Promise.race([width, pause()]);
}

async function awaitConstant(name: 'TerminalSerialNumber' | 'TerminalPrinterWidth'): Promise<void> {
  const ask: (() => unknown) | undefined = terminalHost[name]?.bind(terminalHost);
  let answer = tryHost(() => ask?.());
  if (!(answer instanceof Promise)) return;
  const replace = (read: () => unknown) => Object.assign(terminalHost, { [name]: read });
  replace(() => {
    throw new Error(`The host program has not answered ${name}`);
  });
  for (;;) {
    try {
      const value = await answer;
      replace(() => value);
      return;
    } catch (error) {
      console.error('The host program has failed', error);
    }
    await pause();
    answer = Promise.resolve().then(ask);
  }
}

/** Returns the host program if it has all of these functions, otherwise undefined. */
export const hostWith = <Name extends keyof TerminalHost>(
  ...names: readonly Name[]
): Pick<TerminalHost, Name> | undefined =>
  names.every((name) => terminalHost[name]) ? (terminalHost as Pick<TerminalHost, Name>) : undefined;
