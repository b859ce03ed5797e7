/** A bonus in the player's queue. `enqueueing_date` is a text in UTC, such as "2027-03-15 14:05". */
export interface QueuedBonus {
  id: number;
  product: string;
  enqueueing_date: string;
  bonus_amount: number;
  bonus_base_deposit: number;
  bonus_currency: string;
  /** Q = queued, A = applied, C = cancelled, F = failed. */
  status: 'Q' | 'A' | 'C' | 'F';
  days_valid: number;
}

export interface GrantedBonus {
  id: number;
  product: string;
  grant_date: string;
  expiry_date: string;
  real_part: number | string;
  granted_amount: number | string;
  /** State of the bonus as Polish text, which the app shows unchanged. */
  status: string;
  /** "A" while the bonus is active. */
  raw_status: string;
  turnover_sum: number;
  /** How much the player must stake until the bonus becomes real money. */
  redemption_amount: number;
  active_bonus_balance: { real: number; bonus: number; currency: string };
}

export interface FreeSpins {
  freespins: number;
  enqueueing_date: string;
  valid_until_date: string;
  games: string[];
}
