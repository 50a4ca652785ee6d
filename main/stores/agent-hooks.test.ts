import { expect, test } from 'vitest';
import { appInCloud } from '../../dev/cloud/builds/app.fixture.ts';
import { startTestCloud } from '../../dev/cloud/control/test-cloud.fixture.ts';
import { publish } from '../../shared/bridge/areas/release/publish.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import type { BoardReport } from '../../shared/records/publishing/publish-board.ts';
import type { ListingSave } from '../../shared/records/publishing/release-workflow.ts';
import { signedInClient } from '../cloud/client.fixture.ts';
import { quietRegistry } from '../operations/registry.fixture.ts';
import { updateListingFields } from '../publishing/listing/update-listing.ts';
import { billingSetup } from './billing-setup.ts';
import { nextThings } from './next-things.ts';
import { appStoreLines, closedTestDigest } from './store-status.ts';

const { cloud, control } = await startTestCloud();

async function openApp() {
  const app = await appInCloud(cloud.url);
  return { app, client: signedInClient(cloud.url, app.tokens.access_token) };
}

test('the agent is led from no billing to a subscription', async () => {
  const { app, client } = await openApp();
  const product = { title: 'Plus', benefits: [], plans: [{ id: 'month', period: 'P1M', priceIdr: 49_000 }] };
  const setProduct = () => billingSetup(client, app.id, { action: 'set_product', product });
  await expect(setProduct()).rejects.toThrow('先 billing_setup enable');
  expect(await billingSetup(client, app.id, { action: 'enable' })).toContain('已开通');
  await expect(setProduct()).rejects.toThrow('还不允许建订阅商品');

  const build = await app.build({ platform: 'android' });
  await control.forward(60_000);
  await client.submit(app.id, build.id, 'internal');
  await control.forward(60_000);
  expect(await setProduct()).toContain('premium · Plus · 方案 month(P1M,Rp 49.000)');
  expect(await billingSetup(client, app.id, { action: 'status' })).toContain(
    '商品:premium · Plus · month P1M Rp 49.000',
  );
});

test('an edit of the listing changes the named fields alone', async () => {
  const { app, client } = await openApp();
  const heard: ListingSave[] = [];
  const parts = { cloud: client, listingSaved: (save: ListingSave) => heard.push(save) };
  const tide = { projectId: 'tide', appId: app.id };
  await updateListingFields(parts, tide, { subtitle: 'Tides', description: 'High and low' });
  const answer = await updateListingFields(parts, tide, { keywords: ' sea,moon ', reviewNotes: '' });
  expect(answer).toContain(':给审核员的说明、关键词。');
  expect((await client.appStoreState(app.id)).appstore.extras).toEqual({
    subtitle: 'Tides',
    keywords: 'sea,moon',
  });
  expect((await client.releaseWorkflow(app.id)).workflow.draft.listing).toMatchObject({
    title: 'Tide',
    description: 'High and low',
  });
});

test("a closed test without figures has Google's usual threshold", () => {
  const lines = closedTestDigest({ draft: { testers: ['a@example.com'] } });
  expect(lines.slice(1, 3)).toEqual(['- 门槛:12 人 · 连续 14 天', '- 测试名单:1 个邮箱,还没同步到 Play']);
  expect(lines).toHaveLength(5);
});

test.each([
  [{ stage: 'draft' }, []],
  [
    { stage: 'released', versionString: '1.0', liveVersion: '1.0' },
    ['App Store:版本 1.0 已上架,用户可以下载'],
  ],
  [
    { stage: 'rejected', versionString: '1.1', liveVersion: '1.0' },
    ['App Store:版本 1.1 苹果审核没通过 · 用户现在下载到的是版本 1.0'],
  ],
  [
    { stage: 'draft', liveVersion: '1.0', build: { ascBuildId: '', version: '1.1' } },
    ['App Store:用户现在下载到的是版本 1.0 · 新版本 1.1 已打好,还没提交审核'],
  ],
] as const)('of an app in the App Store as %j the agent hears %j', (state, lines) => {
  expect(appStoreLines(state)).toEqual(lines);
});

test('the agent hears the next thing that the board names for each system', async () => {
  const source = { kind: 'publish', origin: 'repo', stack: 'expo', appRoot: '.', identifiers: {} } as const;
  const registry = quietRegistry();
  registry.registerHandler(publish.submitList, async () => []);
  const board: BoardReport = {
    source: { ...source, targets: ['ios', 'android'] },
    rows: [
      { target: 'ios', status: 'building', live: null, codeAhead: 0 },
      { target: 'android', status: 'none', live: null, codeAhead: 0 },
    ],
    ...{ repoUnreachable: false, newCommits: 0, sharedCommits: 0, sharedPaths: [], head: null, latest: null },
    ...{ unpushedFixes: [], pushedFixes: [], check: null, builds: [] },
    ...{ tfAutoUpload: false, tfCloudUpload: false },
  };
  registry.registerHandler(publish.publishBoard, async () => board);
  const tide = { id: 'tide', mode: 'app' } as ProjectRecord;
  expect(await nextThings(registry, tide)).toEqual([
    expect.stringMatching(/^iPhone 下一步:.*打包.*澄舟在做/),
    expect.stringMatching(/^安卓 下一步:.*等用户操作/),
  ]);
});
