interface PaymentLimits {
  minimum: number | string;
  maximum: number | string;
  currency_name: string;
}

/** One of the ways to pay in or to be paid out. */
export interface PaymentMethod {
  id: number;
  /** Equal to `id`. */
  pk: number;
  /** The method's logo and the operator's description of it go by this name, too. */
  name: string;
  limits: PaymentLimits;
}

export interface PaymentFieldChoice {
  /** What the payment form sends for this choice. */
  value: string | number;
  display_name: string;
  /** Only for a choice of country: the form fields that belong to the country. If absent, all fields are shown. */
  visible_fields?: string[];
}

/** A field that the server adds to a payment form; the field's name is the key under which its value is sent. */
export interface PaymentField {
  name: string;
  label: string;
  type: 'text' | 'checkbox' | 'select';
  choices?: PaymentFieldChoice[];
  /** The field is part of the payment form, but not shown. */
  hidden?: boolean;
  /** The form leaves this field out while a saved card or account is chosen. */
  hide_when_select?: boolean;
  tooltip?: string;
}

export interface PaymentMethodDetails {
  name: string;
  limits: PaymentLimits;
  fields: PaymentField[];
  /** The bonuses that a deposit by this method can have. `pk` is the bonus's `code` in the content service. */
  bonuses?: { pk: number }[];
  deposit_extra_description?: { url: { href: string } };
  /** The withdrawal form's fields for countries without `visible_fields`. If absent or empty, all fields are shown. */
  default_visible_withdrawal_fields?: string[];
}

export interface BlikApplication {
  applicationCode: string;
  applicationName: string;
}

/** The next step after the server has accepted a payment. */
export const PaymentAction = {
  BlikMessage: 'payment.tpay_blik_message',
  BlikApplications: 'payment.tpay_blik_applications',
  Provider: 'terminal.payment',
} as const;

export interface PaymentSubmitResponse {
  message?: string;
  /** Address of the page of a bank or another payment provider. */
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
  /** Deposit or withdrawal. */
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

/** A bonus or free spins that the player may take with a deposit. */
export interface BonusOffer {
  id: number;
  /** Ids of the payment methods with which this bonus can't be taken. */
  excluded_operators: number[];
}

export interface AvailableBonuses {
  bonuses: BonusOffer[];
  freespins: BonusOffer[];
}

/** Statements that the player may have to make before a deposit. */
export const StatementCode = { IncomeSource: 'PL-IS', FirstLimits: 'GB-FDT' } as const;
export type StatementCode = (typeof StatementCode)[keyof typeof StatementCode];

export interface ExtraStatements {
  accept_extra_terms: StatementCode | null;
  additional_params?: { id: number; name: string }[];
}
