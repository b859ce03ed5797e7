import type { GetInfoStatus, LoginStatus, UserType } from './account.enums';

export interface UserInfo {
  status: GetInfoStatus;
  session: string;
  csrf_token: string;
  country: string;
  login: string;
  user_type: UserType;
  last_login_at?: string;
  /** The account belongs to another one, which accepts the terms for it. */
  parent_id?: number;
  terms_version: string;
  /** The player hasn't accepted the new terms yet. */
  accept_new_terms?: boolean;
  gdpr_agreements?: boolean;
  has_limits?: boolean;
  restore_password?: boolean;
  parallel_limits_popup?: boolean;
}

export interface RealityCheckData {
  played_hours: number | string;
  bets: number | string;
  wins: number | string;
  sum: number | string;
}

/** An increase of one of the player's own limits (of deposits, stakes …) that he must still confirm. */
export interface ConfirmLimit {
  pk: number;
  type: string;
  period: string;
  value: number | string;
}

export interface BalanceInfo {
  balance: number;
  bonus_balance: number;
  bonus_part: number;
  real_part: number;
  currency: string;
  points: number;
  reality_check?: RealityCheckData;
  confirm_limits?: ConfirmLimit[];
  cash_used_in_session?: number;
}

export interface LoginAnswer {
  status: LoginStatus;
  user?: string;
  /** Where the code for the login's second step was sent: 1 = e-mail, 2 = phone. */
  channel?: number;
}

/** A device identity: the exact text and its signature in hexadecimal digits. */
export interface SignedId {
  signed_data: string;
  signature: string;
}

export interface TerminalAuthResponse {
  type: 'terminal' | 'merchant';
  name: string;
  login: string;
  hasToken: boolean;
  location: { id: number; name: string; address: string; agent: string };
}

/** Error shapes of the user, wallet and payment services. */
export interface UserApiError {
  /** What is wrong with a form as a whole. */
  error?: string;
  /** What is wrong with a form's fields, by the names under which the form sent them. */
  errors?: Partial<Record<string, string[]>>;
  /** Why a single action was refused. */
  error_message?: string;
  /** Why the request as a whole was refused. */
  detail?: string;
}
