import type { pki } from 'node-forge';

/**
 * RSA keys and signatures. They need a library, because older web views offer no built-in cryptography to local pages.
 */

export interface RsaKeyPair {
  /** PEM, PKCS #1. */
  privateKey: string;
  /** PEM, SubjectPublicKeyInfo. */
  publicKey: string;
}

/** Loads the library on demand: it is large, and only devices that sign need it. */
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
 * Generates a key pair in browsers without built-in cryptography. There, the usual function of `node-forge` would need
 * a worker script that the app doesn't have.
 */
async function generateInSteps(rsa: SteppedRsa, bits: number): Promise<pki.rsa.KeyPair> {
  const state = rsa.createKeyPairGenerationState(bits);
  while (!rsa.stepKeyPairGenerationState(state, 30)) await new Promise((resolve) => setTimeout(resolve));
  return state.keys;
}

export async function publicKeyOf(pemPrivateKey: string): Promise<string> {
  const { pki } = await loadForge();
  const { n, e } = pki.privateKeyFromPem(pemPrivateKey);
  return pki.publicKeyToPem(pki.setRsaPublicKey(n, e));
}

/** Signs `text` with PKCS #1 v1.5 and SHA-1, as the sportsbook expects. Returns hexadecimal digits. */
export async function signWithSha1(text: string, pemPrivateKey: string): Promise<string> {
  const { md, pki, util } = await loadForge();
  const digest = md.sha1.create().update(text, 'utf8');
  return util.bytesToHex(pki.privateKeyFromPem(pemPrivateKey).sign(digest));
}
