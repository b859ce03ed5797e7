import type { GrantedBonus, QueuedBonus } from '../../src/records/bonuses.model.ts';
import type { Ledger } from './ledger.ts';
import { fromGrosz, type Grosz, toGrosz } from './money.ts';

const DAY = 24 * 60 * 60 * 1000;
const NEXT_AFTER = 60_000;
/** How often a bonus has to be staked. */
const TURNOVERS = 5;

/** Bonus money for one bet that combines several selections; its winnings are multiplied. */
export interface WinBonus {
  code: string;
  money: Grosz;
  multiplier: number;
  expires: number;
}

interface BonusAccount {
  bonusQueue: QueuedBonus[];
  grantedBonuses: GrantedBonus[];
  ledger: Ledger;
}

/** Every stake brings the active bonuses nearer to their turnover, which turns them into real money. */
export function addTurnover({ grantedBonuses, ledger }: BonusAccount, stake: Grosz, at: number): void {
  for (const bonus of grantedBonuses) {
    if (bonus.raw_status !== 'A') continue;
    const turnover = Math.round(100 * (bonus.turnover_sum + fromGrosz(stake))) / 100;
    bonus.turnover_sum = Math.min(turnover, bonus.redemption_amount);
    if (turnover < bonus.redemption_amount) continue;
    ledger.book({ at, kind: 'promotion', amount: toGrosz(bonus.active_bonus_balance.bonus), reference: `${bonus.id}` });
    bonus.raw_status = 'R';
    bonus.status = 'Zrealizowany';
    bonus.active_bonus_balance.bonus = 0;
  }
}

/** Since when an account has had no active bonus. */
const idleSince = new WeakMap<BonusAccount, number>();

/** The first bonus of the queue starts when the account has had no active bonus for a minute. */
export function startNextBonus(account: BonusAccount, now: number): void {
  const { grantedBonuses, bonusQueue } = account;
  if (!bonusQueue.length || grantedBonuses.some(({ raw_status }) => raw_status === 'A')) {
    idleSince.delete(account);
    return;
  }
  const since = idleSince.get(account) ?? now;
  idleSince.set(account, since);
  if (now - since < NEXT_AFTER) return;
  const { id, product, bonus_amount, bonus_currency, days_valid } = bonusQueue.shift()!;
  grantedBonuses.unshift({
    ...{ id, product, grant_date: plainDate(now), expiry_date: plainDate(now + days_valid * DAY) },
    ...{ real_part: 0, granted_amount: bonus_amount, status: 'Aktywny', raw_status: 'A' },
    ...{ turnover_sum: 0, redemption_amount: TURNOVERS * bonus_amount },
    active_bonus_balance: { real: 0, bonus: bonus_amount, currency: bonus_currency },
  });
}

/** "2027-03-15 14:05" in universal time: some screens read it as a date, others show the text as it is. */
export const plainDate = (at: number): string => new Date(at).toISOString().slice(0, 16).replace('T', ' ');

/** "2027-03-15 15:05" by the player's clock. */
export const localDate = (at: number): string => new Date(at).toLocaleString('sv-SE').slice(0, 16);

/** Moves a queued bonus one place; at either end it stays. */
export function reorder(queue: QueuedBonus[], id: number, direction: -1 | 1): boolean {
  const from = queue.findIndex((bonus) => bonus.id === id);
  const to = from + direction;
  if (from < 0) return false;
  if (to >= 0 && to < queue.length) queue.splice(to, 0, ...queue.splice(from, 1));
  return true;
}
