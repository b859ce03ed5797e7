/*
 * Encrypts a login, reads it back and checks that a wrong PIN, a changed code or other text gives
 * undefined.
 */
import { createLoginQrValue, getDecodedMerchantData } from './login-code';

describe('the printed login of a cashier', () => {
  it('can be read with the right PIN only', async () => {
    // The colon, the Polish letters and the trailing space must survive, and the colon mustn't
    // show up as a separator in the code.
    const data = { login: 'kasa ż:1', password: 'Hasło z odstępem+2027 ' };
    const value = await createLoginQrValue(data, '0412');
    const [prefix, code, ...rest] = value.split(':');
    expect([prefix, rest]).toEqual(['merchant', []]);
    expect(code).toMatch(/^[\w-]+$/);
    expect(await getDecodedMerchantData(code!, '0412')).toEqual(data);
    expect(await getDecodedMerchantData(code!, '0413')).toBeUndefined();
    // Swaps the first character for a different one, which alters the salt and so the derived key.
    const changed = code!.replace(/^./, (sign) => (sign === 'A' ? 'B' : 'A'));
    expect(await getDecodedMerchantData(changed, '0412')).toBeUndefined();
  });

  // The first two are too short and the third isn't base64. The last decodes to 150 bytes, so only
  // decryption can reject it.
  it.each(['', 'ABC', 'µ·Ó', 'a'.repeat(200)])(`can't be read from "%s"`, async (value) => {
    expect(await getDecodedMerchantData(value, '1234')).toBeUndefined();
  });
});
