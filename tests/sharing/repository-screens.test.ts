import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import release from '../../renderer/messages/release/en.json' with { type: 'json' };
import texts from '../../renderer/messages/workspace/en.json' with { type: 'json' };
import places from '../../shared/messages/places/en.json' with { type: 'json' };
import { bridgeOf } from '../support/agent.ts';
import { enterWorkspace } from '../support/enter-workspace.ts';
import { startTestGitHost } from '../support/stand-ins/git-host.ts';
import { type RunningTova, startTova } from '../support/start-tova.ts';

const host = await startTestGitHost();
let tova: RunningTova;
beforeAll(async () => {
  tova = await startTova({ env: host.env });
  await enterWorkspace(tova.page, tova.cloud);
});

const button = (name: string) => tova.page.getByRole('button', { name, exact: true }).last();
const panelSays = (text: string) => tova.page.locator('.git-panel').getByText(text).first().waitFor();

test('a private repository is adopted, a conflict with a colleague is settled, and the link is ended', async () => {
  const { page, cloud } = tova;
  const { name, target } = await host.makeRepository({ 'index.html': '<h1>Bread</h1>\n' });
  await cloud.model({ when: { kind: 'system' }, answers: [{ text: 'I have looked at it.' }] });
  await button(texts['newProject.moreWays']).click();
  await page.getByRole('radio', { name: texts['newProject.haveCode'] }).click();
  await page.getByLabel(texts['newProject.gitPlaceholder']).fill(target.url);
  await page.getByLabel(texts['newProject.namePlaceholderWeb']).fill('Bakery');
  await page.keyboard.press('Enter');
  await page.locator('.project-form').getByRole('alert').waitFor(); // no token
  await page.getByLabel(texts['newProject.adoptToken']).fill(target.token);
  await button(texts['newProject.create']).click();
  await page.getByText('I have looked at it.').first().waitFor();
  await page.locator('.chat-head .stop').waitFor({ state: 'detached' });

  const [project] = await bridgeOf(page).listProjects();
  const file = join(project?.dir ?? '', 'index.html');
  const colleague = await host.clone(name);
  await colleague.push({ 'index.html': '<h1>Cake</h1>\n' });
  await writeFile(file, '<h1>Rolls</h1>\n');
  await button(places['chat.manage']).click();
  await page.locator('summary', { hasText: places['tab.git'] }).click();
  await panelSays('repository is 1 version(s) ahead');
  await button(release['git.pull']).press('Enter');
  await panelSays(release['git.conflictTitle']);
  await button(release['git.ours']).click();
  await page.getByRole('alertdialog').getByText(release['git.ours'], { exact: true }).click();
  await page.locator('.git-panel .card').waitFor({ state: 'detached' });
  await page.frameLocator('iframe[data-preview]').getByText('Rolls').waitFor();
  await button(release['git.push']).click();
  await panelSays(release['git.inSync']);
  await colleague.run('pull');
  expect(await readFile(join(colleague.dir, 'index.html'), 'utf8')).toBe('<h1>Rolls</h1>\n');

  await button(release['git.unlink']).click();
  await page.getByRole('alertdialog').getByText(release['git.unlink'], { exact: true }).click();
  await panelSays(release['git.createTitle']);
  await page.locator('summary', { hasText: release['settings.gitOff'] }).waitFor();
});

test('the sidebar offers a repository to the product that has none, and Tova hosts it; no key goes there unasked', async () => {
  const { page } = tova;
  await page.keyboard.press('Escape');
  await page.locator('.cloud-row').getByText(texts['repoBackfill.cta']).click();
  await button(texts['repoBackfill.ok']).click();
  await page.getByText('Code repositories created: 1').waitFor();
  await button(places['chat.manage']).click();
  await page.locator('summary', { hasText: places['tab.git'] }).click();
  await panelSays(release['git.managedBadge']);
  await page.locator('summary', { hasText: 'localhost · bakery' }).waitFor();
  await panelSays(release['git.inSync']);

  const [project] = await bridgeOf(page).listProjects();
  await writeFile(join(project?.dir ?? '', '.env'), 'PAY_KEY=""');
  await button(release['git.push']).click();
  await panelSays('Pushed to main.');
  await writeFile(join(project?.dir ?? '', '.env'), 'PAY_KEY=red-17-boat');
  await button(release['git.push']).click();
  await page.getByRole('alertdialog').getByText(release['git.keysOk'], { exact: true }).click();
  await panelSays('Pushed to main.');
});
