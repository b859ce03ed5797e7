import type { FastifyRequest } from 'fastify';
import { isRecord } from '../accounts/requests.ts';
import { fromGrosz } from '../wallet/money.ts';

interface Voucher {
  readonly code: string;
  readonly amount: number;
  readonly at: number;
}

/** The address of the voucher's image. The image is as wide as the printer's paper. */
export function voucherAddress({ protocol, host, body }: FastifyRequest, { code, amount, at }: Voucher): string {
  const width = Number(isRecord(body) && body['printer_width']) || 500;
  const query = `amount=${fromGrosz(amount).toFixed(2)}&width=${width}&at=${at}`;
  return `${protocol}://${host}/site/vouchers/${code}.svg?${query}`;
}
