import { QrcodeType, readCode } from './scanned-code';

const SECRET = 'A'.repeat(24);

describe('readCode', () => {
  it.each([
    { text: `merchant:${SECRET}`, type: QrcodeType.loginMerchant, code: SECRET },
    { text: 'POS:2UKM', type: QrcodeType.previewTicket, code: 'WMSP' },
    { text: 'TICKET:2-U', type: QrcodeType.previewTicket, code: 'W-M' },
    { text: SECRET, type: QrcodeType.cashvio, code: SECRET },
    { text: `LOGIN:${SECRET}`, type: QrcodeType.loginCashvio, code: SECRET },
    { text: `OTHER:${SECRET}`, type: QrcodeType.cashvio, code: SECRET },
    { text: 'ABCD1234', type: QrcodeType.previewBet, code: 'ABCD1234' },
    { text: 'LOGIN:ABCD1234', type: QrcodeType.previewBet, code: 'ABCD1234' },
    { text: 'MERCHANT:ABCD1234', type: QrcodeType.previewBet, code: 'ABCD1234' },
    { text: 'a:b:c', type: QrcodeType.bet, code: 'a:b:c' },
    { text: '', type: QrcodeType.bet, code: '' },
  ])('$text', ({ text, type, code }) => {
    expect(readCode(text)).toEqual({ type, code });
  });
});
