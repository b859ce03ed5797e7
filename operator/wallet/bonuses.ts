import type { GrantedBonus, QueuedBonus } from '../../src/records/bonuses.model.ts';
import { fromGrosz, type Grosz } from './money.ts';

/** Money for one combination whose winnings are multiplied. */
export interface WinBonus {
  code: string;
  money: Grosz;
  multiplier: number;
  expires: number;
}

/** Every stake brings the active bonuses nearer to their turnover. */
export function addTurnover(bonuses: readonly GrantedBonus[], stake: Grosz): void {
  for (const bonus of bonuses) {
    if (bonus.raw_status !== 'A') continue;
    bonus.turnover_sum = Math.round(100 * (bonus.turnover_sum + fromGrosz(stake))) / 100;
  }
}

/** "2027-03-15 14:05" in universal time: read as a date-time and shown as it stands. */
export const plainDate = (at: number): string => new Date(at).toISOString().slice(0, 16).replace('T', ' ');

/** Moves a queued bonus one place; at either end it stays. */
export function reorder(queue: QueuedBonus[], id: number, direction: -1 | 1): boolean {
  const from = queue.findIndex((bonus) => bonus.id === id);
  const to = from + direction;
  if (from < 0) return false;
  if (to >= 0 && to < queue.length) queue.splice(to, 0, ...queue.splice(from, 1));
  return true;
}
