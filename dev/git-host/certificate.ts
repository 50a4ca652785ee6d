import { randomUUID } from 'node:crypto';
import { selfSigned } from '../self-signed.ts';

const dayMs = 86_400_000;

/** Good for localhost alone. Its key is never written down, so it dies with the process. */
export function makeCertificate(): { key: string; cert: string } {
  const { key, certificate } = selfSigned({
    name: `Tova git host ${randomUUID()}`,
    from: Date.now() - dayMs,
    until: Date.now() + 365 * dayMs,
    host: 'localhost',
  });
  return { key: key.export({ type: 'pkcs8', format: 'pem' }).toString(), cert: certificate.toString() };
}
