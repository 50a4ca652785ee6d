/*
 * Drives a real Chrome against the local store server, from the task runner through the worker
 * down to the page scripts. The tests share one server, one browser profile and one sign-in, which
 * `beforeAll` makes, so a test has to leave the browser signed in and its pages closed. `runRound`
 * feeds a list of tasks to a fresh runner and gathers what would go to the cloud, while its
 * `before` hook lets a test disturb the page just ahead of a script.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { sleep } from '../../../common/waiting/sleep.ts';
import { startStores } from '../../../dev/stores/server.ts';
import { signedPack } from '../../../dev/stores/signed-pack.ts';
import { findProcesses } from '../../../tests/support/machine/processes.ts';
import type { ReleaseTask } from '../../cloud/endpoints/release.ts';
import { appText } from '../../settings/language.ts';
import { loadStorePack } from '../pack/store-pack.ts';
import { ChromeController } from './chrome/chrome-controller.ts';
import type { ConsolePage } from './chrome/console-page.ts';
import { playSignInUrl } from './console-addresses.ts';
import { createPlayApp, PlayCreateError } from './create-play-app.ts';
import { openDeveloperConsole } from './open-console.ts';
import { createOwnTaskRunner } from './tasks/own-task-runner.ts';
import { runPlayTask } from './tasks/run-play-task.ts';

for (const name of ['DISPLAY', 'WAYLAND_DISPLAY']) vi.stubEnv(name, '');
const folder = await mkdtemp(join(tmpdir(), 'tova-console-'));
const stores = await startStores(folder);
const chrome = new ChromeController({
  profileFolder: join(folder, 'chrome'),
  flags: async () => [...stores.browserFlags, '--accept-lang=en'],
});
const { code } = await signedPack();
const scripts = loadStorePack(code);
/**
 * Asks again and again until the matcher holds or the poll times out, since a page that is still
 * loading may answer otherwise at first.
 */
const answerOf = (page: ConsolePage, script: string) => expect.poll(() => page.js(script));
const patiently = { timeout: 60_000 };
/**
 * A plain property path, so that it can be read as a script and also be put after `delete`.
 */
const pageName = 'document.documentElement.dataset.tovaStandIn';

async function signIn() {
  const page = await chrome.open(playSignInUrl());
  // Any answer but `wait` counts as submitted. The second wait then sees the sign-in arrive at the
  // app list, so the profile is signed in before the page closes.
  await vi.waitUntil(async () => (await page.js('document.forms[0].submit()')) !== 'wait', patiently);
  await vi.waitUntil(async () => (await page.js(pageName)) === 'app-list', patiently);
  await page.close();
}

beforeAll(signIn);
// The saved entries outlive a test, so they are emptied here. Waiting until no process of the
// folder is left keeps one test's browser out of the next.
afterEach(async () => {
  stores.saved.clear();
  await expect.poll(() => findProcesses(folder)).toEqual([]);
});
// The browser goes first, as its profile lies inside the folder. Removal is retried, since files
// there may still be in use for a moment.
afterAll(async () => {
  chrome.dispose();
  stores.close();
  await rm(folder, { recursive: true, maxRetries: 10 });
});

const task = (kind: string, more = {}) => ({ id: kind, kind, package: 'com.example.tide', ...more });
const testers = task('testers', { testers: ['a@example.com', 'b@example.com'], countries: ['ID'] });

interface Meddling {
  /** Before each script that a task runs in the page. */
  before?(page: ConsolePage, script: string): Promise<unknown>;
  packCode?: string;
  limitMs?: number;
}

/** A round with the real worker; answers how each task ended. */
async function runRound(tasks: ReleaseTask[], { before, packCode = code, limitMs }: Meddling = {}) {
  const reports: object[] = [];
  await createOwnTaskRunner({
    cloud: {
      ownReleaseActions: async () => ({ tasks }),
      reportOwnReleaseAction: async (_id, one) => void reports.push(one),
    },
    openConsole: (onStatus) => openDeveloperConsole(chrome, onStatus),
    runTask(page, input, onStep) {
      const js = async (script: string) => {
        await before?.(page, script);
        return page.js(script);
      };
      // Only `js` is replaced, so each page script of the worker passes through `before` first,
      // while navigation and closing act on the real page.
      return runPlayTask({ ...page, js }, input, { packCode: async () => packCode, onStep, limitMs });
    },
    onStatus() {},
  }).kick();
  return { reports, ends: reports.filter((one) => 'status' in one) };
}

test('every kind of task is entered into the console, word for word', async () => {
  // Holds what quoting tends to break: a line break at the start, which HTML drops in a textarea,
  // a closing tag, quotes, backticks and a backslash before a newline.
  const description = '\n潮汐 "high" </textarea> `low` \\\nsecond line';
  const { reports, ends } = await runRound([
    testers,
    task('setup', { listing: { title: 'Tide', description }, content: { ads: 'no' } }),
    task('review', { countries: ['ID', 'SG'] }),
    task('prod_access', { answers: { value: 'Tides' } }),
    task('grant_app', { serviceAccountEmail: 'robot@example.com' }),
    task('audit'),
  ]);
  expect(ends).toMatchObject(Array(6).fill({ status: 'verified' }));
  expect(reports.slice(0, 4)).toEqual(
    ['open', 'countries', 'list', 'verify'].map((step) => ({ progress: { step } })),
  );
  expect(Object.fromEntries(stores.saved)).toMatchObject({
    'com.example.tide/testers': { testers: 'a@example.com\nb@example.com', countries: 'ID' },
    'com.example.tide/setup': { description, ads: 'no' },
    'com.example.tide/review': { countries: 'ID\nSG' },
    'com.example.tide/prod_access': { value: 'Tides' },
  });
});

test('a console that is closed ends its task, and the next task opens another', async () => {
  const before = async (page: ConsolePage, script: string) =>
    script.includes('a@example.com') && page.close();
  expect((await runRound([testers, task('audit')], { before })).ends).toMatchObject([
    { status: 'failed', error: appText('play.windowClosed', { suffix: appText('play.notFinished') }) },
    { status: 'verified' },
  ]);
});

test('a browser that dies ends its task too', async () => {
  async function before() {
    // Chrome's helper processes carry `--type=` in their command line, so the one without it is
    // the browser itself.
    const driven = (await findProcesses(folder)).find(({ command }) => !command.includes('--type='));
    if (driven) process.kill(driven.pid, 'SIGKILL');
  }
  expect((await runRound([testers], { before })).ends).toEqual([
    { status: 'failed', error: appText('play.windowClosed', { suffix: appText('play.notFinished') }) },
  ]);
});

test('a sign-out in the middle is told as one', async () => {
  const before = async (_page: ConsolePage, script: string) =>
    script.includes('a@example.com') && stores.signOut();
  const { ends } = await runRound([testers], { before });
  // Signs in again before the checks, so that a failed check doesn't leave the later tests signed
  // out.
  await signIn();
  expect(ends).toEqual([{ status: 'failed', error: expect.stringContaining('Sign in to Google again') }]);
  expect(stores.saved.size).toBe(0);
});

test.each([
  ['its thread', 'for (;;);'],
  ['the page', `execute("function run() { Application().execute(0, { javascript: 'for (;;);' }) }")`],
])('a script that hangs in %s is stopped', async (_where, hang) => {
  // The assignment added at the end wins over the pack's own export. The limit of 1500 ms rounds
  // to 0 minutes in the message.
  const packCode = `${code}\nmodule.exports.runReleaseAction = () => { ${hang} };`;
  expect((await runRound([testers], { packCode, limitMs: 1500 })).ends).toEqual([
    { status: 'failed', error: appText('play.taskTooLong', { minutes: 0 }) },
  ]);
});

test('the scripts touch no console but the stand-in, and their browser reaches nothing else', async () => {
  const seen = new Set<string>();
  async function before(page: ConsolePage) {
    // Takes the mark away before each script, so the scripts have to refuse by themselves; `seen`
    // then shows that they didn't leave the app list.
    await page.js(`delete ${pageName}`);
    seen.add(await page.js('location.pathname'));
  }
  expect((await runRound([testers], { before })).ends).toEqual([
    { status: 'failed', error: expect.stringContaining('never act in a real one') },
  ]);
  expect([...seen]).toEqual([expect.stringMatching(/app-list$/)]);

  // This page has a form but no mark, so a script that skipped the check would find something to
  // act on.
  const page = await chrome.open('data:text/html,<form></form>');
  for (const script of [
    scripts.jsFill('a', 'b'),
    scripts.JS_CREATE,
    scripts.JS_ASC_CREATE,
    scripts.jsPrivacyFill('1', []),
  ])
    await answerOf(page, script).toContain('never act in a real one');
  // Any browser without the rules finds this name by itself.
  await page.goto('http://elsewhere.localhost/');
  // The browser first names the error, and then what it has found out about its network.
  await answerOf(page, 'document.body.textContent').toMatch(/ERR_NAME_NOT_RESOLVED|DNS_PROBE_/);
  await page.close();
});

test("an app is created once, and the console's refusal is told apart", async () => {
  const app = { appName: 'Tide', package: 'com.example.tide', defaultLocale: 'id' } as const;
  // A quarter of each pause: the 30 tries for the form then spend 7.5 seconds on waiting instead
  // of 30.
  const create = () =>
    createPlayApp(
      chrome,
      scripts,
      app,
      () => {},
      (ms) => sleep(ms / 4),
    );
  expect(await create()).toMatch(/^\d+$/);
  await expect(create()).rejects.toThrow(new PlayCreateError('com.example.tide is already in use'));
});

test('a page opens while the last one closes, and while the browser leaves', async () => {
  const first = await chrome.open(playSignInUrl());
  // Both calls start in the same turn, so the new page is asked for while the only other one is
  // going away.
  const [second] = await Promise.all([chrome.open(playSignInUrl()), first.close()]);
  await answerOf(second, pageName).toBe('sign-in');
  await second.close();
  await new Promise(setImmediate);
  const third = await chrome.open(playSignInUrl());
  await answerOf(third, pageName).toBe('sign-in');
  await third.close();
});
