/*
 * Plays three stories against a running test cloud: a hosted account on its way to production, an
 * own account whose holder has to agree, and keys and addresses across a restart. Time is moved on
 * by `control.forward` instead of waiting, so the minutes in the tests have to fit the durations
 * in `slow`. The first two tests share one cloud and get an app of their own from `appFor`. The
 * third starts its own, because it has to stop it and look into its folder.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import type {
  ReleaseDraft,
  ReleaseWorkflow,
} from '../../../../shared/records/publishing/release-workflow.ts';
import { productionAccessQuestions } from '../../../../shared/records/publishing/store-choices.ts';
import { cloudTexts } from '../../../../shared/text/cloud-texts.ts';
import { appInCloud } from '../../builds/app.fixture.ts';
import { controlCloud } from '../../control/client.ts';
import { startTestCloud } from '../../control/test-cloud.fixture.ts';
import { startCloud } from '../../server.ts';
import { googleKeyFile } from '../google-key.fixture.ts';

const { cloud, control } = await startTestCloud();
const minute = 60_000;
const slow = { buildMs: 0, storeTaskMs: minute, submissionMs: minute, testDayMs: minute };
// The cloud outlives a single test, so the settings that one of them changes are put back before
// the next.
beforeEach(() => control.settings({ ...slow, storeAppMissing: null, storeTasksWait: false }));

async function appFor(credential: 'own' | 'shared', url = cloud.url) {
  const app = await appInCloud(url);
  const workflow = async (): Promise<ReleaseWorkflow> => (await app.ask('GET', '/release-workflow')).workflow;
  // Reads the revision right before writing, so that the save isn't taken for one based on an old
  // draft.
  async function save(change: (draft: ReleaseDraft) => unknown) {
    const { draft, revision } = await workflow();
    change(draft);
    return app.ask('PUT', '/release-workflow', { draft, revision });
  }
  // Answers the body whatever the status was, so a test can look at an error's message. `app.ask`
  // rejects instead.
  async function api(method: string, path: string, body?: object) {
    const headers = {
      authorization: `Bearer ${app.tokens.access_token}`,
      'content-type': 'application/json',
    };
    return (await fetch(`${url}/api${path}`, { method, headers, body: JSON.stringify(body) })).json();
  }
  const act = async (action: string) =>
    app.ask('POST', '/release-workflow', { action, revision: (await workflow()).revision });
  const testers = Array.from({ length: 12 }, (_, n) => `t${n}@example.com`);
  await save((draft) =>
    Object.assign(draft, { credential, testers, markets: { test: ['ID'], production: ['ID'] } }),
  );
  return { ...app, workflow, save, api, act };
}

test('a hosted account leads from an unknown app to production, and a change takes back what it touches', async () => {
  await control.settings({ storeAppMissing: 'shared' });
  const app = await appFor('shared');
  const build = await app.build({ platform: 'android' });
  const submit = (track: string) => app.ask('POST', '/submissions', { build_id: build.id, track });
  await expect(submit('closed')).rejects.toMatchObject({ code: 'play_app_missing' });
  // The hosted task is confirmed after 0.5 minutes and ends at 1.5. The refused build is then
  // submitted without being asked for again, and that submission is over within the three minutes.
  await control.forward(3 * minute);
  expect((await app.ask('GET', '/submissions')).submissions).toMatchObject([
    { track: 'closed', status: 'done' },
  ]);

  expect(await app.act('testers')).toMatchObject({ status: 'pending' });
  // Neither setup nor review can be asked for while the testers' task is still pending.
  await expect(app.act('setup')).rejects.toMatchObject({ status: 400 });
  await expect(app.act('review')).rejects.toMatchObject({ status: 400 });
  // The testers' task ends after 1.5 minutes, which leaves 14.5 for the closed test at one minute
  // a day.
  await control.forward(16 * minute);
  const { joinUrl = '', ...tested } = await app.workflow();
  expect(tested).toMatchObject({ testReady: true, audit: { productionState: 'eligible' } });
  expect(await (await fetch(joinUrl, { headers: { 'accept-language': 'en' } })).text()).toContain(
    'nobody can install',
  );

  const { draft } = (await app.ask('POST', '/prod-access', { action: 'draft' })).prodAccess;
  const apply = (answers: object) => app.ask('POST', '/prod-access', { action: 'submit', answers });
  // The drafted answers still hold places to fill in, so they can't be sent as they are.
  await expect(apply(draft.answers)).rejects.toMatchObject({ status: 400 });
  const answers = Object.fromEntries(productionAccessQuestions.map((id) => [id, 'easy']));
  const { task: waiting } = (await apply(answers)).prodAccess;
  // Nobody has agreed to the first application yet, so the second replaces it and has a new id.
  expect((await apply(answers)).prodAccess.task.id).not.toBe(waiting.id);
  // This passes the confirmation at 0.5 minutes but not the end at 1.5, so the application can no
  // longer be replaced.
  await control.forward(0.75 * minute);
  await expect(apply(answers)).rejects.toMatchObject({ status: 409 });
  // The application ends at 1.5 minutes and access follows one minute later, at 2.5. By now 3.75
  // minutes have passed.
  await control.forward(3 * minute);
  await app.act('review');
  await submit('production');
  await control.forward(2 * minute);

  // Release notes don't count for the review, so the approval stays while the listing is pushed
  // again.
  await app.save(({ listing }) => Object.assign(listing, { whatsNew: 'Tides' }));
  expect(await app.workflow()).toMatchObject({
    fullyReleased: true,
    reviewApproved: true,
    listingPush: { pending: true },
  });
  // No list shall mark it as being in a store.
  expect((await app.ask('GET', '')).app.stage).toBe('internal');
  // The testers count for the test and for the review, so both are taken back. The production
  // markets didn't change and stay applied.
  await app.save(({ testers }) => testers.pop());
  expect(await app.workflow()).toMatchObject({
    reviewApproved: false,
    testReady: false,
    productionMarketsApplied: true,
  });
});

test("an own account's task waits for its holder, then for the application's report", async () => {
  // With this setting a task gets no time of confirmation, and a mail asks for consent instead.
  await control.settings({ storeTasksWait: true });
  const app = await appFor('own');
  const queue = async () => (await app.api('GET', '/store/own-actions')).tasks;
  await app.act('testers');
  // Before the holder agrees, the application has nothing to do.
  expect(await queue()).toEqual([]);
  // The mail's text is nothing but the address of the consent page, and a POST to it agrees.
  await fetch((await control.mails())[0]?.text ?? '', { method: 'POST' });
  // However much time passes, a local task doesn't end by the clock, so it must still be in the
  // queue.
  await control.forward(10 * minute);

  const [task] = await queue();
  expect(task).toMatchObject({ kind: 'testers', countries: ['ID'] });
  await app.api('POST', `/store/own-actions/${task.id}`, { progress: { step: 'list' } });
  // Reported progress is what turns a confirmed local task into a running one.
  expect((await app.workflow()).testers).toMatchObject({ status: 'running', progress: { step: 'list' } });
  await app.api('POST', `/store/own-actions/${task.id}`, { status: 'failed', error: 'closed' });
  expect(await app.workflow()).toMatchObject({ testersApplied: false, testers: { error: 'closed' } });
  // A failed task has ended, so it is no longer offered.
  expect(await queue()).toEqual([]);
});

test('a key is judged and not kept; a privacy address holds no secret and outlives a restart', async () => {
  const stateFolder = await mkdtemp(join(tmpdir(), 'tova-stores-'));
  let running = await startCloud({ stateFolder, port: 0 });
  // Reads `running` only at the end, so it closes the cloud started last and not the one the test
  // has closed itself.
  onTestFinished(() => running.close().then(() => rm(stateFolder, { recursive: true })));
  const app = await appFor('own', running.url);
  const bind = (service_account_json: string) =>
    app.api('PUT', '/store/credentials', { platform: 'google', data: { service_account_json } });
  const key = googleKeyFile();
  // Without its first character the key file is no longer valid JSON.
  expect((await bind(key.slice(1))).error.message).toMatch(cloudTexts.googleKey);
  expect((await bind(key)).credentials[0]).toMatchObject({
    mine: true,
    label: expect.stringContaining('release@tide.example'),
  });

  const { privacyUrl } = await app.ask('PATCH', '/release-workflow', {
    privacyPolicy: { text: 'We keep <nothing>' },
  });
  // The path in the cloud's own address must not show up in a link that is made for the public.
  expect(privacyUrl).not.toContain(new URL(running.url).pathname);
  await running.close();
  // The folder is read after the cloud has closed, when what the restart needs has to be there.
  for (const name of (await readdir(stateFolder)).filter((one) => one.endsWith('.json')))
    expect(await readFile(join(stateFolder, name), 'utf8')).not.toContain('PRIVATE KEY');
  running = await startCloud({ stateFolder, port: 0 });
  await controlCloud(running.url).mails();
  // The old address is used unchanged, so the restarted cloud has to answer to it. The angle
  // brackets come back escaped and can't act as markup.
  expect(await (await fetch(privacyUrl)).text()).toContain('We keep &lt;nothing&gt;');
  // An address with a made-up id leads nowhere.
  expect((await fetch(privacyUrl.replace(/\/i\/\w+/, '/i/tide'))).status).toBe(404);
});
