/**
 * Fixed values for accounts, logins, cash-outs and registrations. Each constant object is paired
 * with a type of the same name, the union of its values, here 'p' | 'm' | 't'. `as const` keeps
 * the literals; without it the unions would widen to `string` or `number`.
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

/**
 * The keys don't always resemble the values: `TWO_FACTOR_AUTHENTICATION` is the text
 * "ask_for_email_token".
 */
export const LoginStatus = {
  SUCCESS: 'success',
  TWO_FACTOR_AUTHENTICATION: 'ask_for_email_token',
  REGISTER_PERSONAL: 'register_personal',
} as const;
export type LoginStatus = (typeof LoginStatus)[keyof typeof LoginStatus];

/** Kinds of identity document in the registration forms. */
export const RegistrationDocuments = { nationalId: 'ID', passport: 'P' } as const;
export type RegistrationDocuments = (typeof RegistrationDocuments)[keyof typeof RegistrationDocuments];

/** The next step that the server expects in a registration. */
export const RegistrationStatus = {
  openBasic: 'open_basic',
  openMail: 'open_mail',
  openPersonal: 'open_personal',
  smsVerification: 'sms_verification',
} as const;
export type RegistrationStatus = (typeof RegistrationStatus)[keyof typeof RegistrationStatus];

/**
 * `main` is 0 and therefore falsy, so a truthiness check would confuse it with a missing value.
 */
export const RegulationsType = { main: 0, special: 1 } as const;
export type RegulationsType = (typeof RegulationsType)[keyof typeof RegulationsType];
