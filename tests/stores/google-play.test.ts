import { join } from 'node:path';
import sharp from 'sharp';
import { beforeAll, expect, test } from 'vitest';
import { writeFiles } from '../../main/projects/projects.fixture.ts';
import access from '../../renderer/messages/prod-access/en.json' with { type: 'json' };
import release from '../../renderer/messages/release/en.json' with { type: 'json' };
import { fieldOf } from '../../shared/as-object.ts';
import { bridgeOf } from '../support/agent.ts';
import { enterWorkspace } from '../support/enter-workspace.ts';
import { inTime } from '../support/in-time.ts';
import { makeComputer } from '../support/machine/computer.ts';
import { openPublishBoard } from '../support/open-publish-board.ts';
import { storeApp } from '../support/products/stored-app.ts';
import { type RunningTova, startTova } from '../support/start-tova.ts';

const minute = 60_000;
const texts = { ...release, ...access };
type Key = keyof typeof texts;

/** A preview of two screens that look different. */
const previewServer = `import { createServer } from 'node:http';
const port = process.argv.at(-1);
createServer(({ url }, response) => {
  const color = url.includes('week') ? 'gold' : 'skyblue';
  response.setHeader('content-type', 'text/html');
  response.end('<body bgcolor=' + color + '><h1>Tides</h1><p>High water at 6:12 and 18:37, low water at 12:25.</p>');
}).listen(port, () => console.log('Local: http://localhost:' + port));`;

let tova: RunningTova;
beforeAll(async () => {
  const computer = await makeComputer();
  await storeApp(join(computer.home, 'projects'));
  const dir = await writeFiles(join(computer.home, 'projects', 'tide'), {
    'package.json': JSON.stringify({ name: 'tide', scripts: { dev: 'node preview.mjs' } }),
    'preview.mjs': previewServer,
    'app/week.tsx': '',
    'assets/icon.png': '',
  });
  const icon = sharp({ create: { width: 1024, height: 1024, channels: 3, background: 'teal' } });
  await icon.toFile(join(dir, 'assets/icon.png'));
  tova = await startTova({ computer });
  await enterWorkspace(tova.page, tova.cloud);
});

const wizard = () => tova.page.locator('.release-wizard');
const button = (key: Key, within = wizard()) => within.getByRole('button', { name: texts[key], exact: true });
const field = (key: Key) => wizard().getByRole('textbox', { name: texts[key], exact: true });
const workflow = () => bridgeOf(tova.page).releaseWorkflow('tide');
const eventually = <T>(read: () => Promise<T>) => expect.poll(read);
const timesAsked = async (action: string) =>
  (await tova.cloud.requests()).filter(
    ({ method, path, body }) =>
      method === 'POST' && path.endsWith('/release-workflow') && fieldOf(body, 'action') === action,
  ).length;
const isInSight = (element: Element) => {
  const { top, bottom } = element.getBoundingClientRect();
  return top >= 0 && bottom <= window.innerHeight;
};
const toggleSteps = () => tova.page.locator('[data-row=store] > button[aria-expanded]').click();

async function openSteps(): Promise<void> {
  const { page } = tova;
  await openPublishBoard(page);
  await page
    .locator('.pubb')
    .getByRole('tab', { name: /Android/ })
    .click();
  await toggleSteps();
}

test('an app without a listing reaches production on the hosted account, and a double click sends nothing twice', async () => {
  const { page, cloud } = tova;
  const bridge = bridgeOf(page);
  const times = { buildMs: 0, storeTaskMs: minute, submissionMs: minute, testDayMs: 24 * 60 * minute };
  await cloud.settings({ ...times, storeAppMissing: 'shared' });
  await bridge.cloudAppBind('tide', 'tide');
  await bridge.buildStart('tide', 'android', 'production');
  await page.clock.install();
  await openSteps();
  await button('release.playApp.request').dblclick();

  const copy = {
    title: 'Tide',
    shortDescription: 'High and low water at a glance',
    description: 'Tide shows the tides of your beach for the whole week.',
    category: 'WEATHER',
  };
  await cloud.model({ when: { kind: 'release-copy' }, answers: [{ text: JSON.stringify(copy) }] });
  await (await inTime(tova, button('release.autoFill'))).dblclick();
  await eventually(async () => (await workflow()).blockers).toEqual(['assumed']);
  const { listing } = (await workflow()).draft;
  expect(listing).toMatchObject({ ...copy, icon: expect.stringMatching(/^asset:/) });
  expect(listing.screenshots).toHaveLength(2);
  await button('release.assumedConfirmAll').click();
  await button('release.requestSetup').dblclick();

  const testers = Array.from({ length: 12 }, (_, n) => `t${n}@example.com`);
  await (await inTime(tova, field('release.testersEmails'))).fill(testers.join('\n'));
  await button('release.syncTesters').dblclick();
  expect(await timesAsked('setup')).toBe(1);
  await (await inTime(tova, button('release.publishTest'))).dblclick();
  expect(await timesAsked('testers')).toBe(1);
  await eventually(workflow).toMatchObject({
    testersApplied: true,
    draft: { testers, credential: 'shared' },
  });
  await inTime(tova, wizard().getByRole('img', { name: 'QR' }));
  await cloud.settings({ testDayMs: 1 });

  await (await inTime(tova, button('pa.goForm'))).click();
  await button('pa.draft').dblclick();
  expect(await button('pa.submit').isDisabled()).toBe(true);
  await field('pa.q.feedback').fill('They asked for the phases of the moon.');
  await field('pa.q.audience').fill('Surfers and anglers.');
  await field('pa.q.changes').fill('We added the moon.');
  await button('pa.submit').click();
  await button('pa.submit', page.getByRole('alertdialog')).click();

  await (await inTime(tova, button('release.requestReview'))).dblclick();
  await (await inTime(tova, button('release.submitFull'))).click();
  await button('store.submitProduction', page.getByRole('alertdialog')).click();
  expect(await timesAsked('review')).toBe(1);
  await inTime(tova, wizard().getByText(texts['release.productionExists']));
  expect(await bridge.submitList('tide')).toMatchObject([
    { track: 'production', status: 'done' },
    { track: 'closed', status: 'done' },
  ]);
});

test('no typed word is lost to a change elsewhere, a panel closed while it saves, or a lost connection', async () => {
  const { page, cloud } = tova;
  const bridge = bridgeOf(page);
  const saves = { method: 'PUT', path: '/api/apps/*/release-workflow' };
  const description = wizard().getByRole('textbox', { name: 'Description', exact: true });
  const listing = async () => (await workflow()).draft.listing;
  const lastSave = async () =>
    (await cloud.requests()).findLast(
      ({ method, path }) => method === 'PUT' && path.endsWith('/release-workflow'),
    );
  const saveIsHeld = () => eventually(lastSave).toMatchObject({ status: 0 });
  async function openListing() {
    await button('release.stepListing').click();
    const unfold = button('release.listingFold.show');
    await description.or(unfold).first().waitFor();
    if (await unfold.isVisible()) await unfold.click();
  }

  await openListing();
  await cloud.answer({ ...saves, hold: 'mine' });
  await description.fill('Tides');
  await saveIsHeld();
  const { draft, revision } = await workflow();
  const theirs = { ...draft.listing, title: 'Ebb', description: 'Theirs' };
  await bridge.saveReleaseDraft('tide', { ...draft, listing: theirs }, revision, true);
  await cloud.release('mine');
  await button('release.saveDraft').click();
  // Above all the fields stands what is to be decided first.
  await eventually(() => button('release.remoteKeep').evaluate(isInSight)).toBe(true);
  await button('release.remoteKeep').click();
  await eventually(listing).toMatchObject({ title: 'Ebb', description: 'Tides' });

  await cloud.answer({ ...saves, hold: 'closing' });
  await description.fill('Tides and moon');
  await saveIsHeld();
  await description.fill('Tides and moon, daily');
  await toggleSteps();
  await wizard().waitFor({ state: 'detached' });
  await cloud.release('closing');
  await eventually(listing).toMatchObject({ description: 'Tides and moon, daily' });

  await toggleSteps();
  await openListing();
  await cloud.answer({ ...saves, drop: true, times: 0 });
  await description.fill('Typed on a boat');
  await button('release.autosaveFailed').waitFor();
  await page.reload();
  await cloud.reset();
  await cloud.forward(24 * 60 * minute); // the reset has set the clock back
  await openSteps();
  await eventually(listing).toMatchObject({ description: 'Typed on a boat' });
});
