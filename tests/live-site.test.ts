import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { ModelAnswer } from '../dev/cloud/control/client.ts';
import type { VelmoraBridge } from '../shared/bridge/index.ts';
import type { ProjectRecord } from '../shared/records/project.ts';
import { bridgeOf, brief, calling, signIn } from './support/agent.ts';
import { type RunningTova, startTova } from './support/start-tova.ts';
import { withWebsitePackages } from './support/website-packages.ts';

let tova: RunningTova;
let bridge: VelmoraBridge;
let shed: ProjectRecord;
let address = '';

withWebsitePackages(async () => {
  tova = await startTova({ env: { CLOUD_SECRET: 'of-the-cloud' } });
  bridge = bridgeOf(tova.page);
  await signIn(tova);
  shed = await bridge.createProject('Tool shed', 'web');
});

async function say(text: string, ...answers: ModelAnswer[]) {
  await tova.cloud.reset();
  await tova.cloud.model({ when: { kind: 'system' }, answers });
  return (await bridge.chatSend(shed.id, text)).reply;
}
const textAt = async (url: string, init?: RequestInit) => (await fetch(url, init)).text();

const route = 'src/app/api/tools/route.ts';
const files = Object.entries({
  'src/db/schema.ts': `import { pgTable, text } from "drizzle-orm/pg-core";
export const tools = pgTable("tools", { name: text("name").primaryKey() });
`,
  [route]: `import { eq } from "drizzle-orm";
import { db } from "../../../db";
import { tools } from "../../../db/schema";

export async function GET(request: Request) {
  const name = new URL(request.url).searchParams.get("name") ?? "";
  const found = await db().select().from(tools).where(eq(tools.name, name));
  return Response.json({ found, key: process.env.SHED_KEY, foreign: process.env.CLOUD_SECRET });
}

export async function POST(request: Request) {
  const name = await request.text();
  const added = db().transaction((inside) => inside.insert(tools).values({ name }));
  return new Response(await added.then(() => "added", () => "refused"));
}
`,
}).map(([path, content]) => ({ path, content }));

test('the agent gets a database, and a row written in the preview shows on the live site', async () => {
  await expect(bridge.publishStart(shed.id)).rejects.toThrow('Nothing has been built');
  await say('a site to borrow tools', calling('save_brief', { ...brief, status: 'draft' }), {
    text: 'Right?',
  });
  await say(
    'yes',
    calling('save_brief', { ...brief, status: 'confirmed' }),
    calling('enable_database', { reason: 'To keep the tools' }),
    calling('write_files', { files }),
    calling('run_command', { command: 'pnpm', args: ['db:push'] }),
    { text: 'Done.' },
  );
  const preview = `${(await bridge.previewStart(shed.id)).url?.replace(/\/$/, '')}/api/tools`;
  const names = Array.from({ length: 20 }, (_, place) => `saw-${place}`);
  const add = (url: string, body: string) => textAt(url, { method: 'POST', body });
  expect(new Set(await Promise.all(names.map((name) => add(preview, name))))).toEqual(new Set(['added']));

  await bridge.cloudEnvSet(shed.id, { SHED_KEY: 'key-of-the-shed' });
  const { deployment, detail } = await bridge.publishStart(shed.id);
  expect(deployment.error).toBeUndefined();
  address = detail.app.published_url ?? '';
  expect(await textAt(address)).toContain('Tool shed');

  // Readers and failing writers at once: each gets the answer to its own statement.
  const read = async (name: string) => JSON.parse(await textAt(`${address}/api/tools?name=${name}`));
  expect(await Promise.all(names.flatMap((name) => [read(name), add(`${address}/api/tools`, name)]))).toEqual(
    names.flatMap((name) => [{ found: [{ name }], key: 'key-of-the-shed' }, 'refused']),
  );
  expect((await bridge.cloudAppGet(shed.id))?.local).toMatchObject({ database: true, changed: false });
}, 300_000);

test('a build that fails says why, shows no variable, and leaves the live site as it was', async () => {
  const failing = 'throw new Error("no shed for " + process.env.SHED_KEY);';
  await writeFile(join(shed.dir, route), `${await readFile(join(shed.dir, route), 'utf8')}${failing}\n`);
  const { deployment } = await bridge.publishStart(shed.id);
  expect(deployment).toMatchObject({ status: 'failed', error: expect.stringContaining('no shed for ***') });
  const log = await textAt(deployment.log_url ?? '');
  expect(log).toContain('no shed for ***');
  expect(log + tova.log()).not.toContain('key-of-the-shed');
  expect(await textAt(`${address}/api/tools?name=saw-1`)).toContain('saw-1');
  expect((await bridge.cloudAppGet(shed.id))?.local).toMatchObject({ changed: true, changedList: [route] });
}, 300_000);

test('site and database end with a crash, and are back at the next start', async () => {
  await tova.crash();
  const isReached = () => textAt(address).then(Boolean, () => false);
  await expect.poll(isReached, { timeout: 30_000 }).toBe(false);
  tova = await startTova({ computer: tova.computer });
  expect(await textAt(`${address}/api/tools?name=saw-19`)).toContain('saw-19');
}, 120_000);
