import { tryHost } from '../../native/terminal-host';

/** This misspelt name is part of the interface to the terminals' hosts. */
const KEY = 'palcedBetValue';

/** Stores the sum of all stakes that were paid from the terminal's credit since the last payout. */
export function setPlacedBetValue(value: number): void {
  if (typeof value !== 'number' || Number.isNaN(value)) throw new Error('Value is not a number');
  tryHost((host) => host.TerminalSave?.(KEY, String(value)));
}

export const getPlacedBetValue = (): number => Number(tryHost((host) => host.TerminalLoad?.(KEY))) || 0;
