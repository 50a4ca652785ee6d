import { once } from 'node:events';
import { type ClientHttp2Session, connect } from 'node:http2';
import { json } from 'node:stream/consumers';
import { within } from '../../../common/waiting/within.ts';
import { fieldOf } from '../../../shared/as-object.ts';
import type { PushKey } from '../../../shared/records/publishing/push-key.ts';
import type { PushKeyMaterial } from '../../cloud/endpoints/stores.ts';
import { serviceHosts } from '../../settings/service-hosts.ts';
import { signToken } from '../apple/sign-token.ts';

export type KeyCheck = NonNullable<PushKey['check']>;

/** No phone has it, so nobody is disturbed. */
const noDevice = '0'.repeat(64);

function apnsResult(status: number, reason = ''): KeyCheck {
  if (reason === 'BadDeviceToken') return 'ok';
  if (status === 403 || reason.includes('ProviderToken')) return 'wrong_key';
  if (reason.includes('Topic')) return 'wrong_topic';
  return status === 200 ? 'ok' : 'network';
}

/** What Apple's push service says to the key. Never fails. */
export async function testApnsKey(key: PushKeyMaterial, topic: string, limitMs = 10_000): Promise<KeyCheck> {
  let token: string;
  try {
    token = signToken(key.p8, { kid: key.keyId }, { iss: key.teamId, iat: Math.floor(Date.now() / 1000) });
  } catch {
    return 'wrong_key';
  }
  // What goes wrong with the connection fails its request too.
  const session = connect(serviceHosts.applePush).on('error', () => {});
  const sent = sendToNobody(session, token, topic).catch(() => undefined);
  const result = await within(limitMs, sent);
  session.destroy();
  return result ?? 'network';
}

async function sendToNobody(session: ClientHttp2Session, token: string, topic: string): Promise<KeyCheck> {
  const request = session.request({
    ':method': 'POST',
    ':path': `/3/device/${noDevice}`,
    authorization: `bearer ${token}`,
    'apns-topic': topic,
    'apns-push-type': 'alert',
    'content-type': 'application/json',
  });
  request.on('error', () => {}).end(JSON.stringify({ aps: { alert: '' } }));
  const [headers] = await once(request, 'response');
  const reason = fieldOf(await json(request).catch(() => undefined), 'reason');
  return apnsResult(Number(headers[':status']), typeof reason === 'string' ? reason : undefined);
}
