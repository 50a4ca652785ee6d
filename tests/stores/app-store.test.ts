import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import sharp from 'sharp';
import { beforeAll, expect, test } from 'vitest';
import { writeFiles } from '../../main/projects/projects.fixture.ts';
import store from '../../renderer/messages/release/en.json' with { type: 'json' };
import video from '../../renderer/messages/review-video/en.json' with { type: 'json' };
import publish from '../../shared/messages/publish/en.json' with { type: 'json' };
import { bridgeOf } from '../support/agent.ts';
import { enterWorkspace } from '../support/enter-workspace.ts';
import { inTime } from '../support/in-time.ts';
import { makeComputer } from '../support/machine/computer.ts';
import { openPublishBoard } from '../support/open-publish-board.ts';
import { storeApp } from '../support/products/stored-app.ts';
import { signInAtApple } from '../support/stand-ins/apple-sign-in.ts';
import { type RunningTova, startTova } from '../support/start-tova.ts';

const minute = 60_000;
const texts = { ...publish, ...store, ...video };
type Key = keyof typeof texts;

const appRejection = {
  ascState: 'REJECTED' as const,
  reasons: [{ section: '2.1.0 Performance: App Completeness', description: 'Information Needed' }],
  text: 'Please reply with a screen recording that shows where the tides come from.',
};
const reply = 'The recording is attached.';

let tova: RunningTova;
beforeAll(async () => {
  const computer = await makeComputer();
  const inHome = (name: string) => join(computer.home, name);
  await storeApp(inHome('projects'));
  await writeFiles(inHome('projects/tide'), { 'docs/ios-review-reply.md': reply });
  await sharp({ create: { width: 390, height: 844, channels: 3, background: 'teal' } }).toFile(
    inHome('screen.png'),
  );
  await writeFile(inHome('tour.mp4'), 'a recording');
  const recording = { dialog: 'open', answer: [inHome('tour.mp4')] };
  await writeFile(inHome('answers.json'), JSON.stringify([recording, recording]));
  tova = await startTova({ computer, env: { TOVA_DIALOG_ANSWERS: inHome('answers.json') } });
  await enterWorkspace(tova.page, tova.cloud);
});

const board = () => tova.page.locator('.pubb');
const panel = () => board().locator('.iosr');
const button = (key: Key, within: Locator = board()) =>
  within.getByRole('button', { name: texts[key], exact: true });
const answer = (key: Key) => button(key, tova.page.getByRole('alertdialog')).click();
const item = (key: Key) => panel().getByRole('checkbox', { name: texts[key] });
const toggleRow = (key: string) => board().locator(`[data-row=${key}] > button[aria-expanded]`).click();
const release = () => bridgeOf(tova.page).appStoreState('tide');
const eventually = <T>(read: () => Promise<T>) => expect.poll(read);

const openBoard = () => openPublishBoard(tova.page);

async function bindAccount(): Promise<void> {
  await button('focus.h.setupApple').click();
  await button('pubw.acc.manage').click();
  await board().getByText(texts['enroll.have']).click();
  await button('apple.oneClick').dblclick();
  await signInAtApple(tova.computer);
  await board().getByLabel(texts['apple.askPhone']).fill('+62 812 3456 7890');
  await button('apple.continue').dblclick();
  await board().getByText(texts['apple.done']).waitFor();
  await button('store.backToRelease').click();
}

async function uploadToTestflight(): Promise<void> {
  const bridge = bridgeOf(tova.page);
  await button('focus.h.build').click();
  await eventually(() => bridge.buildList('tide')).toHaveLength(1);
  await toggleRow('store');
  const noSignIn = await inTime(tova, board().getByRole('radio', { name: texts['pubb.login.no'] }));
  // the automatic upload gives up, since nothing is confirmed for the reviewer
  await eventually(async () => (await bridge.publishBoard('tide')).tfAutoUpload).toBe(false);
  await noSignIn.check();
  await button('pubb.login.save').click();
  await button('pubb.submitIos').click();
  await button('pubb.ascSelf').dblclick();
  await eventually(() => bridge.submitList('tide')).toHaveLength(1);
}

async function addTester(): Promise<void> {
  const { cloud } = tova;
  const addresses = await inTime(tova, board().getByRole('textbox', { name: texts['tft.placeholder'] }));
  await eventually(() => addresses.inputValue()).toBe('nina@example.com');
  await addresses.fill('omar@example.com');

  // a list that can't be read is not an empty one, and takes nothing away
  await toggleRow('store');
  await cloud.answer({ method: 'GET', path: '/api/apps/*/testflight-testers', status: 500, times: 0 });
  await toggleRow('store');
  await button('pubb.retryLoad', board().locator('.tft')).waitFor();
  await button('tft.add').dblclick();
  await board().locator('.tft-row').getByText('omar@example.com').waitFor();
}

async function fillListing(): Promise<void> {
  await toggleRow('release');
  await button('iosr.aiFill').dblclick();
  await eventually(async () => (await release()).blockers).toEqual([
    'assumed',
    'iosScreenshots',
    'appPrivacy',
  ]);
  await button('iosr.confirmSave').click();
  await panel().locator('input[type=file]').setInputFiles(join(tova.computer.home, 'screen.png'));
  await eventually(async () => (await release()).blockers).toEqual(['appPrivacy']);
  await panel().getByRole('textbox', { name: texts['as.keywords'] }).fill('tides,moon');

  // typed and not saved: it outlives the page, and is saved on the way to the review
  await tova.page.reload();
  await openBoard();
  await toggleRow('release');
}

async function workOffRejection(): Promise<void> {
  const { cloud, computer } = tova;
  await inTime(tova, panel().locator('.rejection'));
  await panel().getByText(appRejection.text).waitFor();

  await cloud.answer({ method: 'PUT', path: '/review-attachments/*', status: 400 });
  await button('rv.upload').click();
  await panel().getByRole('alert').waitFor();
  expect(await item('iosr.check.video').isChecked()).toBe(false);
  await button('rv.upload').dblclick();
  await button('rv.uploadAgain').waitFor();

  await panel().getByText(reply).waitFor();
  await panel().getByRole('link', { name: texts['iosr.rejected.open'] }).click();
  await eventually(computer.openedAddresses).toEqual([expect.stringContaining('/stand-in/app-store/')]);
  await item('iosr.check.reply').check();
  await panel().getByText(texts['iosr.check.ready']).waitFor();
}

test('an app goes from no Apple account through a rejection into the App Store, and a double click sends nothing twice', async () => {
  const { page, cloud } = tova;
  const bridge = bridgeOf(page);
  await cloud.settings({ buildMs: 0, submissionMs: minute, appReviewMs: minute });
  await cloud.settings({ hostedAccess: 'asked', storeAppMissing: 'own' });
  await bridge.cloudAppBind('tide', 'tide');
  await page.clock.install();
  await openBoard();
  await button('focus.h.deploy').click();

  await bindAccount();
  await uploadToTestflight();
  await addTester();
  await fillListing();

  await cloud.settings({ appReviewOutcome: 'rejected', appRejection });
  await button('iosr.go.btn', panel()).dblclick();
  await answer('iosr.pre.anyway');
  await eventually(async () => (await release()).stage).not.toBe('draft');
  expect(await release()).toMatchObject({
    sharedAccount: false,
    privacyDone: true,
    extras: { keywords: 'tides,moon', screenshots: [expect.any(String)] },
  });
  const sent = (await cloud.requests()).filter(
    ({ method, path }) => method === 'POST' && path.endsWith('/appstore'),
  );
  expect(sent.map(({ body }) => body)).toMatchObject([{ action: 'privacyDone' }, { action: 'submit' }]);
  await workOffRejection();

  // what is typed now and not saved goes along too
  await button('iosr.step.listing', panel()).click();
  await panel().locator('.iosr-sec-head', { hasText: texts['iosr.text.title'] }).click();
  await panel().getByRole('textbox', { name: texts['as.keywords'] }).fill('tides,sun');
  await button('iosr.step.review', panel()).click();

  await cloud.settings({ appReviewOutcome: 'released' });
  await button('as.resubmit', panel()).dblclick();
  await answer('iosr.pre.anyway');
  await inTime(tova, panel().getByText(texts['iosr.update.live']));
  await panel().getByText('no real store').waitFor();
  expect((await release()).extras.keywords).toBe('tides,sun');
  expect(await bridge.submitList('tide')).toHaveLength(1);
});

test('a message that could not be copied is not called copied', async () => {
  const { page, cloud } = tova;
  const failed = { stage: 'failed', sharedAccount: true, error: 'Regulated medical device declaration' };
  const appstore = { ...(await release()), ...failed };
  await cloud.answer({
    method: 'GET',
    path: '/api/apps/*/appstore',
    status: 200,
    body: { appstore },
    times: 0,
  });
  await page.evaluate(() => {
    navigator.clipboard.writeText = () => Promise.reject(new Error('The clipboard is locked'));
  });
  await toggleRow('release');
  await toggleRow('release');
  await button('iosr.err.copyForHolder').click();
  await panel().getByRole('alert').nth(1).waitFor();
  expect(await button('iosr.err.copyForHolder').isEnabled()).toBe(true);
  expect(await panel().getByText(texts['iosr.err.copied']).count()).toBe(0);
});
