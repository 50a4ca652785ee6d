import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { controlCloud } from '../../dev/cloud/control/client.ts';
import { startCloud } from '../../dev/cloud/server.ts';
import { createCloudClient } from '../cloud/client.ts';
import { OperationRegistry } from '../operations/registry.ts';
import { makeFetchAvatar } from './avatar.ts';
import { registerAccountOperations } from './operations.ts';
import { testSession } from './session.fixture.ts';

test('the window signs in with a code, and shows and changes the profile', async () => {
  const stateFolder = await mkdtemp(join(tmpdir(), 'tova-profile-cloud-'));
  const cloud = await startCloud({ stateFolder, port: 0 });
  onTestFinished(async () => {
    await cloud.close();
    await rm(stateFolder, { recursive: true });
  });
  const session = await testSession({ cloudUrl: cloud.url });
  const registry = new OperationRegistry({ track() {}, worthReporting: () => false, report() {} });
  const client = createCloudClient({ session });
  registerAccountOperations({
    handle: registry.registerHandler,
    session,
    cloud: client,
    fetchAvatar: makeFetchAvatar(),
  });
  const call = (channel: string, ...args: unknown[]) => registry.invokeHandler(channel, ...args);

  expect(await call('profile:get')).toBeNull();
  await expect(call('auth:paste-code', 'TOVA1.x')).rejects.toMatchObject({ code: 'auth.badPasteCode' });
  const email = 'nina@example.com';
  await call('auth:otp-send', email);
  const [mail] = await controlCloud(cloud.url).mails(email);
  const state = await call('auth:otp-verify', { email, token: mail?.code });
  expect(state).toMatchObject({ user: { email }, llmRoute: 'cloud' });

  const avatar = expect.stringMatching(/^data:image\/svg/);
  expect(await call('profile:get')).toEqual({ nickname: null, avatar, avatarCustom: false });
  expect(await call('profile:update', { nickname: 'Nina' })).toMatchObject({ nickname: 'Nina' });
});
