import { browserDatabase } from './browser-database';

const { get, put } = browserDatabase('vault');
const KEY = 'key';
const NONCE = 12;

/**
 * Stores secrets on devices without credential storage, encrypted with a key that never leaves the browser. Both
 * functions fail on plain http pages, and if storage is blocked.
 */
export const browserVault = {
  async read(name: string): Promise<string | null> {
    const [key, sealed] = await Promise.all([get<CryptoKey>(KEY), get<Uint8Array<ArrayBuffer>>(name)]);
    if (!key || !sealed) return null;
    const algorithm = { name: 'AES-GCM', iv: sealed.slice(0, NONCE) };
    return new TextDecoder().decode(await crypto.subtle.decrypt(algorithm, key, sealed.slice(NONCE)));
  },

  async write(name: string, text: string): Promise<void> {
    const iv = crypto.getRandomValues(new Uint8Array(NONCE));
    const sealed = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, await ownKey(), new TextEncoder().encode(text));
    await put(name, new Uint8Array([...iv, ...new Uint8Array(sealed)]));
  },
};

async function ownKey(): Promise<CryptoKey> {
  const kept = await get<CryptoKey>(KEY);
  if (kept) return kept;
  const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
  await put(KEY, made);
  return made;
}
