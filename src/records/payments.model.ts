interface PaymentLimits {
  minimum: number | string;
  maximum: number | string;
  currency_name: string;
}

export interface PaymentMethod {
  id: number;
  /** Equal to `id`. */
  pk: number;
  /** Name of the method. The method's logo and description are found by this name. */
  name: string;
  limits: PaymentLimits;
}

export interface PaymentFieldChoice {
  /** The value that the form sends if the player chooses this option. */
  value: string | number;
  display_name: string;
  /** If the option is a country, these are the names of the form fields that are used for that country. */
  visible_fields?: string[];
}

/** A field in a payment form. The server decides which fields a form has. `name` is the field's name in the request. */
export interface PaymentField {
  name: string;
  label: string;
  type: 'text' | 'checkbox' | 'select';
  choices?: PaymentFieldChoice[];
  /** Whether the field is sent but not shown. */
  hidden?: boolean;
  /** Whether the field is hidden if the player chooses a saved card or account. */
  hide_when_select?: boolean;
  tooltip?: string;
}

export interface PaymentMethodDetails {
  name: string;
  limits: PaymentLimits;
  fields: PaymentField[];
  /** Bonuses that the player can get for a deposit by this method. `pk` is the `code` of a `PaymentBonus`. */
  bonuses?: { pk: number }[];
  deposit_extra_description?: { url: { href: string } };
  /**
   * Names of the withdrawal form's fields for countries without `visible_fields`. If missing or empty, all fields are
   * used.
   */
  default_visible_withdrawal_fields?: string[];
}

export interface BlikApplication {
  applicationCode: string;
  applicationName: string;
}

/** Values of `run_action`: what the app must do after the server has accepted a payment. */
export const PaymentAction = {
  BlikMessage: 'payment.tpay_blik_message',
  BlikApplications: 'payment.tpay_blik_applications',
  Provider: 'terminal.payment',
} as const;

export interface PaymentSubmitResponse {
  message?: string;
  /** Address of the page where the player pays, for example at his bank. */
  payment_link?: string;
  run_action?: string;
  options?: { iframe_src?: string; reference_no?: string; applications?: BlikApplication[] };
}

export const TransactionStatus = {
  CREATED: 0,
  PENDING: 1,
  COMPLETED: 2,
  CANCELLED: 3,
  FAILED: 4,
  CONFIRMED: 6,
  PREPARING: 7,
  EXECUTED: 8,
} as const;
export type TransactionStatus = (typeof TransactionStatus)[keyof typeof TransactionStatus];

export interface UserTransaction {
  date: string;
  /** D = deposit, W = withdrawal. */
  transaction_type: 'D' | 'W';
  transaction_value: number | string;
  transaction_currency: string;
  operator?: { name: string };
  status: TransactionStatus;
  get_status_display: string;
}

export interface PendingWithdrawal {
  id: number;
  date: string;
  transaction_value: number | string;
  transaction_currency: string;
  fee_value: number | string;
  fee_currency: string;
  operator?: { name: string };
}

/** A bonus or free spins that the player can choose with a deposit. */
export interface BonusOffer {
  id: number;
  /** Ids of the payment methods that exclude this bonus. */
  excluded_operators: number[];
}

export interface AvailableBonuses {
  bonuses: BonusOffer[];
  freespins: BonusOffer[];
}

/** Declarations that the player may have to make before a deposit. */
export const StatementCode = { IncomeSource: 'PL-IS', FirstLimits: 'GB-FDT' } as const;
export type StatementCode = (typeof StatementCode)[keyof typeof StatementCode];

export interface ExtraStatements {
  accept_extra_terms: StatementCode | null;
  additional_params?: { id: number; name: string }[];
}
