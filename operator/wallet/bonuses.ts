import { fromGrosz, type Grosz } from './money.ts';

/** Money for one combination whose winnings are multiplied. */
export interface WinBonus {
  code: string;
  money: Grosz;
  multiplier: number;
  expires: number;
}

export interface QueuedBonus {
  id: number;
  product: string;
  enqueueing_date: string;
  bonus_amount: number;
  bonus_base_deposit: number;
  bonus_currency: string;
  status: 'Q' | 'A' | 'C' | 'F';
  days_valid: number;
}

export interface GrantedBonus {
  id: number;
  product: string;
  grant_date: string;
  expiry_date: string;
  real_part: number;
  granted_amount: number;
  status: string;
  raw_status: string;
  turnover_sum: number;
  redemption_amount: number;
  active_bonus_balance: { real: number; bonus: number; currency: string };
}

export interface FreeSpins {
  freespins: number;
  enqueueing_date: string;
  valid_until_date: string;
  games: string[];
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
