import type { Bytes } from 'node-forge';

/**
 * Parameters of scrypt, which makes it slow to guess the PIN of a printed login code. Never change them, or existing
 * printed codes become unreadable.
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

/** `value` is the code without its prefix. Returns undefined if the PIN is wrong or `value` isn't a login code. */
export async function getDecodedMerchantData(value: string, pin: string): Promise<MerchantLoginData | undefined> {
  const text = bytesOf(value);
  if (text.length <= SALT + TAG) return undefined;
  const { cipher, util } = await loadForge();
  const { key, nonce } = await keyOf(
    pin,
    Uint8Array.from(text.slice(0, SALT), (character) => character.charCodeAt(0)),
  );
  const reader = cipher.createDecipher('AES-GCM', key);
  reader.start({ iv: nonce, tag: util.createBuffer(text.slice(SALT, SALT + TAG)) });
  reader.update(util.createBuffer(text.slice(SALT + TAG)));
  return reader.finish() ? (JSON.parse(util.decodeUtf8(reader.output.getBytes())) as MerchantLoginData) : undefined;
}

/** Derives the encryption key from the PIN. Each login code has its own salt, so no key is used twice. */
async function keyOf(pin: string, salt: Uint8Array): Promise<{ key: Bytes; nonce: Bytes }> {
  // The browser's own cryptography isn't available on pages loaded over plain HTTP, so this uses a library.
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
