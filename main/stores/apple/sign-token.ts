import { createPrivateKey, sign } from 'node:crypto';

const encoded = (part: object) => Buffer.from(JSON.stringify(part)).toString('base64url');

/** A JSON web token as Apple's services take it. Throws when `p8` is no private key on the curve P-256. */
export function signToken(p8: string, header: { kid: string; typ?: 'JWT' }, claims: object): string {
  const key = createPrivateKey(p8);
  if (key.asymmetricKeyDetails?.namedCurve !== 'prime256v1') throw new Error('This is no key for ES256');
  const signed = `${encoded({ alg: 'ES256', ...header })}.${encoded(claims)}`;
  const signature = sign('sha256', Buffer.from(signed), { key, dsaEncoding: 'ieee-p1363' });
  return `${signed}.${signature.toString('base64url')}`;
}

/** The text has the header of a `.p8` file. */
export const looksLikeP8 = (text: string): boolean => text.includes('-----BEGIN PRIVATE KEY-----');

/** The form of Apple's ids for teams and keys. */
export const isAppleId = (text: unknown): text is string =>
  typeof text === 'string' && /^[A-Z0-9]{10}$/.test(text);
