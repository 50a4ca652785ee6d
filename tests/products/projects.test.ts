import { spawn } from 'node:child_process';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Frame } from 'playwright-core';
import { afterAll, expect, test } from 'vitest';
import { pathExists } from '../../common/files/walk-files.ts';
import { createGit } from '../../main/git/git.ts';
import type { VelmoraBridge } from '../../shared/bridge/index.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import { findProcesses } from '../support/machine/processes.ts';
import { withWebsitePackages } from '../support/products/website-packages.ts';
import { type RunningTova, startTova } from '../support/start-tova.ts';

/** In the window's page. */
declare const velmora: VelmoraBridge;

/** Whatever is downloaded now fails: new websites need nothing but the store. */
const withoutNetwork = {
  npm_config_registry: 'http://127.0.0.1:9/',
  pnpm_config_registry: 'http://127.0.0.1:9/',
  pnpm_config_fetch_retries: '0',
};
const git = createGit({ noteForAgent: () => {} });
afterAll(() => git.stop());

let tova: RunningTova;
withWebsitePackages(async () => {
  tova = await startTova({ env: withoutNetwork });
});

/** Shows a project beside everything else in the window, and answers its frame once that says it has painted. */
async function draw(id: string): Promise<Frame> {
  const { page } = tova;
  const url = await page.evaluate(async (projectId) => {
    const state = await velmora.previewStart(projectId);
    if (!state.url) throw new Error(`The preview is ${state.status}`);
    const frame = Object.assign(document.createElement('iframe'), { src: state.url });
    const painted = new Promise<void>((resolve) => {
      addEventListener('message', ({ source, data }) => {
        if (source === frame.contentWindow && data?.type === 'tova:painted') resolve();
      });
    });
    document.body.append(frame);
    await painted;
    return state.url;
  }, id);
  const frame = page.frame({ url: `${url}/` });
  if (!frame) throw new Error(`Nothing shows ${url}`);
  return frame;
}

let shop: ProjectRecord;

test('a website is made without the network, drawn, changed, rolled back, deleted and brought back', async () => {
  const { page } = tova;
  shop = await page.evaluate(() => velmora.createProject('你好 World', 'web'));
  expect(shop.slug).toBe('nihao-world');
  const frame = await draw(shop.id);
  const heading = () => frame.locator('h1').innerText();
  expect(await heading()).toBe('你好 World');
  // Neither installing nor the first start has changed what the project began with.
  expect(await git.listUncommittedFiles(shop.dir)).toEqual([]);

  const first = (await git.headOid(shop.dir)) ?? '';
  const texts = join(shop.dir, 'src/i18n/dictionaries.ts');
  const original = await readFile(texts, 'utf8');
  await writeFile(texts, original.replaceAll('你好 World', 'Fresh bread'));
  await expect.poll(heading).toBe('Fresh bread');
  const changed = await git.commitAll(shop.dir, 'fresh bread');
  expect(changed).not.toBe(first);
  await git.rollbackTo(shop.dir, first);
  await expect.poll(heading).toBe('你好 World');

  await page.evaluate((id) => velmora.deleteProject(id), shop.id);
  expect(await pathExists(shop.dir)).toBe(false);
  expect(await page.evaluate(() => velmora.listProjects())).toEqual([]);
  await page.evaluate((id) => velmora.restoreDeleted(id), shop.id);
  expect(await readFile(texts, 'utf8')).toBe(original);
});

test('after a crash the next start ends the previews that were left, and nothing else', async ({ skip }) => {
  skip(!shop, 'There is no project to start');
  await draw(shop.id);
  const servers = async () =>
    (await findProcesses(shop.dir)).filter(({ command }) => !command.includes('sleep'));
  const bystander = spawn('sh', ['-c', `sleep 60; : ${shop.dir}`]);
  await tova.crash();
  expect(await servers()).not.toEqual([]);

  tova = await startTova({ computer: tova.computer });
  await expect.poll(servers).toEqual([]);
  expect(bystander.exitCode).toBeNull();
  bystander.kill();
  const [record] = await tova.page.evaluate(() => velmora.listProjects());
  expect(record).toMatchObject({ id: shop.id, dir: shop.dir });
});
