/** What the user service returns about the player's own account. */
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
    /** Sum of the withdrawals that are under way. */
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
 * A player's consents: the first allows the operator to send him offers at all, the others name the ways in which
 * offers may come.
 */
export const gdprConsents = [
  'gdpr_personal_data_processing',
  'gdpr_email_contact',
  'gdpr_sms_contact',
  'gdpr_web_notifications',
  'gdpr_phone_contact',
] as const;
export type GdprConsents = Record<(typeof gdprConsents)[number], boolean | number>;

/** The part of his profile that a player may change. It is sent back unchanged, apart from his changes. */
export interface EditableProfile extends GdprConsents {
  personal: {
    address_1: string;
    address_2?: string;
    city: string;
    postal_code: string;
    telephone: string;
    sms_code?: string;
    /** The server's id for the code that it has sent to a new telephone number. */
    edit_client_ref?: string;
  };
  languages: { id: string; name: string }[];
  language: string;
  is_uk: boolean;
}
