import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { chmod, mkdir, mkdtemp, readdir, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { homedir, tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { runProgram } from '../common/processes/run-program.ts';
import { applicationBundle } from './application/applications-folder.ts';
import { foldersFromRegistry, foldersFromUserDirs } from './application/folders.ts';
import { languagesFromEnvironment, languageTags } from './application/languages.ts';
import { appletCommands, desktopEntry, registryCommands } from './application/url-scheme.ts';

const module = import.meta.resolve('./application/create-application.ts');

const started: ChildProcess[] = [];
let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'tova-application-'));
});
afterAll(async () => {
  for (const child of started) child.kill('SIGKILL');
  await rm(folder, { recursive: true, force: true });
});

const environment = (extra: NodeJS.ProcessEnv = {}): NodeJS.ProcessEnv => ({
  PATH: process.env.PATH,
  HOME: folder,
  TMPDIR: folder,
  LANG: 'C.UTF-8',
  ...extra,
});

/** Runs `script` in a process of its own, where `app` is an application; hands over its lines. */
function start(script: string, args: string[] = [], env = environment()) {
  const options = { name: 'Tova', version: '1.0.0', packaged: false, userData: join(folder, 'data') };
  const code = `import { createApplication } from ${JSON.stringify(module)};
    const app = createApplication(${JSON.stringify(options)});
    const say = (...words) => console.log(...words);
    ${script}`;
  const child = spawn(process.execPath, ['--input-type=module', '-e', code, 'start.ts', ...args], {
    env,
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  started.push(child);
  let output = '';
  child.stdout.setEncoding('utf8').on('data', (text) => {
    output += text;
  });
  const ended = new Promise<{ code: number | null; output: string }>((done) => {
    child.on('close', (exitCode) => done({ code: exitCode, output }));
  });
  const says = (text: string) => expect.poll(() => output, { interval: 10 }).toContain(text);
  return { child, ended, says };
}

const claim = `app.onQuit('will', () => say('bye'));
  const first = await app.claim((args) => say('given', ...args));
  say(first ? 'first' : 'second');`;

test('a second start hands its arguments over; a dead one is replaced by exactly one of many', async () => {
  const first = start(claim);
  await first.says('first');
  const second = await start(claim, ['velmora://open', 'a b']).ended;
  expect(second).toEqual({ code: 0, output: 'second\n' });
  await first.says('given velmora://open a b');
  expect(existsSync(join(folder, 'data'))).toBe(false);

  first.child.kill('SIGKILL');
  await first.ended;
  const crowd = Array.from({ length: 5 }, (_, index) => start(claim, [`start-${index}`]));
  const winner = await Promise.any(
    crowd.map(async (one) => {
      await one.says('first');
      return one;
    }),
  );
  const others = await Promise.all(crowd.filter((one) => one !== winner).map((one) => one.ended));
  expect(others.map(({ output }) => output)).toEqual(Array(4).fill('second\n'));
  for (const [index, one] of crowd.entries()) if (one !== winner) await winner.says(`given start-${index}`);
  winner.child.kill('SIGTERM');
  const { code, output } = await winner.ended;
  expect(output.match(/given/g)).toHaveLength(4);
  // There no program hears that it is to end.
  if (process.platform === 'win32') return;
  expect(code).toBe(0);
  expect(output.endsWith('bye\n')).toBe(true);
  const left = (await readdir(folder)).filter((name) => name.startsWith('tova-'));
  expect(await readdir(join(folder, left[0] ?? ''))).toEqual([]);
});

test.skipIf(process.platform === 'win32')(
  'starts find each other where others have taken the place',
  async () => {
    const home = join(folder, 'taken');
    const place = join(home, `tova-${userInfo().uid}`);
    await mkdir(place, { recursive: true });
    await chmod(place, 0o777);
    const env = environment({ HOME: home, TMPDIR: home });
    await start(claim, [], env).says('first');
    expect(await readdir(place)).toEqual([]);
    await rm(place, { recursive: true });
    expect((await start(claim, [], env).ended).output).toBe('second\n');
  },
);

test('quits through all hooks in order, waiting for none', async () => {
  const { code, output } = await start(`
    app.onQuit('will', () => say('will 1'));
    app.onQuit('before', () => { say('before 1'); app.quit(9); });
    app.onQuit('before', () => { throw new Error('expected by the test'); });
    app.onQuit('before', async () => { say('before 3'); await 0; say('never'); });
    app.onQuit('will', () => say('will 2'));
    app.quit(3);`).ended;
  expect(output.split('\n')).toEqual(['before 1', 'before 3', 'will 1', 'will 2', '']);
  expect(code).toBe(3);
});

describe.runIf(process.platform === 'linux')('the address scheme', () => {
  test.each(['plain', 'with blank'])(
    'xdg-open and the desktop reach a program in a %s folder',
    async (name) => {
      const home = join(folder, `home-${name.length}`);
      const program = join(folder, name, 'open-it');
      const opened = join(folder, name, 'opened');
      await mkdir(join(folder, name), { recursive: true });
      await writeFile(program, `#!/bin/sh\nprintf '%s|' "$@" > "${opened}"\n`);
      await chmod(program, 0o755);
      const env = environment({ HOME: home, XDG_CONFIG_HOME: join(home, 'settings'), DISPLAY: ':99' });
      const register = `await app.registerScheme('velmora', [${JSON.stringify(program)}, '--link']);`;

      expect((await start(register, [], env).ended).code).toBe(0);
      const entry = join(home, '.local/share/applications/tova-velmora.desktop');
      const written = (await stat(entry)).mtimeMs;
      expect((await start(register, [], env).ended).code).toBe(0);
      expect((await stat(entry)).mtimeMs).toBe(written);

      // Outside the big desktops xdg-open reads the entry itself and can't cope with quotes.
      const openers = name === 'plain' ? [['xdg-open'], ['gio', 'open']] : [['gio', 'open']];
      for (const [opener = '', ...args] of openers) {
        await rm(opened, { force: true });
        await runProgram(opener, [...args, 'velmora://auth#a=1&b=%20'], { env });
        await expect
          .poll(() => readFile(opened, 'utf8'), { message: opener })
          .toBe('--link|velmora://auth#a=1&b=%20|');
      }
    },
  );
});

test('what the other systems are asked for the scheme', () => {
  const entry = {
    name: 'Tova',
    scheme: 'velmora',
    command: ['C:\\Program Files\\node.exe', 'C:\\t\\start.ts'],
  };
  expect(registryCommands(entry).map(({ args }) => args.join(' '))).toEqual([
    '/d /c chcp 65001 >nul & reg query HKCU\\Software\\Classes\\velmora\\shell\\open\\command /ve',
    'add HKCU\\Software\\Classes\\velmora /ve /d URL:Tova /f',
    'add HKCU\\Software\\Classes\\velmora /v URL Protocol /d  /f',
    'add HKCU\\Software\\Classes\\velmora\\shell\\open\\command /ve /d "C:\\Program Files\\node.exe" "C:\\t\\start.ts" "%1" /f',
  ]);
  expect(desktopEntry({ ...entry, command: ['/a b/$x"\\', '50%'] })).toContain(
    'Exec="/a b/\\\\$x\\\\"\\\\\\\\" 50%% %u\n',
  );
  expect(appletCommands({ ...entry, command: ['/a b/"x\\'] }, '/Link.app')[0]).toContain(
    String.raw`do shell script quoted form of "/a b/\"x\\" & " " & quoted form of theAddress & " >/dev/null 2>&1 &"`,
  );
});

test.each([
  [{ LANG: 'zh_CN.UTF-8' }, ['zh-CN']],
  [{ LANGUAGE: 'id:en_GB:id', LANG: 'en_US.UTF-8' }, ['id', 'en-GB', 'en-US']],
  [{ LC_ALL: 'C', LANGUAGE: 'zh_CN', LANG: 'zh_CN' }, []],
  [{ LC_MESSAGES: 'sr_RS@latin', LANG: 'en_US' }, ['sr-RS']],
])('languages of %j', (env, tags) => {
  expect(languagesFromEnvironment(env)).toEqual(tags);
});

test('languages and folders as macOS, Windows and Linux tell them', () => {
  expect(languageTags('(\n    "zh-Hans-CN",\n    "en-US",\n    id\n)\n')).toEqual([
    'zh-Hans-CN',
    'en-US',
    'id',
  ]);
  const registry =
    '\r\nHKEY_CURRENT_USER\\Control Panel\r\n    Languages    REG_MULTI_SZ    zh-Hans-CN\\0en-US\r\n\r\n';
  expect(languageTags(registry)).toEqual(['zh-Hans-CN', 'en-US']);

  const shell = `
    Desktop    REG_EXPAND_SZ    %USERPROFILE%\\OneDrive\\My Desktop\r
    {374DE290-123F-4565-9164-39C4925E467B}    REG_EXPAND_SZ    D:\\Got\r\n`;
  expect(foldersFromRegistry(shell, { USERPROFILE: 'C:\\Users\\a' })).toEqual({
    desktop: 'C:\\Users\\a\\OneDrive\\My Desktop',
    downloads: 'D:\\Got',
  });
  const dirs = '# XDG_DESKTOP_DIR="/no"\nXDG_DESKTOP_DIR="$HOME/桌面"\nXDG_DOWNLOAD_DIR="/big disk/got"\n';
  expect(foldersFromUserDirs(dirs, '/home/a')).toEqual({
    desktop: '/home/a/桌面',
    downloads: '/big disk/got',
  });
  expect(applicationBundle('/Volumes/Tova/Tova.app/Contents/Resources/app')).toEqual({
    path: '/Volumes/Tova/Tova.app',
    inApplicationsFolder: false,
  });
  expect(applicationBundle(`${homedir()}/Applications/Tova.app/Contents/x`)?.inApplicationsFolder).toBe(true);
});
