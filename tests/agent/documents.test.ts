import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { extractText } from 'unpdf';
import { beforeAll, expect, test } from 'vitest';
import { replaceFile } from '../../common/files/writing/replace-file.ts';
import { brief, calling } from '../support/agent.ts';
import { enterWorkspace } from '../support/enter-workspace.ts';
import { makeComputer } from '../support/machine/computer.ts';
import { conversationOf, storeProducts } from '../support/products/stored-products.ts';
import { type RunningTova, startTova } from '../support/start-tova.ts';

const prying = `<body><script type="module">
  const read = (path) => fetch(path).then(() => 'read', () => 'kept');
  const use = (path) => import(path).then(() => 'used', () => 'refused');
  const answers = [await read('notes.md'), await use('./part.js'), await use('../Other/part.js')];
  try { history.replaceState(null, '', '../Other/index.html'); } catch {}
  answers.push(await use('/p/Other/part.js?again'), typeof velmora, origin);
  document.body.textContent = answers.join(' ');
</script>`;

let tova: RunningTova;
const saved = (name: string) => join(tova.computer.home, name);

beforeAll(async () => {
  const computer = await makeComputer();
  const projects = join(computer.home, 'projects');
  await storeProducts(projects, { Shed: conversationOf(['Hello', 'See `page.html`']), Other: [] });
  await replaceFile(join(projects, 'Shed', 'page.html'), prying);
  for (const name of ['Shed', 'Other']) await replaceFile(join(projects, name, 'part.js'), '');
  await replaceFile(join(projects, 'Shed', 'notes.md'), '# Opening hours\n\nEvery Saturday');
  const answers = join(computer.home, 'answers.json');
  const saves = ['prices.docx', 'notes.pdf'].map((name) => ({
    dialog: 'save',
    answer: join(computer.home, name),
  }));
  await writeFile(answers, JSON.stringify(saves));
  tova = await startTova({ computer, env: { TOVA_DIALOG_ANSWERS: answers } });
  // The first turn loads the model client, and the first PDF starts a second browser.
  await enterWorkspace(tova.page, tova.cloud);
  await tova.page.locator('.project', { hasText: 'Shed' }).click();
});

const open = (name: string) => tova.page.locator('.file-card').getByRole('button', { name }).click();
const viewer = () => tova.page.locator('.file-viewer');
const shown = () => viewer().frameLocator('iframe');

test('a turn makes a document, and its card opens and exports it', async () => {
  const { page, cloud, computer } = tova;
  const markdown = '# 价目表\n\n| Tool | Price |\n|---|---|\n| Ladder | 3 |';
  await cloud.model({
    when: { kind: 'system' },
    answers: [
      calling('word_create', { path: 'docs/prices', markdown }),
      { text: 'Done. The hours are in `notes.md`.' },
    ],
  });
  await page.locator('.composer textarea').fill('Make a price list as a Word file');
  await page.keyboard.press('Enter');

  await open('prices.docx');
  await shown().getByText('Ladder').waitFor();
  await viewer().getByRole('button', { name: 'Download' }).click();
  await viewer().getByText('Downloaded').waitFor();
  const made = await readFile(join(computer.home, 'projects/Shed/docs/prices.docx'));
  expect(await readFile(saved('prices.docx'))).toEqual(made);

  await open('notes.md');
  await shown().getByText('Every Saturday').waitFor();
  await viewer().getByRole('button', { name: 'Download' }).click();
  await page.getByRole('menuitem', { name: 'PDF' }).click();
  await viewer().getByText('Downloaded').waitFor();
  const { text } = await extractText(new Uint8Array(await readFile(saved('notes.pdf'))), {
    mergePages: true,
  });
  expect(text).toContain('Every Saturday');

  // the open file follows the next turn
  await cloud.model({
    when: { kind: 'system' },
    answers: [
      calling('save_brief', { ...brief, status: 'confirmed' }),
      calling('edit_file', { path: 'notes.md', old_text: 'Saturday', new_text: 'Sunday' }),
      { text: 'Done.' },
    ],
  });
  await page.locator('.composer textarea').fill('Open on Sundays');
  await page.keyboard.press('Enter');
  await shown().getByText('Every Sunday').waitFor();
});

test('a page runs without the rights of the window, and uses the files of its own project only', async () => {
  await open('page.html');
  expect(await shown().getByText('undefined').innerText()).toBe('kept used refused refused undefined null');
  await viewer().getByRole('button', { name: 'Close file' }).click();
  await viewer().waitFor({ state: 'detached' });
});
