import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { temporaryFolder } from '../../../desktop/windows/testing.ts';
import { makeSimulator, type RunTool } from './simulator.ts';

const [first, second] = ['11111111-AAAA-4AAA-8AAA-AAAAAAAAAAAA', '22222222-BBBB-4BBB-8BBB-BBBBBBBBBBBB'];
const listOf = (...devices: object[]) => JSON.stringify({ devices: { 'iOS-18': devices } });
const phones = listOf(
  { name: 'iPhone 16', udid: first, state: 'Booted' },
  { name: 'iPhone SE', udid: second, state: 'Shutdown' },
);

let folder: Awaited<ReturnType<typeof temporaryFolder>>;
beforeAll(async () => {
  folder = await temporaryFolder();
  for (const path of [
    'dev/Frameworks/React.framework',
    'whole/React.framework',
    'Applications/Simulator.app',
  ]) {
    await mkdir(join(folder.path, path), { recursive: true });
  }
  await writeFile(join(folder.path, 'whole/main.jsbundle'), '');
});
afterAll(() => folder.remove());

/** The second phone has the app in this folder. */
function onMac(list: string, app?: string) {
  const calls: string[] = [];
  const run: RunTool = async (program, args) => {
    calls.push(args.join(' '));
    if (program.endsWith('xcode-select')) return `${folder.path}\n`;
    if (args[1] === 'list') return list;
    if (args[1] === 'launch' || (app && args[2] === second)) return `${join(folder.path, app ?? '')}\n`;
    throw new Error('An error was encountered processing the command');
  };
  return { calls, ...makeSimulator({ platform: 'darwin', run }) };
}

test.each([
  ['xcrun: error', undefined, 'noXcode', []],
  [listOf({ name: 'iPad Air', udid: first }), undefined, 'noDevice', []],
  [phones, undefined, 'noApp', [first, second]],
  [phones, 'dev', 'devBuild', [second, first]],
  [phones, 'whole', null, [second, first]],
])('the state of the simulators (%#)', async (list, app, problem, order) => {
  const status = await onMac(list, app).status('com.example.shed');
  expect([status.problem, status.devices.map(({ udid }) => udid)]).toEqual([problem, order]);
});

test('a running device is shown and gets the app; no tool sees a wrong identifier', async () => {
  const { open, capture, calls } = onMac(phones);
  await expect(open('../x', 'com.example.shed')).rejects.toMatchObject({ code: 'sim.badIds' });
  await expect(open(first, '--help')).rejects.toMatchObject({ code: 'sim.badIds' });
  await expect(capture('a/b')).rejects.toMatchObject({ code: 'sim.badDevice' });
  expect(calls).toEqual([]);
  expect(await open(first, 'com.example.shed')).toEqual({ window: 'simulator' });
  expect(calls.at(-1)).toBe(`simctl launch ${first} com.example.shed`);
  await expect(capture(first)).rejects.toMatchObject({ code: 'sim.notCaptured' });
});
