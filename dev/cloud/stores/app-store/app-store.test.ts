/*
 * Drives the App Store routes of one running test cloud over HTTP, moving its clock forward
 * instead of waiting. `listedApp` brings an app to the point where it can be submitted, and the
 * first two tests take it through reviews and account changes from there; the last needs only a
 * bare app for its attachments.
 */
import { createHash, generateKeyPairSync, randomBytes } from 'node:crypto';
import { beforeEach, expect, test } from 'vitest';
import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import { appInCloud, expoFiles } from '../../builds/app.fixture.ts';
import { startTestCloud } from '../../control/test-cloud.fixture.ts';

const { cloud, control } = await startTestCloud();
const minute = 60_000;
// The cloud is shared by all tests, so an outcome set in one would otherwise leak into the next.
// Preparing takes one minute here and the review two, which the minute counts below rely on.
beforeEach(() =>
  control.settings({
    buildMs: 0,
    submissionMs: minute,
    appReviewMs: 2 * minute,
    appReviewOutcome: 'released',
  }),
);

/** An app with a build in TestFlight and a listing that lacks nothing. */
async function listedApp(team?: string) {
  const app = await appInCloud(cloud.url);
  const state = async (): Promise<AppStoreState> => (await app.ask('GET', '/appstore')).appstore;
  const act = (action: string, hash?: string) => app.ask('POST', '/appstore', { action, hash });
  // Without a team the credentials are deleted, which leaves the app with the hosted account. A
  // second call with another team replaces the first.
  async function bind(team_id?: string) {
    const { privateKey } = generateKeyPairSync('ec', { namedCurve: 'P-256' });
    const p8 = privateKey.export({ type: 'pkcs8', format: 'pem' });
    const data = { team_id, p8, key_id: 'K', issuer_id: 'I', contact_phone: '+62 812' };
    await fetch(`${cloud.url}/api/store/credentials`, {
      method: team_id ? 'PUT' : 'DELETE',
      headers: { authorization: `Bearer ${app.tokens.access_token}`, 'content-type': 'application/json' },
      body: JSON.stringify({ platform: 'apple', data }),
    });
  }
  async function upload(version: string) {
    const files = { ...expoFiles, 'app.json': JSON.stringify({ expo: { version } }) };
    const build = await app.build({ platform: 'ios' }, '/builds', files);
    await app.ask('POST', '/submissions', { build_id: build.id, track: 'testflight' });
    // Exactly `submissionMs`, so the submission is done and its build shows up in the state.
    await control.forward(minute);
  }
  async function stageAfter(minutes: number) {
    await control.forward(minutes * minute);
    return (await state()).stage;
  }
  // Binding must come before the upload, because the first iOS submission ties the app to the
  // account of that moment.
  await bind(team);
  await upload('1.0.0');
  // The build is there but the listing is still empty, so this refusal is about missing fields.
  await expect(act('submit')).rejects.toMatchObject({ status: 400 });
  const { draft, revision } = (await app.ask('GET', '/release-workflow')).workflow;
  Object.assign(draft.listing, {
    description: 'Tides',
    category: 'WEATHER',
    supportEmail: 'a@b.co',
    privacyUrl: 'x',
  });
  Object.assign(draft.content, { ads: 'no', dataCollection: 'no', login: 'no', userInteraction: 'no' });
  await app.ask('PUT', '/release-workflow', { draft, revision });
  await app.ask('PUT', '/appstore', { extras: { keywords: 'tide', screenshots: ['asset:1.jpg'] } });
  return { ...app, state, act, bind, upload, stageAfter };
}

test('a version is rejected, withdrawn, approved, released and followed by the next', async () => {
  const app = await listedApp();
  // Must be set before submitting, as the review copies its outcome when it begins.
  await control.settings({ appReviewOutcome: 'rejected' });
  await app.act('submit');
  // The first submission is already being prepared, and that is no open stage.
  await expect(app.act('submit')).rejects.toMatchObject({ status: 409 });
  // Read 0, 1, 2 and 3 minutes after the submission: preparing ends at 1, the review at 3.
  const stages = [
    await app.stageAfter(0),
    await app.stageAfter(1),
    await app.stageAfter(1),
    await app.stageAfter(1),
  ];
  expect(stages).toEqual(['preparing', 'submitted', 'in_review', 'rejected']);
  await app.upload('1.0.1');
  const rejected = await app.state();
  expect(rejected).toMatchObject({
    versionString: '1.0.0',
    build: { version: '1.0.1' },
    sharedAccount: true,
  });
  const told = await (await fetch(`${cloud.url}/stand-in/app-store/${rejected.ascAppId}/reviews`)).json();
  expect(told.reviews).toMatchObject([
    { state: 'UNRESOLVED_ISSUES', rejection: { text: expect.stringContaining('demo account') } },
  ]);

  await control.settings({ appReviewOutcome: 'approved' });
  await app.act('submit');
  // One minute brings the version to the reviewers, the only time at which it can be withdrawn.
  await app.stageAfter(1);
  await app.act('withdraw');
  expect(await app.state()).toMatchObject({ withdrawing: true, canWithdraw: false });
  // The withdrawal needs a third of a minute, so nine minutes are ample, and the version is open
  // again.
  expect(await app.stageAfter(9)).toBe('draft');

  await app.act('submit');
  expect(await app.stageAfter(9)).toBe('approved');
  await app.act('release');
  // The release also takes 20 seconds: still under way at once, done a minute later.
  expect([await app.stageAfter(0), await app.stageAfter(1)]).toEqual(['releasing', 'released']);
  expect((await app.ask('GET', '/store-versions')).versions).toEqual({ ios: '1.0.1' });
  // The newest build is the one that is live, so there is nothing to update to until 1.1.0 is
  // uploaded.
  await expect(app.act('update')).rejects.toMatchObject({ status: 409 });
  await app.upload('1.1.0');
  await app.act('update');
  // Only `whatsNew` is missing: a live version makes it necessary, while the privacy hash filed on
  // submission still matches.
  expect(await app.state()).toMatchObject({
    stage: 'draft',
    liveVersion: '1.0.1',
    build: { version: '1.1.0' },
    blockers: ['whatsNew'],
  });
});

test('an own account files App Privacy itself, and the app stays with its team', async () => {
  const app = await listedApp('TEAM000001');
  const { privacy, extras } = await app.state();
  // With an own account the platform doesn't file the answers, so the one missing field stops the
  // submission.
  await expect(app.act('submit')).rejects.toThrow('appPrivacy');
  await app.act('privacyDone', privacy.hash);
  expect((await app.state()).blockers).toEqual([]);
  const privacyItems = [{ category: 'NAME', purposes: ['ANALYTICS'], linked: true }];
  await app.ask('PUT', '/appstore', { extras: { ...extras, privacyItems } });
  expect((await app.state()).privacyDone).toBe(false);
  // The old hash belongs to the suggested answers, which the own list has just replaced.
  await expect(app.act('privacyDone', privacy.hash)).rejects.toMatchObject({ status: 409 });

  // The upload tied the app to the first team, so another team's key makes the account unusable
  // for it.
  await app.bind('TEAM000002');
  expect((await app.state()).unavailable).toBe('account_locked');
  expect((await app.ask('GET', '')).appleAccount).toMatchObject({ usable: false, reason: 'team_changed' });
});

test('an attachment is complete only when its pieces add up to its digest', async () => {
  const app = await appInCloud(cloud.url);
  const path = '/appstore/review-attachments';
  const video = randomBytes(6 * 1024 * 1024);
  // The digest is always that of `video`, whatever was sent. Random bytes of the same length
  // therefore pass every size check and fail only on the digest.
  async function send(fileName: string, sent: typeof video) {
    const { id, uploadOperations } = await app.ask('POST', path, {
      action: 'reserve',
      fileName,
      fileSize: video.length,
    });
    for (const { url, method, offset, length } of uploadOperations)
      await fetch(url, { method, body: sent.subarray(offset, offset + length) });
    return app.ask('POST', path, {
      action: 'commit',
      id,
      md5: createHash('md5').update(video).digest('hex'),
    });
  }
  await expect(send('other.mp4', randomBytes(video.length))).rejects.toMatchObject({ status: 400 });
  await send('tour.mp4', video);
  // The refused attachment isn't removed; it stays listed as awaiting its upload.
  expect((await app.ask('GET', path)).attachments).toMatchObject([
    { fileName: 'other.mp4', state: 'AWAITING_UPLOAD' },
    { fileName: 'tour.mp4', state: 'UPLOAD_COMPLETE' },
  ]);
});
