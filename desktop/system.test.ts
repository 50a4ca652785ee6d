import { chmod, mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { runProgram } from '../common/processes/run-program.ts';
import { ScriptedAnswers } from './system/answers.ts';
import { clipboardFileCommand } from './system/clipboard.ts';
import { createDesktop } from './system/create-desktop.ts';
import { nativeDialogs } from './system/native-dialogs.ts';
import { pathOpener, programOpener, revealer, urlOpener } from './system/opening.ts';
import type { PageServices, Windows } from './windows.ts';

let folder: string;
let home: string;
let tools: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'tova-system-'));
  home = join(folder, 'home');
  tools = join(folder, 'tools');
  for (const path of [join(home, '.cache'), join(home, '.local/share'), join(folder, 'run'), tools]) {
    await mkdir(path, { recursive: true, mode: 0o700 });
  }
});
beforeEach(() => rm(join(folder, 'opened'), { force: true }));
afterAll(() => rm(folder, { recursive: true, force: true }));

/** Puts a program of this name first on the path. */
async function standIn(name: string, script: string): Promise<void> {
  await writeFile(join(tools, name), `#!/bin/sh\n${script}\n`);
  await chmod(join(tools, name), 0o755);
}

const environment = () => ({
  PATH: `${tools}:${process.env.PATH}`,
  HOME: home,
  XDG_RUNTIME_DIR: join(folder, 'run'),
});

/** Runs `script` in a process of its own, where `desktop` has no main window; answers what it passed to `say`. */
async function onDesktop(script: string, keyring = false, more = {}): Promise<unknown[]> {
  const file = join(folder, 'run.mts');
  await writeFile(
    file,
    `import { createDesktop } from ${JSON.stringify(resolve(import.meta.dirname, 'system/create-desktop.ts'))};
    const missing = async () => { throw new Error('no main window'); };
    const services = new Proxy({}, { get: () => missing });
    const desktop = createDesktop({ name: 'Tova', windows: { unseen: false, services } });
    const say = (value) => console.log('> ' + JSON.stringify(value));
    const failure = (promise) => promise.then(() => 'no failure', (error) => error.message);
    ${script}`,
  );
  const unlock = 'printf pw | gnome-keyring-daemon --unlock --components=secrets >/dev/null';
  const [command, ...args] = keyring
    ? ['dbus-run-session', '--', 'sh', '-c', `${unlock}; "$1" "$2"`, 'sh', process.execPath, file]
    : [process.execPath, file];
  const { code, output } = await runProgram(command, args, {
    env: { ...environment(), ...more },
    timeoutMs: 60_000,
  });
  expect(code, output).toBe(0);
  const said = output.split('\n').filter((line) => line.startsWith('> '));
  return said.map((line) => JSON.parse(line.slice(2)));
}

describe.runIf(process.platform === 'linux')('on Linux', () => {
  test('secrets are read again in the next session, and only when unchanged', async () => {
    const [available, secret] = await onDesktop(
      `say(await desktop.secrets.available());
      say(Buffer.from(await desktop.secrets.encrypt('密码 1')).toString('base64'));`,
      true,
    );
    expect(available).toBe(true);
    const again = await onDesktop(
      `const bytes = Buffer.from('${secret}', 'base64');
      say(await desktop.secrets.decrypt(bytes));
      bytes[bytes.length - 1] ^= 1;
      say(await failure(desktop.secrets.decrypt(bytes)));`,
      true,
    );
    expect(again).toEqual(['密码 1', expect.stringContaining('authenticate')]);
  });

  test('without a keyring there are no secrets, and nobody waits', async () => {
    const [available, took, failure] = await onDesktop(
      `const start = Date.now();
      say(await desktop.secrets.available());
      say(Date.now() - start);
      say(await failure(desktop.secrets.encrypt('a')));`,
    );
    expect(available).toBe(false);
    // Asking a session bus that isn't there could take half a minute.
    expect(took).toBeLessThan(10_000);
    expect(failure).toContain('no keyring');
  });

  test.for([
    [{}, 'C.UTF-8'],
    [{ LC_ALL: 'POSIX' }, 'C.UTF-8', 'POSIX'],
    [{ LANG: 'de_DE.UTF-8' }, ''],
    [{ LC_ALL: 'de_DE.ISO-8859-1' }, 'de_DE.UTF-8'],
    [{ LC_ALL: 'id_ID' }, 'C.UTF-8', 'id_ID'],
  ] as const)(
    'started with %j, a program finds every file and speaks the language',
    async ([env, all, language]) => {
      const has = 'case "$LC_ALL$LANG" in C.UTF-8|de_DE.UTF-8) echo UTF-8;; *) echo ANSI_X3.4-1968;; esac';
      await standIn('locale', has);
      await standIn('xdg-open', `echo "$LC_ALL,$LANGUAGE" > "${folder}/opened"`);
      await onDesktop(`await desktop.openUrl('https://example.org/');`, false, env);
      await rm(join(tools, 'locale'));
      expect(await readFile(join(folder, 'opened'), 'utf8')).toBe(`${all},${language ?? ''}\n`);
    },
  );

  test('opens, reveals and trashes', async () => {
    // Without a locale, as here, a browser would find no file below a folder with an umlaut.
    const needsLocale = '[ "$LC_ALL" = C.UTF-8 ] || exit 4';
    await standIn(
      'xdg-open',
      `${needsLocale}; echo "$1" >> "${folder}/opened"; case "$1" in *unknown*) exit 3;; esac`,
    );
    const files = join(folder, 'files');
    await mkdir(files, { recursive: true });
    for (const name of ['a, b*.txt', 'unknown']) await writeFile(join(files, name), 'text');
    const path = (name: string) => JSON.stringify(join(files, name));
    const said = await onDesktop(`
      say(await desktop.openPath(${path('a, b*.txt')}));
      say(await desktop.openPath(${path('unknown')}));
      say(await desktop.openPath(${path('missing')}));
      await desktop.openUrl('https://example.org/?a="b"&c=$(d)');
      say(await failure(desktop.openUrl('file:///etc/passwd')));
      await desktop.reveal(${path('a, b*.txt')});
      await desktop.trash(${path('a, b*.txt')});
      say(await failure(desktop.trash(${path('missing')})));
      say(await desktop.openProgram('WeChat'));
      say(await failure(desktop.clipboard.writeFile(${path('unknown')})));`);
    expect(said).toEqual([
      '',
      expect.stringContaining('could open'),
      expect.stringContaining('ENOENT'),
      expect.stringContaining('Only web and mail'),
      expect.stringContaining('ENOENT'),
      false,
      'UNSUPPORTED_PLATFORM',
    ]);
    expect((await readFile(join(folder, 'opened'), 'utf8')).trim().split('\n')).toEqual([
      join(files, 'a, b*.txt'),
      join(files, 'unknown'),
      'https://example.org/?a=%22b%22&c=$(d)',
      files,
    ]);
    expect(await readdir(files)).toEqual(['unknown']);
    expect(await readdir(join(home, '.local/share/Trash/files'))).toHaveLength(1);
  });

  test('the native dialogs: chosen, answered, cancelled, impossible', async () => {
    // Real ones need somebody to click; this one prints and ends as they do.
    await standIn(
      'zenity',
      `echo "(zenity:1): Gtk-WARNING **: theme" >&2
      case "$*" in *--directory*) echo "/work/a shop";; *--save*) exit 1;; esac`,
    );
    const script = `
      say(await desktop.dialogs.open({ folder: true, title: 'Project' }));
      say(await desktop.dialogs.save({ suggested: '/tmp/a.pem' }) ?? 'cancelled');
      say(await desktop.dialogs.ask({ kind: 'info', text: 'Which', buttons: ['Later', 'Now'] }));
      say(await desktop.dialogs.ask({ kind: 'info', text: 'Ready' }));`;
    expect(await onDesktop(script)).toEqual([['/work/a shop'], 'cancelled', -1, 0]);
    await standIn('zenity', 'echo "cannot open display: " >&2; exit 1');
    const [failure] = await onDesktop('say(await failure(desktop.dialogs.open({ folder: true })));');
    expect(failure).toContain("can't be shown");
  });
});

test('pages answer while there is one; scripted answers come before them, each once', async () => {
  const services = {
    ask: vi.fn(async () => 1),
    chooseFiles: vi.fn(async () => ['/a.p8']),
    notify: vi.fn(async () => true),
    userIsAway: vi.fn(async () => true),
    writeClipboard: vi.fn(async () => {}),
  } satisfies PageServices;
  const windows = { services, unseen: false } as unknown as Windows;
  const seen = createDesktop({ name: 'Tova', windows });
  expect(await seen.dialogs.ask({ kind: 'info', text: 'Go?', buttons: ['No', 'Yes'] })).toBe(1);
  const filters = [{ name: 'Key', extensions: ['p8', 'p12'] }];
  expect(await seen.dialogs.open({ filters })).toEqual(['/a.p8']);
  expect(services.chooseFiles).toHaveBeenCalledWith({ accept: ['.p8', '.p12'], several: false });
  expect(await seen.notify({ title: 'Done', body: '', onClick: () => {} })).toBe(true);
  expect(await seen.userIsAway()).toBe(true);
  await seen.clipboard.writeText('text');
  expect(services.writeClipboard).toHaveBeenCalledWith('text');

  const file = join(folder, 'answers.json');
  const list = [
    { dialog: 'ask', text: 'Delete', answer: 2 },
    { dialog: 'open', answer: ['/shop'] },
    { dialog: 'ask', answer: 0 },
    { dialog: 'save', answer: '/a.pem' },
    { dialog: 'prompt', answer: 'name' },
  ];
  await writeFile(file, JSON.stringify(list));
  const answers = new ScriptedAnswers(file);
  const { dialogs } = createDesktop({ name: 'Tova', windows, answers });
  expect(await dialogs.ask({ kind: 'info', text: 'Go on?' })).toBe(0);
  expect(await dialogs.ask({ kind: 'info', title: 'Delete shop', text: 'Sure?' })).toBe(2);
  expect(await dialogs.ask({ kind: 'info', text: 'Go on?' })).toBe(-1);
  expect(await dialogs.open({ folder: true })).toEqual(['/shop']);
  expect(await dialogs.open({})).toEqual([]);
  expect(await dialogs.save({ suggested: 'a' })).toBe('/a.pem');
  expect(answers.answerPage('prompt', 'Name?')).toBe('name');
  expect(answers.answerPage('confirm', 'Really?')).toBe(false);

  const unseen = createDesktop({ name: 'Tova', windows: { services, unseen: true } as unknown as Windows });
  expect(await unseen.dialogs.open({ folder: true })).toEqual([]);
});

test('a Linux without a program for dialogs is told so in the words of the application', () => {
  vi.stubEnv('PATH', '/nowhere');
  expect(() => nativeDialogs('linux', () => new Error('Install zenity'))).toThrow('Install zenity');
  vi.unstubAllEnvs();
});

test('macOS and Windows get their values beside the script, never in it', () => {
  const value = `/a "b" 'c' $(d)/e.pem`;
  const box = { kind: 'warning', title: value, text: value, detail: value, buttons: [] } as const;
  const filters = [{ name: 'PEM', extensions: ['pem'] }];
  for (const platform of ['darwin', 'win32'] as const) {
    const dialogs = nativeDialogs(platform);
    const commands = [
      dialogs.folder(value),
      dialogs.save({ title: value, suggested: value, filters }),
      dialogs.tell({ ...box, buttons: [] }),
      clipboardFileCommand(value, platform),
      ...(platform === 'win32' ? [pathOpener, urlOpener, revealer].map((one) => one(value, platform)) : []),
    ];
    for (const command of commands) {
      const { args = [], env = {} } = command ?? {};
      const script = platform === 'darwin' ? args.slice(0, args.indexOf('--')) : args;
      const values = platform === 'darwin' ? args.slice(args.indexOf('--') + 1) : Object.values(env);
      expect(script.join('\n')).not.toContain('$(d)');
      expect(values.join('\n')).toContain('$(d)');
    }
  }
});

test.each([
  [pathOpener('/a b', 'darwin'), 'open /a b'],
  [urlOpener('https://a.b/?c&d', 'darwin'), 'open https://a.b/?c&d'],
  [programOpener('微信', 'darwin'), 'open -a 微信'],
  [programOpener('cmd.exe', 'win32'), undefined],
  [revealer('/a b', 'darwin'), 'open -R /a b'],
])('%j', (command, line) => {
  expect(command && [command.command, ...command.args].join(' ')).toBe(line);
});

test('keeps the path of a copied file out of the script', () => {
  const file = '/tmp/"; do shell script "x';
  const { args } = clipboardFileCommand(file, 'darwin');
  expect(args.filter((arg) => arg.includes('shell script'))).toEqual([file]);
  const windows = clipboardFileCommand(file, 'win32');
  expect(windows.args.join(' ')).not.toContain('shell script');
  expect(Object.values(windows.env ?? {})).toEqual([file]);
  expect(() => clipboardFileCommand(file, 'linux')).toThrow('UNSUPPORTED_PLATFORM');
});
