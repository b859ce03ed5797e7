import type { Bytes } from 'node-forge';

/**
 * Makes each try of a PIN take about a second on a phone. A printed code contains a cashier's login and password, and
 * there are at most 10,000 PINs to try. Printed codes outlive app versions, so these numbers can't change.
 */
const COST = { N: 2 ** 16, r: 8, p: 1 };
const [SALT, TAG, KEY, NONCE] = [16, 16, 32, 12];
const PREFIX = 'merchant:';

export interface MerchantLoginData {
  login: string;
  password: string;
}

export async function createLoginQrValue(data: MerchantLoginData, pin: string): Promise<string> {
  const salt = crypto.getRandomValues(new Uint8Array(SALT));
  const { cipher, util } = await loadForge();
  const { key, nonce } = await keyOf(pin, salt);
  const writer = cipher.createCipher('AES-GCM', key);
  writer.start({ iv: nonce });
  writer.update(util.createBuffer(util.encodeUtf8(JSON.stringify(data))));
  writer.finish();
  const text = toText(salt) + writer.mode.tag.getBytes() + writer.output.getBytes();
  return PREFIX + btoa(text).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
}

/** Takes the code without its prefix. Returns undefined for a wrong PIN, and for a text that isn't a login code. */
export async function getDecodedMerchantData(value: string, pin: string): Promise<MerchantLoginData | undefined> {
  const text = bytesOf(value);
  if (text.length <= SALT + TAG) return undefined;
  const { cipher, util } = await loadForge();
  const { key, nonce } = await keyOf(
    pin,
    Uint8Array.from(text.slice(0, SALT), (sign) => sign.charCodeAt(0)),
  );
  const reader = cipher.createDecipher('AES-GCM', key);
  reader.start({ iv: nonce, tag: util.createBuffer(text.slice(SALT, SALT + TAG)) });
  reader.update(util.createBuffer(text.slice(SALT + TAG)));
  return reader.finish() ? (JSON.parse(util.decodeUtf8(reader.output.getBytes())) as MerchantLoginData) : undefined;
}

/** Every login code has a salt of its own, and so an encryption key that is used once. */
async function keyOf(pin: string, salt: Uint8Array): Promise<{ key: Bytes; nonce: Bytes }> {
  // The browser's own cryptography isn't available on pages that are loaded over plain http.
  const { scryptAsync } = await import('@noble/hashes/scrypt.js');
  const text = toText(await scryptAsync(pin, salt, { ...COST, dkLen: KEY + NONCE }));
  return { key: text.slice(0, KEY), nonce: text.slice(KEY) };
}

const toText = (bytes: Uint8Array): Bytes => String.fromCharCode(...bytes);

function bytesOf(value: string): Bytes {
  try {
    return atob(value.replaceAll('-', '+').replaceAll('_', '/'));
  } catch {
    return '';
  }
}

async function loadForge() {
  const module = await import('node-forge');
  return module.default ?? module;
}
