import { decodeTicket } from '../../betting/receipts/ticket-code';

export const QrcodeType = {
  bet: 0,
  cashvio: 1,
  loginCashvio: 2,
  loginMerchant: 3,
  previewBet: 4,
  previewTicket: 5,
} as const;
export type QrcodeType = (typeof QrcodeType)[keyof typeof QrcodeType];

type Prefix = 'LOGIN' | 'POS' | 'merchant';
const PREFIXES = new Map<string, Prefix>([
  ['LOGIN', 'LOGIN'],
  ['POS', 'POS'],
  ['TICKET', 'POS'],
  ['merchant', 'merchant'],
]);

interface ScannedCode {
  type: QrcodeType;
  /**
   * The scanned text without its prefix. Provisional tickets show the coupon's id in encoded form, so for them, `code`
   * is the decoded id.
   */
  code: string;
}

/** Recognises the type of a scanned code by its prefix and its length. */
export function readCode(text: string): ScannedCode {
  const parts = text.split(':');
  const [word = '', rest = ''] = parts;
  const hasPrefix = parts.length === 2;
  const prefix = hasPrefix ? PREFIXES.get(word) : undefined;
  const code = hasPrefix ? rest : text;
  if (prefix === 'merchant') return { type: QrcodeType.loginMerchant, code };
  if (prefix === 'POS') return { type: QrcodeType.previewTicket, code: decodeTicket(code) };
  if (code.length === 24) return { type: prefix ? QrcodeType.loginCashvio : QrcodeType.cashvio, code };
  return { type: code.length === 8 ? QrcodeType.previewBet : QrcodeType.bet, code };
}

/** Whether a code can be a segment of a URL. An empty code or dots would lead to another page. */
export const isPathSegment = (code: string): boolean => !['', '.', '..'].includes(code);
