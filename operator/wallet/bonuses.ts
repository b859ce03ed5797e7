import type { GrantedBonus, QueuedBonus } from '../../src/records/bonuses.model.ts';
import type { Ledger } from './ledger.ts';
import { fromGrosz, type Grosz, toGrosz } from './money.ts';

const DAY = 24 * 60 * 60 * 1000;
const NEXT_AFTER = 60_000;
/** How many times the amount of a bonus must be staked before it becomes real money. */
const TURNOVERS = 5;

/** Bonus money for one combination bet, whose winnings are multiplied. */
export interface WinBonus {
  code: string;
  money: Grosz;
  multiplier: number;
  expires: number;
}

/** The player's bonus with a win multiplier, unless it has expired. */
export const winBonusOf = ({ winBonus }: { winBonus?: WinBonus }, now: number): WinBonus | undefined =>
  winBonus && winBonus.expires > now ? winBonus : undefined;

interface BonusAccount {
  bonusQueue: QueuedBonus[];
  grantedBonuses: GrantedBonus[];
  ledger: Ledger;
}

/**
 * Adds a stake to the turnover of the active bonuses. A bonus that reaches its required turnover becomes real money.
 */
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

/** When the server first noticed that an account has no active bonus. */
const idleSince = new WeakMap<BonusAccount, number>();
/** Bonuses that need no turnover, and when they were added. */
const playable = new WeakMap<QueuedBonus, number>();

/** Adds a bonus that becomes real money after a minute, whichever other bonuses the player has. */
export function addPlayableBonus({ bonusQueue }: BonusAccount, bonus: QueuedBonus, now: number): void {
  playable.set(bonus, now);
  bonusQueue.push(bonus);
}

/** Activates the first bonus in the queue, if the account has had no active bonus for a minute. */
export function startNextBonus(account: BonusAccount, now: number): void {
  const { grantedBonuses, bonusQueue } = account;
  for (const bonus of [...bonusQueue]) if (now - (playable.get(bonus) ?? now) >= NEXT_AFTER) start(account, bonus, now);
  const next = bonusQueue.find((bonus) => !playable.has(bonus));
  if (!next || grantedBonuses.some(({ raw_status }) => raw_status === 'A')) {
    idleSince.delete(account);
    return;
  }
  const since = idleSince.get(account) ?? now;
  idleSince.set(account, since);
  if (now - since >= NEXT_AFTER) start(account, next, now);
}

function start(account: BonusAccount, bonus: QueuedBonus, now: number): void {
  const { grantedBonuses, bonusQueue } = account;
  bonusQueue.splice(bonusQueue.indexOf(bonus), 1);
  const { id, product, bonus_amount, bonus_currency, days_valid } = bonus;
  grantedBonuses.unshift({
    ...{ id, product, grant_date: plainDate(now), expiry_date: plainDate(now + days_valid * DAY) },
    ...{ real_part: 0, granted_amount: bonus_amount, status: 'Aktywny', raw_status: 'A' },
    ...{ turnover_sum: 0, redemption_amount: playable.has(bonus) ? 0 : TURNOVERS * bonus_amount },
    active_bonus_balance: { real: 0, bonus: bonus_amount, currency: bonus_currency },
  });
  // Books the money of a bonus that needs no turnover.
  addTurnover(account, 0, now);
}

/** Date and time in UTC, such as "2027-03-15 14:05". Some screens parse it, others show it as it is. */
export const plainDate = (at: number): string => new Date(at).toISOString().slice(0, 16).replace('T', ' ');

/** Date and time in the machine's time zone, such as "2027-03-15 15:05". */
export const localDate = (at: number): string => new Date(at).toLocaleString('sv-SE').slice(0, 16);

/** Moves a queued bonus up or down by one place. Returns false if it isn't in the queue. */
export function reorder(queue: QueuedBonus[], id: number, direction: -1 | 1): boolean {
  const from = queue.findIndex((bonus) => bonus.id === id);
  const to = from + direction;
  if (from < 0) return false;
  if (to >= 0 && to < queue.length) queue.splice(to, 0, ...queue.splice(from, 1));
  return true;
}
