import { mkdtemp, symlink } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { writeFiles } from '../../projects/projects.fixture.ts';
import { codeMapChanges, codeMapLine, formatCodeMap, scanCodeMap } from './code-map.ts';
import { LiveState } from './live-state.ts';
import { addPendingNote, takePendingNotes } from './pending-notes.ts';

test.each([
  ['export default async function Page() {}\nexport function* ids() {}', 'a(2 行):Page, ids'],
  ['export default function () {}\nexport type Id = 1\n  export const inner = 1', 'a(3 行):Id, default'],
  [
    [...'abcdefghijklm'].map((name) => `export let ${name}`).join('\n'),
    'a(13 行):a, b, c, d, e, f, g, h, i, j, k, l 等 13 个',
  ],
  ['const a = 1', 'a(1 行)'],
])('the code map names the exports of %j', (text, line) => {
  expect(codeMapLine('a', text)).toBe(line);
});

test('the code map says what it leaves out, and what is gone', () => {
  const map = new Map([...'abc'].map((path) => [path, `${path}(1 行)`]));
  expect(formatCodeMap(map, 14)).toContain('b(1 行)\n…还有 1 个');
  expect(codeMapChanges(map, new Map([...map].slice(1)))).toMatch(/:\na\(已删除\)\n$/);
});

test('the code map tells nothing of a file that a link leads to', async () => {
  const dir = await writeFiles(await mkdtemp(join(tmpdir(), 'tova-map-')), {
    'other.ts': 'a',
    'project/own.ts': 'a',
  });
  await symlink('../other.ts', join(dir, 'project/linked.ts'));
  expect([...(await scanCodeMap(join(dir, 'project'))).keys()]).toEqual(['own.ts']);
});

test('the live state is told whole in a new epoch, else by its changes', () => {
  const live = new LiveState();
  const cloud = { loggedIn: true, publishedUrl: null, publishedAt: null };
  const lines = (tasks: string, epoch: number) =>
    live.note({ tasks, cloud }, epoch, false).match(/^(线上|任务清单:无|任务清单)/gm);
  expect([lines('- [ ] a', 0), lines('- [ ] a', 0), lines('', 0), lines('', 1)]).toEqual([
    ['线上', '任务清单'],
    null,
    ['任务清单:无'],
    ['线上'],
  ]);
});

test('of notes that come at once the ten newest are told, once', async () => {
  const dir = await mkdtemp(join(tmpdir(), 'tova-notes-'));
  const notes = [...'abcdefghijk'];
  await Promise.all(notes.map((note) => addPendingNote(dir, note)));
  expect([await takePendingNotes(dir), await takePendingNotes(dir)]).toEqual([notes.slice(1), []]);
});
