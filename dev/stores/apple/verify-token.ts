import { verify } from 'node:crypto';
import { asObject, type JsonObject } from '../../../shared/as-object.ts';
import type { TeamKey } from './team.ts';

const decoded = (part: string) => asObject(JSON.parse(Buffer.from(part, 'base64url').toString())) ?? {};

/** The claims of the bearer token in an `authorization` header, when one of these keys has signed it with ES256. */
export function verifiedClaims(authorization = '', keys: TeamKey[]): JsonObject | undefined {
  const [, header, claims, signature] = /^bearer ([\w-]+)\.([\w-]+)\.([\w-]+)$/i.exec(authorization) ?? [];
  if (!header || !claims || !signature) return undefined;
  try {
    const { alg, kid } = decoded(header);
    const key = keys.find(({ id }) => id === kid)?.publicKey;
    if (alg !== 'ES256' || !key) return undefined;
    const signed = Buffer.from(`${header}.${claims}`);
    const bytes = Buffer.from(signature, 'base64url');
    return verify('sha256', signed, { key, dsaEncoding: 'ieee-p1363' }, bytes) ? decoded(claims) : undefined;
  } catch {
    return undefined;
  }
}
