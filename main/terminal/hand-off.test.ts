import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { runProgram } from '../../common/processes/run-program.ts';
import type { ProjectRecord } from '../../shared/records/project.ts';
import { claudeProjectContext } from './claude-context.ts';
import { makeHandOff } from './hand-off.ts';
import { claudeUiGuide } from './ui-guide.ts';

let home: string;
let app: ProjectRecord;
const settings = () => readFile(join(home, '.claude.json'), 'utf8').then(JSON.parse);

beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), 'tova-terminal-'));
  const [dir, tools] = [join(home, "Ann's $(app)"), join(home, '.local/bin')];
  await Promise.all([dir, tools].map((folder) => mkdir(folder, { recursive: true })));
  const tellsItsWords = `#!${process.execPath}\nconsole.log(JSON.stringify([process.cwd(), ...process.argv.slice(2)]))`;
  await writeFile(join(tools, 'claude'), tellsItsWords, { mode: 0o755 });
  await writeFile(
    join(home, '.claude.json'),
    JSON.stringify({ theme: 'dark', projects: { [dir]: { seen: 1 } } }),
  );
  const name = "Shed'; touch hacked; '\u0003\r";
  app = {
    id: 'a',
    name,
    slug: 'a',
    kind: 'mobile',
    template: 'mobile-expo',
    dir,
    createdAt: '',
    updatedAt: '',
  };
});
afterEach(() => rm(home, { recursive: true }));

/** Runs the line that Terminal would get in a real shell, and answers the agent's folder and arguments. */
async function open(record: ProjectRecord, options = {}, website?: ProjectRecord): Promise<string[]> {
  const words: string[] = [];
  const run: typeof runProgram = (_osascript, args) =>
    runProgram('/bin/sh', ['-c', args.at(-1) ?? ''], {
      env: { PATH: join(home, '.local/bin') },
      onLine: (line) => words.push(...JSON.parse(line)),
    });
  const context = await claudeProjectContext(record, async () => website);
  await makeHandOff(home, { platform: 'darwin', run }).openClaudeInTerminal(record, context, options);
  return words;
}

test.skipIf(process.platform === 'win32')(
  'names reach the agent as words, and its session goes on',
  async () => {
    const first = await open(app, { mode: 'edits' });
    expect(first).toEqual([
      expect.stringContaining("Ann's $(app)"),
      ...['--permission-mode', 'acceptEdits', '--append-system-prompt'],
      expect.stringContaining(`"Shed'; touch hacked; '  "`),
      expect.stringContaining('Do not change any code yet'),
    ]);
    expect(await settings()).toEqual({
      theme: 'dark',
      projects: { [app.dir]: { seen: 1, hasTrustDialogAccepted: true } },
    });

    const sessions = join(home, '.claude/projects', app.dir.replace(/[^a-z0-9]/gi, '-'));
    await mkdir(sessions, { recursive: true });
    await writeFile(join(sessions, 'one.jsonl'), '');
    expect((await open(app, { mode: 'constructor' })).slice(1, -1)).toEqual([
      '--continue',
      '--append-system-prompt',
    ]);
    expect(await open(app, { fresh: true })).not.toContain('--continue');
  },
);

test.skipIf(process.platform === 'win32')(
  'a website may be read while it exists; its app is not trusted unasked',
  async () => {
    const fromWeb: ProjectRecord = {
      ...app,
      source: { kind: 'web', projectId: 'w', projectName: 'Site', strategy: 'native' },
    };
    const words = await open(fromWeb, {}, { ...app, dir: home });
    expect(words.slice(1, 3)).toEqual(['--settings', `{"permissions":{"deny":["Edit(/${home}/**)"]}}`]);
    expect(words.slice(-2)).toEqual(['--add-dir', home]);
    const without = await open(fromWeb, {}, { ...app, dir: join(home, 'gone') });
    expect(without.join(' ')).not.toMatch(/--settings|--add-dir|source code is at/);
    expect((await settings()).projects[app.dir]).toEqual({ seen: 1 });
  },
);

test('other systems have no hand-off', async () => {
  const handOff = makeHandOff(home, { platform: 'win32' });
  await expect(handOff.openClaudeInTerminal(app, { what: '', ui: '' })).rejects.toThrow(
    'CLAUDE_CODE_MISSING',
  );
});

test.each(['web', 'app'] as const)(
  'the guide to the window knows the name of all it points at (%s)',
  (side) => {
    expect(claudeUiGuide(side)).toContain('"产品管理"');
    expect(claudeUiGuide(side)).not.toMatch(/"[a-z]+(?:\.\w+)+"/);
  },
);
