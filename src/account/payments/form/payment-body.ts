import type { PaymentBonus } from '../../../core/content/documents';
import { withPoint } from '../../../core/money/money';
import { tidyCode } from '../../../core/text/typed-code';
import type { PaymentField } from '../../../records/payments.model';

/** Fields that a payment form sends. Fields without a value are left out. */
export type PaymentBody = Record<string, string | number | boolean | null | undefined>;

/** The bonus, free spins or promo code of a deposit. At most one of these is set. */
export interface DepositExtras {
  bonus?: PaymentBonus | null;
  freespin?: PaymentBonus | null;
  promocode?: string;
}

/** Removes extra spaces from the typed values and writes amounts with a decimal point, as the server expects. */
export const typedTexts = (values: PaymentBody): PaymentBody =>
  Object.fromEntries(
    Object.entries(values).map(([name, value]) => {
      if (typeof value !== 'string') return [name, value];
      return [name, name === 'amount' ? withPoint(value) : tidyCode(value)];
    }),
  );

/**
 * Splits an expiry date into year and month, as the server expects. The player may type "2027/05", or "05/27" as
 * printed on the card.
 */
function splitExpiry({ expiration_date: typed, ...body }: PaymentBody): PaymentBody {
  if (typed === undefined || typed === null) return body;
  let [year, month] = typed === '' ? ['2017', '1'] : String(typed).split(/\s*\/\s*/);
  if (month && year!.length <= 2) [month, year] = [year, month];
  if (year!.length === 2) year = `20${year}`;
  return { ...body, expiration_date_year: year, expiration_date_month: month };
}

export function depositBody(
  values: PaymentBody,
  id: number,
  fields: readonly PaymentField[],
  { bonus, freespin, promocode }: DepositExtras,
): PaymentBody {
  const texts = typedTexts(values);
  const body = splitExpiry({
    ...texts,
    amount: texts['amount'] || undefined,
    dry_run: '',
    bonus_id: String(bonus?.bonusId ?? 0),
    freespin_code: String(freespin?.bonusId ?? ''),
    payment_id: id,
    code_id: promocode?.trim() ?? '',
  });
  const { expiration_date_year: year, expiration_date_month: month } = body;
  const isMissing = !year && !month && fields.some(({ name }) => name === 'expiration_date');
  if (year === '' || isMissing) body['expiration_date_year'] = '2018';
  if (month === '' || isMissing) body['expiration_date_month'] = '1';
  return body;
}

interface WithdrawalChoices {
  country?: string;
  creditCard?: string | number;
  account?: string | number;
}

export const withdrawalBody = (
  values: PaymentBody,
  id: number,
  { country, creditCard, account }: WithdrawalChoices,
): PaymentBody => ({
  ...splitExpiry({ ...typedTexts(values), dry_run: '', payment_id: id, code_id: '' }),
  country,
  credit_card: creditCard,
  used_account: account,
});
