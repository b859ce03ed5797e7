import type { pki } from 'node-forge';

/** RSA keys and signatures by a library: older web views offer no cryptography of their own to a local page. */

export interface RsaKeyPair {
  /** PEM, PKCS #1. */
  privateKey: string;
  /** PEM, standard public-key info. */
  publicKey: string;
}

/** The library is large and only devices that sign ever need it. */
const loadForge = async () => {
  const module = await import('node-forge');
  return module.default ?? module;
};

export async function generateRsaKeyPair(bits: number): Promise<RsaKeyPair> {
  const { pki } = await loadForge();
  const { privateKey, publicKey } = await (globalThis.crypto.subtle
    ? new Promise<pki.rsa.KeyPair>((resolve, reject) =>
        pki.rsa.generateKeyPair({ bits }, (error, pair) => (error ? reject(error) : resolve(pair))),
      )
    : generateInSteps(pki.rsa as unknown as SteppedRsa, bits));
  return { privateKey: pki.privateKeyToPem(privateKey), publicKey: pki.publicKeyToPem(publicKey) };
}

/** Functions of `node-forge` that its types leave out. */
interface SteppedRsa {
  createKeyPairGenerationState(bits: number): { keys: pki.rsa.KeyPair };
  stepKeyPairGenerationState(state: object, milliseconds: number): boolean;
}

/**
 * For browsers without cryptography of their own: there the usual way of `node-forge` waits for a worker script that
 * the app doesn't have.
 */
async function generateInSteps(rsa: SteppedRsa, bits: number): Promise<pki.rsa.KeyPair> {
  const state = rsa.createKeyPairGenerationState(bits);
  while (!rsa.stepKeyPairGenerationState(state, 30)) await new Promise((resolve) => setTimeout(resolve));
  return state.keys;
}

/** Public half of a private key. */
export async function publicKeyOf(pemPrivateKey: string): Promise<string> {
  const { pki } = await loadForge();
  const { n, e } = pki.privateKeyFromPem(pemPrivateKey);
  return pki.publicKeyToPem(pki.setRsaPublicKey(n, e));
}

/** PKCS #1 v1.5 with SHA-1, the form that the sportsbook checks; hexadecimal digits. */
export async function signWithSha1(text: string, pemPrivateKey: string): Promise<string> {
  const { md, pki, util } = await loadForge();
  const digest = md.sha1.create().update(text, 'utf8');
  return util.bytesToHex(pki.privateKeyFromPem(pemPrivateKey).sign(digest));
}
