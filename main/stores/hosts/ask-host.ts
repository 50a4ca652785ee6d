import { asObject, type JsonObject } from '../../../shared/as-object.ts';
import { type HostingProvider, providerNames } from '../../../shared/records/publishing/push-key.ts';
import { serviceHosts } from '../../settings/service-hosts.ts';
import { pushText } from '../push/messages/push-messages.ts';

const patienceMs = 30_000;

/** What a host has said against a request, behind its name. */
export class HostError extends Error {
  readonly status?: number;
  constructor(provider: HostingProvider, message: string, status?: number) {
    super(pushText('host.said', { provider: providerNames[provider], message }));
    this.name = 'HostError';
    this.status = status;
  }
}

/** The token is wrong, has expired or lacks the right. */
export const isRefusal = (error: unknown): boolean =>
  error instanceof HostError &&
  (error.status === 401 || error.status === 403 || /Not Authorized/i.test(error.message));

/** With a body it is a POST. An answer that is no JSON object counts as an empty one. */
export async function askHost(
  provider: HostingProvider,
  token: string,
  path: string,
  body?: object,
): Promise<{ ok: boolean; status: number; answer: JsonObject }> {
  // `fetch` would quote a token that can't stand in a header.
  if (!/^[!-~]+$/.test(token)) throw new HostError(provider, 'Not Authorized');
  const response = await fetch(serviceHosts[`${provider}Api`] + path, {
    method: body ? 'POST' : 'GET',
    headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
    body: body && JSON.stringify(body),
    signal: AbortSignal.timeout(patienceMs),
  }).catch((cause: unknown) => {
    throw new Error(pushText('host.unreachable', { provider: providerNames[provider] }), { cause });
  });
  const answer = asObject(await response.json().catch(() => null)) ?? {};
  return { ok: response.ok, status: response.status, answer };
}
