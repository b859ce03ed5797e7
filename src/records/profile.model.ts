/** Data of the player's own account, as the user service returns them. */
export interface UserDetails {
  verificated: boolean | number;
  login: string;
  first_name: string;
  last_name: string;
  gender: string;
  birth_date: string;
  address_1: string;
  address_2?: string;
  city: string;
  postal_code: string;
  country: string;
  email: string;
  telephone: string;
  payment?: {
    bank_account?: string;
    /** Total of all withdrawals that aren't completed yet. */
    transaction_value__sum?: number | null;
  };
  wallet: {
    totalBalance: number;
    balance: number;
    bonusBalanceRealPart: number;
    bonusBalanceBonusPart: number;
    withdrawableBalance: number;
    bonusQueueSum: { value: number }[];
    currency: string;
  };
}

/**
 * The consents that a player can give to marketing. The first one allows the operator to send offers at all. Each of
 * the others allows one channel, such as e-mail.
 */
export const gdprConsents = [
  'gdpr_personal_data_processing',
  'gdpr_email_contact',
  'gdpr_sms_contact',
  'gdpr_web_notifications',
  'gdpr_phone_contact',
] as const;
export type GdprConsents = Record<(typeof gdprConsents)[number], boolean | number>;

/**
 * The part of the profile that a player can change. Fields that he doesn't change are sent back to the server as they
 * were.
 */
export interface EditableProfile extends GdprConsents {
  personal: {
    address_1: string;
    address_2?: string;
    city: string;
    postal_code: string;
    telephone: string;
    sms_code?: string;
    /** Id of the verification code that the server has sent to a new telephone number. */
    edit_client_ref?: string;
  };
  languages: { id: string; name: string }[];
  language: string;
  is_uk: boolean;
}
