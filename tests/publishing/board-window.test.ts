import { cp, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { writeFiles } from '../../main/projects/projects.fixture.ts';
import texts from '../../shared/messages/publish/en.json' with { type: 'json' };
import { bridgeOf, brief, calling, signIn } from '../support/agent.ts';
import { enterWorkspace } from '../support/enter-workspace.ts';
import { makeComputer } from '../support/machine/computer.ts';
import { openPublishBoard } from '../support/open-publish-board.ts';
import { storeApp } from '../support/products/stored-app.ts';
import { type RunningTova, startTova } from '../support/start-tova.ts';

/** Beside the app, a website that was brought in by its address. */
async function storeWrappedSite(projects: string): Promise<void> {
  const index = join(projects, 'index.json');
  const [app] = JSON.parse(await readFile(index, 'utf8'));
  const dir = join(projects, 'choir');
  await cp(app.dir, dir, { recursive: true });
  await rm(join(dir, '.velmora'), { recursive: true });
  const source = {
    ...{ kind: 'publish', origin: 'url', siteUrl: 'https://choir.example', stack: 'expo', appRoot: '.' },
    ...{ targets: ['android', 'ios'], identifiers: {}, androidSigning: 'fresh' },
  };
  const site = { ...app, id: 'choir', name: 'Choir', slug: 'choir', dir, source, updatedAt: app.createdAt };
  await writeFile(index, JSON.stringify([app, site]));
}

const minute = 60_000;
let tova: RunningTova;
beforeAll(async () => {
  const computer = await makeComputer();
  await storeApp(join(computer.home, 'projects'));
  await storeWrappedSite(join(computer.home, 'projects'));
  // So nobody has to sign in before they see the workspace.
  await writeFiles(computer.home, { '.config/velmora-local/deepseek.env': 'DEEPSEEK_API_KEY=unused\n' });
  tova = await startTova({ computer });
  await enterWorkspace(tova.page, tova.cloud);
});

const board = () => tova.page.locator('.pubb');
const button = (key: keyof typeof texts) => board().getByRole('button', { name: texts[key], exact: true });
const nowSays = (key: keyof typeof texts) => board().locator('.focus-card').getByText(texts[key]).waitFor();
const toggleRow = (key: string) => board().locator(`[data-row=${key}] > button[aria-expanded]`).click();
const fileOf = (name: string) => readFile(join(tova.computer.home, 'projects', 'tide', name), 'utf8');

const openBoard = () => openPublishBoard(tova.page);

/** Lets the cloud's work end, and looks again. */
async function later(): Promise<void> {
  await tova.cloud.forward(11 * minute);
  await button('pubb.refresh').click();
}

test('a new app goes through checkup, a remedy, a failed build and its repair to its testers', async () => {
  const { page, cloud } = tova;
  const bridge = bridgeOf(page);
  const buildFailure = { error: 'Error: tides.json is missing' };
  await cloud.settings({ buildMs: 10 * minute, submissionMs: 5 * minute, buildFailure });
  await bridge.cloudAppBind('tide', 'tide');
  await openBoard();
  await cloud.answer({ method: 'POST', path: '/api/apps/*/publish', drop: true });
  await button('focus.h.deploy').click();
  await board()
    .locator('.focus-card')
    .getByText(/Check your network/)
    .waitFor();
  await button('focus.h.deploy').click();
  await nowSays('focus.h.none');

  await toggleRow('settings');
  await button('pubb.checkTitle').click();
  await button('pubb.tablet.off').click();
  await button('pubb.tablet.off').waitFor({ state: 'detached' });
  await expect.poll(() => fileOf('app.json')).toMatch(/"supportsTablet": ?false/);
  await toggleRow('settings');

  await button('focus.h.build').click();
  await nowSays('focus.h.building');
  await expect.poll(() => bridge.buildList('tide')).toHaveLength(1);
  await cloud.settings({ buildFailure: null });
  const repair = calling('write_file', { path: 'lib/tides.json', content: '["high", "low"]\n' });
  await cloud.model({
    when: { kind: 'system' },
    answers: [
      {
        text: ['Looking.', { hold: 'asked' }],
        ...calling('save_brief', { ...brief, status: 'confirmed' }),
      },
      repair,
      { text: 'Mended.' },
    ],
  });
  await later();

  await nowSays('focus.fixingTitle');
  await toggleRow('store');
  await board().getByText(texts['pubb.autoFixingNote']).waitFor();
  await toggleRow('store');
  await cloud.release('asked');
  await expect.poll(() => bridge.buildList('tide')).toMatchObject([{}, { status: 'failed' }]);
  expect(await fileOf('lib/tides.json')).toContain('high');
  expect(JSON.stringify(await bridge.chatPage('tide'))).toContain(buildFailure.error);

  await later();
  await toggleRow('store');
  await board().getByText(texts['pubb.loginConfirm']).waitFor();
  // the automatic upload gives up, since nothing is confirmed for the reviewer
  await expect.poll(async () => (await bridge.publishBoard('tide')).tfAutoUpload).toBe(false);
  expect(await bridge.submitList('tide')).toEqual([]);
  await board().getByRole('radio', { name: texts['pubb.login.no'] }).check();
  await button('pubb.login.save').click();
  await button('pubb.submitIos').click();
  await board().getByText(texts['pubb.nextUploadingIos']).waitFor();
  await bridge.tfTestersAdd('tide', 'omar@example.com');
  await later();
  await board().getByText(texts['pubb.nextTfReady']).waitFor();
  await toggleRow('store');
  await toggleRow('settings');
  await board().locator('summary').getByText(texts['pubb.review.sumNoLogin']).click();
  await expect
    .poll(() => board().getByRole('radio', { name: texts['pubb.login.no'] }).isChecked())
    .toBe(true);
  await toggleRow('settings');
  await nowSays('focus.h.draft');
});

test('without the cloud a new page draws the last board, which cannot be acted on', async () => {
  const { page, cloud } = tova;
  await cloud.answer({ path: '/api/*', drop: true, times: 0 });
  await page.reload();
  await openBoard();
  await board().getByText(texts['pubb.buildsUnavailable']).waitFor();
  await nowSays('focus.h.draft');
  expect(await button('pubb.buildNew').isDisabled()).toBe(true);
  await button('pubb.buildNew').hover({ force: true });
  await page.getByRole('tooltip').waitFor();

  await cloud.reset();
  await cloud.forward(33 * minute);
  await button('pubb.refresh').click();
  await expect.poll(() => button('pubb.buildNew').isEnabled()).toBe(true);
});

test('a website that was brought in as an app has no server to put live, and is built next', async () => {
  const { page } = tova;
  await page.locator('.project', { hasText: 'Choir' }).first().click();
  await button('focus.h.build').click();
  await nowSays('focus.h.building');
});

test('whoever signs in next gets a board of their own', async () => {
  const { page } = tova;
  await page.locator('.project', { hasText: 'Tide' }).first().click();
  const server = board().locator('[data-row=backend]');
  await server.waitFor();
  await bridgeOf(page).authLogout();
  await server.waitFor({ state: 'detached' });
  await signIn(tova, 'omar@example.com');
  await server.waitFor();
});
