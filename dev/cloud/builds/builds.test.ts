/*
 * Runs builds, updates, TestFlight submissions and Android signing keys end to end against one
 * local cloud. The tests share that cloud and its clock, which they move forward instead of
 * waiting for a build's time to pass. Each creates its own app, so builds, version codes and keys
 * don't mix.
 */
import { X509Certificate } from 'node:crypto';
import { expect, test } from 'vitest';
import { startTestCloud } from '../control/test-cloud.fixture.ts';
import { appInCloud, expoFiles } from './app.fixture.ts';

const { cloud, control } = await startTestCloud();
const minute = 60_000;

test('a build is read from its archive and moves on with the clock', async () => {
  const app = await appInCloud(cloud.url);
  const first = await app.build({ platform: 'android', profile: 'preview', min_version_code: 7 });
  expect(first).toMatchObject({ status: 'queued', version_name: '1.2.0', version_code: 7 });
  await control.forward(minute);

  const { build } = await app.ask('GET', `/builds/${first.id}`);
  expect(build).toMatchObject({ status: 'ready', fingerprint: expect.any(String) });
  expect((await app.ask('GET', '')).app.stage).toBe('testing');
  expect(await (await fetch(`${build.artifact_url}?lang=en`)).text()).toContain('no real package');
  await app.ask('DELETE', `/builds/${first.id}`);
  // The deleted build had code 7, yet the next one gets 8: the last code is kept apart from the
  // list of builds, so deleting one doesn't free its code.
  expect((await app.build({ platform: 'android' })).version_code).toBe(8);
});

test.each([
  ['code alone', { 'app/index.tsx': 'changed' }, 'ready'],
  ['a new package', { 'package.json': '{"dependencies":{"expo-camera":"1"}}' }, 'needs_build'],
  ['a broken manifest', { 'app.json': '{' }, 'failed'],
])('an update with %s', async (_name, changes, status) => {
  const app = await appInCloud(cloud.url);
  await app.build({ platform: 'android' });
  await control.forward(minute);
  // The update is compared with the production build made above, which must be ready by then.
  // Changed app code keeps the fingerprint, a new dependency alters it, and a manifest that can't
  // be parsed fails the update.
  const { id } = await app.build({ platform: 'android' }, '/updates', { ...expoFiles, ...changes });
  await control.forward(minute);
  expect((await app.ask('GET', `/builds/${id}`)).build.status).toBe(status);
});

test('the cloud submits a build once, and only with confirmed review information', async () => {
  const app = await appInCloud(cloud.url);
  await app.build({ platform: 'ios', auto_submit: 'testflight' });
  await control.forward(minute);
  await app.confirmReview();
  const wanted = await app.build({ platform: 'ios', auto_submit: 'testflight' });
  const withdrawn = await app.build({ platform: 'ios', auto_submit: 'testflight' });
  await app.ask('PATCH', `/builds/${withdrawn.id}`, { auto_submit: null });
  await control.forward(minute);

  // The list is read twice, so a submission made again by the second read would show up. The
  // expected array must match in length, which also rules out the withdrawn build and the one that
  // finished before the review was confirmed.
  await app.ask('GET', '/submissions');
  const { submissions } = await app.ask('GET', '/submissions');
  expect(submissions).toMatchObject([
    { build_id: wanted.id, status: 'done', testflight: { stage: 'ready' } },
  ]);
  // This link is handed to other people, so it must not open the rest of the cloud.
  const link = submissions[0].testflight.public_link;
  expect(link).not.toContain(new URL(cloud.url).pathname);
  expect(await (await fetch(link)).text()).toContain('TestFlight');
  const added = await app.ask('POST', '/testflight-testers', {
    emails: 'A@example.com；nobody, a@example.com',
  });
  // Both the full-width semicolon and the comma separate addresses. A@ and a@ fold into one
  // lower-case tester, so one mail goes out.
  expect(added).toMatchObject({ added: ['a@example.com'], bad: ['nobody'], mailed: 1 });
});

test('a product that was brought in needs a key for Android', async () => {
  const app = await appInCloud(cloud.url);
  const build = () => app.build({ platform: 'android', stack: 'expo' }, '/publish-builds');
  await expect(build()).rejects.toMatchObject({ code: 'android_keystore_missing' });
  await expect(
    app.ask('PUT', '/android-keystore', { keystore_b64: 'bm8ga2V5', store_password: 'x' }),
  ).rejects.toMatchObject({ status: 400 });

  // replace: false is enough here because the rejected upload stored nothing. The second call
  // below meets a stored key and gets 409.
  const { keystore } = await app.ask('POST', '/android-keystore/generate', { replace: false });
  const certificate = new X509Certificate(keystore.cert_pem);
  expect(certificate.verify(certificate.publicKey)).toBe(true);
  await expect(app.ask('POST', '/android-keystore/generate', {})).rejects.toMatchObject({ status: 409 });
  expect((await build()).status).toBe('queued');
});
