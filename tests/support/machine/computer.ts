import { chmod, mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll } from 'vitest';
import { type RunningProgram, startProgram } from '../../../common/processes/run-program.ts';
import { findProcesses } from './processes.ts';
import { lendSharedStore } from './shared-store.ts';

const program = join(import.meta.dirname, '../../../scripts/start.ts');

export interface LaunchOptions {
  /** The starter of a packaged application, in place of the sources. */
  installed?: string;
  args?: string[];
  env?: NodeJS.ProcessEnv;
  onLine?(line: string): void;
}

/** A computer of its own, with nothing on it yet. Several starts after another find what the last one left. */
export interface Computer {
  home: string;
  userData: string;
  /** Starts the application as a process of its own. */
  launch(options?: LaunchOptions): RunningProgram;
  /** What the system was asked to open so far, as every user of the computer can read it. */
  openerArguments(): Promise<string[]>;
  /** The addresses that the system's browser was led to so far. */
  openedAddresses(): Promise<string[]>;
  /** Everything that the application has started and that still runs. */
  running(): Promise<{ pid: number; command: string }[]>;
}

const endings: (() => Promise<unknown>)[] = [];
afterAll(async () => {
  await Promise.all(endings.splice(0).map((end) => end()));
});

/** It is gone when the test file ends, with all that still runs on it. */
export async function makeComputer({ keyring = false, ownStore = false } = {}): Promise<Computer> {
  const home = await mkdtemp(join(tmpdir(), 'tova-home-'));
  const userData = join(home, 'user data');
  const [tools, temporary, runtime] = [join(home, 'tools'), join(home, 'tmp'), join(home, 'run')];
  const openedFile = join(tools, 'opened');
  const started: RunningProgram[] = [];
  endings.push(async () => {
    await Promise.all(started.map((one) => one.stop()));
    await rm(home, { recursive: true, force: true, maxRetries: 20 });
  });

  const needed = [tools, temporary, runtime, join(home, '.cache'), join(home, '.local', 'share')];
  for (const folder of needed) await mkdir(folder, { recursive: true, mode: 0o700 });
  if (!ownStore) await lendSharedStore(userData);
  await writeFile(join(tools, 'xdg-open'), `#!/bin/sh\necho "$1" >> "${openedFile}"\n`);
  await chmod(join(tools, 'xdg-open'), 0o755);

  const env: NodeJS.ProcessEnv = {
    ...withoutOurs(process.env),
    HOME: home,
    TMPDIR: temporary,
    XDG_RUNTIME_DIR: runtime,
    PATH: `${tools}:${process.env.PATH}`,
    LANG: 'en_US.UTF-8',
    VELMORA_USER_DATA: userData,
    VELMORA_PROJECTS_ROOT: join(home, 'projects'),
    // Without a network, a test that needs packages from there is skipped at once.
    pnpm_config_fetch_retries: '0',
  };
  if (keyring) {
    const session = await startKeyring(env);
    started.push(session.program);
    env.DBUS_SESSION_BUS_ADDRESS = session.address;
  }

  const openerArguments = async () =>
    (await readFile(openedFile, 'utf8').catch(() => '')).split('\n').filter(Boolean);

  return {
    home,
    userData,
    launch({ installed, args = [], env: more, onLine } = {}) {
      const running = startProgram(installed ?? process.execPath, installed ? args : [program, ...args], {
        env: { ...env, ...more },
        onLine,
      });
      started.unshift(running);
      return running;
    },
    openerArguments,
    openedAddresses: async () => Promise.all((await openerArguments()).map(followForwarding)),
    running: () => findProcesses(userData),
  };
}

async function followForwarding(opened: string): Promise<string> {
  const page = opened.endsWith('.html') ? await readFile(opened, 'utf8').catch(() => '') : '';
  return /content="0; url=([^"]+)"/.exec(page)?.[1]?.replaceAll('&amp;', '&') ?? opened;
}

/** Windows stay unseen, and no setting or keyring of whoever runs the tests plays a part. */
function withoutOurs(env: NodeJS.ProcessEnv): NodeJS.ProcessEnv {
  const foreign = /^(VELMORA_|TOVA_|XDG_|LC_|LANGUAGE$|DISPLAY$|WAYLAND_DISPLAY$|DBUS_|VITEST|NODE_ENV$)/;
  return Object.fromEntries(Object.entries(env).filter(([name]) => !foreign.test(name)));
}

/** A desktop session with an unlocked keyring, as after signing in to the computer. */
async function startKeyring(env: NodeJS.ProcessEnv) {
  const unlock = 'printf pw | gnome-keyring-daemon --unlock --components=secrets >/dev/null';
  const script = `${unlock} && echo "bus $DBUS_SESSION_BUS_ADDRESS" && exec sleep 1000`;
  const bus = Promise.withResolvers<string>();
  const session = startProgram('dbus-run-session', ['--', 'sh', '-c', script], {
    env,
    onLine: (line) => line.startsWith('bus ') && bus.resolve(line.slice(4)),
  });
  session.done.then(({ output }) => bus.reject(new Error(`There is no keyring: ${output}`)), bus.reject);
  return { program: session, address: await bus.promise };
}
