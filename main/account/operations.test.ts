import { expect, test } from 'vitest';
import { startTestCloud } from '../../dev/cloud/control/test-cloud.fixture.ts';
import { createCloudClient } from '../cloud/client.ts';
import { quietRegistry } from '../operations/registry.fixture.ts';
import { makeFetchAvatar } from './avatar.ts';
import { registerAccountOperations } from './operations.ts';
import { testKeyring, testSession } from './session.fixture.ts';

const { cloud, control } = await startTestCloud();

test('the window signs in with a code, and shows and changes the profile', async () => {
  const session = await testSession({ cloudUrl: cloud.url });
  const registry = quietRegistry();
  const client = createCloudClient({ session });
  registerAccountOperations({
    handle: registry.registerHandler,
    session,
    cloud: client,
    fetchAvatar: makeFetchAvatar(),
    secrets: testKeyring(false),
  });
  const call = (channel: string, ...args: unknown[]) => registry.invokeHandler(channel, ...args);

  expect(await call('auth:lasts')).toBe(false);
  expect(await call('profile:get')).toBeNull();
  await expect(call('auth:paste-code', 'TOVA1.x')).rejects.toMatchObject({ code: 'auth.badPasteCode' });
  const email = 'nina@example.com';
  await call('auth:otp-send', email);
  const [mail] = await control.mails(email);
  const state = await call('auth:otp-verify', { email, token: mail?.code });
  expect(state).toMatchObject({ user: { email }, llmRoute: 'cloud' });

  const avatar = expect.stringMatching(/^data:image\/svg/);
  expect(await call('profile:get')).toEqual({ nickname: null, avatar, avatarCustom: false });
  const renamed = await call('profile:update', { nickname: 'Zoe' });
  expect(renamed).toMatchObject({ nickname: 'Zoe', avatar });
  const drawn = Buffer.from((renamed as { avatar: string }).avatar.split(',')[1] ?? '', 'base64');
  expect(drawn.toString()).toContain('>Z</text>');
});
