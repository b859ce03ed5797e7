import type { FastifyRequest } from 'fastify';
import { isRecord } from '../accounts/requests.ts';
import { fromGrosz } from '../wallet/money.ts';

interface Voucher {
  readonly code: string;
  readonly amount: number;
  readonly at: number;
}

/** Where the picture of a new voucher is, as wide as the paper of whoever asks. */
export function voucherAddress({ protocol, host, body }: FastifyRequest, { code, amount, at }: Voucher): string {
  const width = Number(isRecord(body) && body['printer_width']) || 600;
  const query = `amount=${fromGrosz(amount).toFixed(2)}&width=${width}&at=${at}`;
  return `${protocol}://${host}/site/vouchers/${code}.svg?${query}`;
}
