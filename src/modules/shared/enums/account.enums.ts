/**
 * Each constant shares its name with a union of its values, so `UserType.player` serves as a value
 * and `UserType` as the type 'p' | 'm' | 't'. An entry added to an object widens its type by
 * itself.
 */
export const UserType = { player: 'p', merchant: 'm', terminal: 't' } as const;
export type UserType = (typeof UserType)[keyof typeof UserType];

export const CashoutType = { CASHVIO: 'cashvio', CURRENT_SESSION: 'currentSession', MERCHANT: 'merchant' } as const;
export type CashoutType = (typeof CashoutType)[keyof typeof CashoutType];

export const GetInfoStatus = {
  LOGGED: 'logged',
  NOT_LOGGED: 'not_logged',
  LOGOUT: 'logout',
  ABORTED: 'aborted',
  INACTIVE: 'inactive',
} as const;
export type GetInfoStatus = (typeof GetInfoStatus)[keyof typeof GetInfoStatus];

export const LoginStatus = {
  SUCCESS: 'success',
  TWO_FACTOR_AUTHENTICATION: 'ask_for_email_token',
  REGISTER_PERSONAL: 'register_personal',
} as const;
export type LoginStatus = (typeof LoginStatus)[keyof typeof LoginStatus];
