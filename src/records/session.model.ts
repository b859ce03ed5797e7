import type { GetInfoStatus, LoginStatus, UserType } from './account.enums';

export interface UserInfo {
  status: GetInfoStatus;
  session: string;
  csrf_token: string;
  country: string;
  login: string;
  user_type: UserType;
  last_login_at?: string;
  /** Id of the main account, if this account belongs to one. New terms must be accepted in the main account. */
  parent_id?: number;
  terms_version: string;
  /** Whether the player must still accept new terms. */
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

/** A limit that the player has raised. The new value needs his confirmation. */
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

/** A text that identifies a device, and the signature of this text in hexadecimal digits. */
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

/**
 * Error messages in a response of the user, wallet or payment service. Each response contains only some of these
 * fields.
 */
export interface UserApiError {
  /** Message about a form as a whole. */
  error?: string;
  /** Messages about single fields of a form. The keys are the fields' names in the request. */
  errors?: Partial<Record<string, string[]>>;
  /** Tells the player why an action was refused, for example because his account is blocked. */
  error_message?: string;
  /** Message about the request as a whole. */
  detail?: string;
}
