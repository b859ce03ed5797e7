/** A bonus that waits for its turn. Its date is a text in universal time, such as "2027-03-15 14:05". */
export interface QueuedBonus {
  id: number;
  product: string;
  enqueueing_date: string;
  bonus_amount: number;
  bonus_base_deposit: number;
  bonus_currency: string;
  /** Queued, applied, cancelled, failed. */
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
  /** The bonus's state in words, shown unchanged. */
  status: string;
  /** "A" while the bonus is active. */
  raw_status: string;
  turnover_sum: number;
  /** Turnover that turns the bonus into real money. */
  redemption_amount: number;
  active_bonus_balance: { real: number; bonus: number; currency: string };
}

export interface FreeSpins {
  freespins: number;
  enqueueing_date: string;
  valid_until_date: string;
  games: string[];
}
