import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import type { SecretStore } from '../../common/files/writing/secret-file.ts';

const cipherName = 'aes-256-gcm';
const keyLength = 32;
const nonceLength = 12;
const tagLength = 16;

/** The system's keyring holds one random key; with it our own files are encrypted. It is asked once. */
export function makeSecretStore(name: string): SecretStore {
  let asked: Promise<Buffer | undefined> | undefined;
  const key = () => {
    asked ??= keyFromKeyring(name).catch((error: unknown) => {
      console.warn('[secrets] No keyring: secrets are kept until the application quits.', String(error));
      return undefined;
    });
    return asked;
  };
  const existingKey = async () => {
    const found = await key();
    if (!found) throw new Error('There is no keyring to protect secrets with');
    return found;
  };
  return {
    available: async () => (await key()) !== undefined,
    encrypt: async (text) => {
      const nonce = randomBytes(nonceLength);
      const cipher = createCipheriv(cipherName, await existingKey(), nonce);
      const encrypted = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([nonce, cipher.getAuthTag(), encrypted]);
    },
    decrypt: async (bytes) => {
      const tagEnd = nonceLength + tagLength;
      const decipher = createDecipheriv(cipherName, await existingKey(), bytes.subarray(0, nonceLength), {
        authTagLength: tagLength,
      });
      decipher.setAuthTag(bytes.subarray(nonceLength, tagEnd));
      return Buffer.concat([decipher.update(bytes.subarray(tagEnd)), decipher.final()]).toString('utf8');
    },
  };
}

async function keyFromKeyring(name: string): Promise<Buffer> {
  const { AsyncEntry } = await import('@napi-rs/keyring');
  // Linux has a second keyring, in the kernel, that forgets everything at sign-out.
  const entry = new AsyncEntry(name, 'files', { linux: { store: 'secret-service' } });
  const kept = await entry.getSecret();
  if (kept) {
    if (kept.length !== keyLength) throw new Error(`The keyring's entry "${name}" isn't ours`);
    return Buffer.from(kept);
  }
  const fresh = randomBytes(keyLength);
  await entry.setSecret(fresh);
  return fresh;
}
