import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { recordedAnswer, replayAnswer, replayDelay } from './answer.ts';
import { loadReplayStore, type ReplayStore, replayRejection } from './store.ts';

const appId = '0f9d2b1c-77aa-4e21-9c30-1234567890ab';
const appPath = `/api/apps/${appId}`;
const answers = {
  recruiting: 'easy',
  installs: '0_10k',
  engagement: 'Daily',
  feedback: 'Good',
  audience: 'Sailors',
  value: 'Tides',
  changes: 'Maps',
  readiness: 'Ready',
};

async function record(): Promise<ReplayStore> {
  const dir = await mkdtemp(join(tmpdir(), 'tova-replay-'));
  onTestFinished(() => rm(dir, { recursive: true }));
  await mkdir(join(dir, appId));
  await mkdir(join(dir, 'notes'));
  const routes = {
    __ascAppId: '6450',
    __rejection: { reason: 'login' },
    '/api/store/credentials': { credentials: [] },
    [appPath]: { app: { id: appId } },
    [`${appPath}/publish-builds`]: {
      builds: [
        { id: 'b2', platform: 'ios', profile: 'preview', version_name: '1.1.0' },
        { id: 'b1', platform: 'ios', profile: 'production', version_name: '1.0.0', artifact_url: 'x' },
      ],
    },
    [`${appPath}/prod-access`]: { prodAccess: { approver: 'self', draft: { answers } } },
    [`${appPath}/release-workflow`]: { workflow: {} },
  };
  await writeFile(join(dir, appId, 'routes.json'), JSON.stringify(routes));
  const store = loadReplayStore(false, { TOVA_REPLAY_DIR: dir });
  if (!store) throw new Error('nothing was loaded');
  expect(loadReplayStore(true, { TOVA_REPLAY_DIR: dir })).toBeNull();
  return store;
}

test('reads come from the recording, changes are refused, everything else goes to the cloud', async () => {
  const store = await record();
  const kindOf = (path: string, method?: string, body?: string) =>
    replayAnswer(store, path, method, body)?.kind;
  expect(replayAnswer(store, `${appPath}?fresh=1`)).toEqual({ kind: 'get', body: { app: { id: appId } } });
  expect(kindOf('/api/store/credentials')).toBe('get');
  expect(kindOf(`/api/tester-pool?appId=${appId}`)).toBe('miss');
  expect(kindOf(`${appPath}/domain`, 'POST')).toBe('blocked');
  expect(kindOf(appPath, 'DELETE')).toBe('blocked');
  expect(kindOf('/api/sync/p1', 'POST', '{"name":"replay0f9d2b1c77"}')).toBe('blocked');
  expect(kindOf('/api/sync/p1', 'POST', '{"name":"other"}')).toBeUndefined();
  expect(kindOf('/api/apps/other')).toBeUndefined();

  await expect(recordedAnswer(store, `${appPath}/domain?a=1`, {})).rejects.toMatchObject({
    status: 404,
    message: `预演样本里没有 ${appPath}/domain`,
  });
  const journal = await readFile(join(store.dir, 'journal.log'), 'utf8');
  expect(journal).toMatch(new RegExp(`^\\S+Z BLOCKED POST ${appPath}/domain\n`));
  expect(replayRejection(store, '6450')).toEqual({ reason: 'login' });
});

test('an imitated build takes after the recorded one of its kind and is ready after 20 seconds', async () => {
  const store = await record();
  const meta = { platform: 'ios', profile: 'production' };
  const began = 1_767_225_600_000;
  vi.useFakeTimers({ now: began });
  onTestFinished(() => void vi.useRealTimers());
  const made = replayAnswer(store, `${appPath}/builds`, 'POST', JSON.stringify({ meta }));
  expect(made).toMatchObject({
    body: { build: { status: 'queued', version_name: '1.0.0', artifact_url: null, ...meta } },
  });
  for (const [ms, status] of [
    [19_000, 'queued'],
    [20_000, 'ready'],
  ] as const) {
    vi.setSystemTime(began + ms);
    for (const list of ['builds', 'publish-builds'])
      expect(replayAnswer(store, `${appPath}/${list}`)).toHaveProperty('body.builds.0.status', status);
  }
});

test('publishing, attachments and production access can be walked through', async () => {
  const store = await record();
  const post = (path: string, body = {}) =>
    recordedAnswer(store, appPath + path, { method: 'POST', body: JSON.stringify(body) }).then(
      (answer) => answer?.body as Record<string, Record<string, unknown>>,
    );
  const { deployment } = await post('/publish');
  const read = await recordedAnswer(store, `${appPath}/deployments/${deployment?.id}`, {});
  expect(read?.body).toEqual({ deployment });

  const { id } = await post('/appstore/review-attachments', { action: 'reserve', fileName: 'a.mp4' });
  const { attachment } = await post('/appstore/review-attachments', { action: 'commit', id });
  expect(attachment).toMatchObject({ fileName: 'a.mp4', state: 'UPLOAD_COMPLETE' });
  await expect(post('/appstore', { action: 'submit' })).rejects.toMatchObject({ status: 409 });

  const open = { answers: { value: 'Shows [[what]]' } };
  await expect(post('/prod-access', { action: 'submit', ...open })).rejects.toMatchObject({ status: 400 });
  const saved = await post('/prod-access', { action: 'save', ...open });
  expect(saved.prodAccess).toMatchObject({ draft: { needsInput: ['value'] } });
  expect(saved.prodAccess).not.toHaveProperty('task');
  const sent = await post('/prod-access', { action: 'submit', answers });
  expect(sent.prodAccess).toMatchObject({ task: { status: 'confirmed' }, draft: { needsInput: [] } });
  await expect(post('/prod-access', { action: 'submit', answers })).rejects.toMatchObject({ status: 409 });
});

test.each([
  [`${appPath}/builds?x=1`, '/builds=1500,/apps=200', 1500],
  ['/api/apps', '/builds=1500,/apps=200', 200],
  ['/api/me', '/builds=1500,=7', 0],
  ['/api/apps', '/apps=soon', 0],
])('the wait before %s', (path, slow, ms) => {
  expect(replayDelay(path, slow)).toBe(ms);
});
