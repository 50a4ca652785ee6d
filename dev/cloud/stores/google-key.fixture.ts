import { generateKeyPairSync } from 'node:crypto';

/** The text of a service account's key file, with a key that was made just now. */
export function googleKeyFile(email = 'release@tide.example'): string {
  const { privateKey } = generateKeyPairSync('ed25519');
  const pem = privateKey.export({ type: 'pkcs8', format: 'pem' });
  return JSON.stringify({ type: 'service_account', client_email: email, private_key: pem });
}
