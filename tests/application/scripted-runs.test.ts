import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { replaceFile } from '../../common/files/writing/replace-file.ts';
import type { ModelAnswer } from '../../dev/cloud/control/client.ts';
import { startTestCloud } from '../../dev/cloud/control/test-cloud.fixture.ts';
import { calling } from '../support/agent.ts';
import { type Computer, makeComputer } from '../support/machine/computer.ts';
import { storeApp } from '../support/products/stored-app.ts';
import { withWebsitePackages } from '../support/products/website-packages.ts';

// One computer, whose keyring keeps the first run's sign-in for the runs that have none of their own.
const { cloud, control } = await startTestCloud();
let computer: Computer;
let code = '';
withWebsitePackages(async () => {
  computer = await makeComputer({ keyring: true });
  await storeApp(join(computer.home, 'projects'));
  const { access_token: a, refresh_token: r, expires_at: e, user } = await control.signIn();
  code = `TOVA1.${Buffer.from(JSON.stringify({ a, r, e, m: user.email })).toString('base64url')}`;
});

const folderOf = (tag: string) => join(computer.home, 'pictures', tag);
const out = (tag: string) => join(folderOf(tag), 'window.png');
const saying = (...answers: ModelAnswer[]) => control.model({ when: { kind: 'system' }, answers });

async function start(tag: string, asked: Record<string, string>, onLine?: (line: string) => void) {
  await mkdir(folderOf(tag), { recursive: true });
  const env = Object.fromEntries(
    Object.entries(asked).map(([name, value]) => [`VELMORA_SMOKE_${name}`, value]),
  );
  const lines: string[] = [];
  const { code: exitCode } = await computer.launch({
    env: { ...env, VELMORA_CLOUD_URL: cloud.url },
    onLine(line) {
      lines.push(line);
      onLine?.(line);
    },
  }).done;
  return { exitCode, lines, log: lines.join('\n') };
}

/** Fails on a step that did not come about, which the run itself only logs. */
async function runs(...run: Parameters<typeof start>) {
  const [tag] = run;
  const { exitCode, lines, log } = await start(...run);
  const own = lines.filter((line) => line.startsWith(`[${tag}`));
  expect(
    own.filter((line) => / (false|null)$| failed /.test(line)),
    log,
  ).toEqual([]);
  expect([own.at(-1), exitCode], log).toEqual([`[${tag}] ok`, 0]);
  expect(log).not.toContain(code);
  expect(log).not.toContain(cloud.url);
  return {
    log,
    pictures: (await readdir(folderOf(tag))).map((name) => name.replace(/^window|\.png$/g, '')).sort(),
  };
}

test('the clicking run shows every dialog', async () => {
  // A key of one's own opens the workspace to somebody who isn't signed in.
  const keyFile = join(computer.home, '.config/velmora-local/deepseek.env');
  onTestFinished(() => rm(keyFile));
  await replaceFile(keyFile, 'DEEPSEEK_API_KEY=unused\n');
  const { pictures } = await runs('modal', { MODAL: out('modal') });
  expect(pictures.join(' ')).toBe('-app -app-advanced -login -manage -model -register -web -web-advanced');
});

test('the panel run signs in and opens the board of an app', async () => {
  const { log, pictures } = await runs('panel', { PUBLISH: code, PANEL: 'Tid', OUT: out('panel') });
  expect(log).toMatch(/store text ".*platform-hosted account/);
  expect(pictures).toEqual(['-build', '-store', '-store2']);
});

test('the tour meets the welcome and three hints', async () => {
  // These two come by the clock, and would take the place of the others.
  const flags = { welcomed: false, hints: { profile: true, queue: true } };
  await writeFile(join(computer.userData, 'onboarding.json'), JSON.stringify(flags));
  const note = (content: string) => calling('write_file', { path: 'NOTES.md', content });
  await saying(
    { text: ['Looking.', { hold: 'preview' }], ...note('One\n') },
    { text: ['Done.', { hold: 'tools' }] },
    note('Two\n'),
    { text: 'Done again.' },
  );
  // The turn goes on only once a hint was seen: the next would replace it, and the turn's end would take its anchor.
  const released: Promise<unknown>[] = [];
  const { log, pictures } = await runs('ui', { UI: folderOf('ui') }, (line) => {
    const seen = /\] hint (preview|tools)/.exec(line)?.[1];
    if (seen) released.push(control.release(seen));
  });
  await Promise.all(released);
  expect(log).toContain('click start');
  expect(pictures).toHaveLength(6);
});

test('the chat flow sends its messages and takes the last one back', async () => {
  const content = 'export default function HomePage() {\n  return <h1>Fridays</h1>;\n}\n';
  await saying(
    { error: { status: 400, message: 'Out of words' } },
    { text: 'Noted too.' },
    calling('write_file', { path: 'src/app/page.tsx', content }),
  );
  await control.model({ when: { kind: 'system' }, answers: [{ text: 'Changed.' }], repeat: true });
  const asked = { FLOW: 'A choir', FLOWS: '["With songs"]', FLOW2: 'On Fridays', LANGS: 'en , fr, id' };
  const { log } = await runs('flow', asked);
  expect(log).toMatch(/reply "Noted too\.".*page changed back: true.*turn: On Fridays.*body ".*With songs/s);
  expect((await control.telemetry()).errors).toMatchObject([
    { source: 'desktop-main', context: { kind: 'session', projectId: expect.any(String) } },
  ]);
  const projects: unknown[] = JSON.parse(await readFile(join(computer.home, 'projects/index.json'), 'utf8'));
  expect(projects).toContainEqual(
    expect.objectContaining({ languages: ['en', 'id'], defaultLanguage: 'en' }),
  );
});

test('the inspiration run sends an idea with all references but the first', async () => {
  await saying({ text: 'Noted.' });
  const { log, pictures } = await runs('inspire', {
    PUBLISH: code,
    INSPIRE: 'coffee',
    OUT: out('inspire'),
  });
  const [first, second] = [...log.matchAll(/"name":"(.*?)"/g)].map(([, name]) => name ?? '');
  const sent = /prompt sent (.*)/.exec(log)?.[1];
  expect([sent?.includes(first ?? ''), sent?.includes(second ?? '?')]).toEqual([false, true]);
  expect(pictures).toEqual(['-cards', '-loading', '-sent']);
});

test('the publish run brings a website online with a database', async () => {
  await control.settings({ buildSites: false });
  await saying({ text: 'As it is.' });
  const { log } = await runs('pub', { PUBLISH: code, OUT: out('pub') });
  expect(log).toMatch(
    /deployment ready .*db active keys DATABASE_URL.*"schemaSynced":true.*panel text ".*http/s,
  );
  // What wasn't sent before the end waits for the next start.
  const waiting = await readFile(join(computer.userData, 'behavior-queue.json'), 'utf8').catch(() => '[]');
  expect([...(await control.telemetry()).events, ...JSON.parse(waiting)]).toContainEqual(
    expect.objectContaining({ name: 'publish.web', props: { ok: true, backend: false, mode: 'web' } }),
  );
});

test('a step that throws ends the application with 1', async () => {
  const { exitCode, log } = await start('flow', { FLOW: 'An app', FROMWEB: 'missing:shell' });
  expect([exitCode, log]).toEqual([
    1,
    expect.stringContaining('[flow] failed Error: VELMORA_SMOKE_FROMWEB 指向'),
  ]);
  await expect.poll(() => computer.running()).toEqual([]);
});
