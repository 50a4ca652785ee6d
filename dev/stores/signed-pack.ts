import { generateKeyPairSync, sign } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';

/** Made at each start and never written down, so no packaged application trusts what they sign. */
export const makePackKeys = () =>
  generateKeyPairSync('ed25519', {
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  });

export function signPack(v: number, code: string, privateKey: string) {
  return { v, code, sig: sign(null, Buffer.from(`${v}\n${code}`), privateKey).toString('base64') };
}

/** The scripts for the stand-in stores, as a cloud serves them. */
export async function signedPack(privateKey = makePackKeys().privateKey) {
  return signPack(1, await readFile(join(import.meta.dirname, 'pack.cjs'), 'utf8'), privateKey);
}
