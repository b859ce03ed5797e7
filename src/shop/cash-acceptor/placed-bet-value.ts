import { tryHost } from '../../native/terminal-host';

/** The host knows it by this spelling. */
const KEY = 'palcedBetValue';

/** Stakes that were paid from the notes since the last payout. */
export function setPlacedBetValue(value: number): void {
  if (typeof value !== 'number' || Number.isNaN(value)) throw new Error('Value is not a number');
  tryHost((host) => host.TerminalSave?.(KEY, String(value)));
}

export const getPlacedBetValue = (): number => Number(tryHost((host) => host.TerminalLoad?.(KEY))) || 0;
