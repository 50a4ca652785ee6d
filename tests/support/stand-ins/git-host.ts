import { execFile } from 'node:child_process';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { afterAll, afterEach } from 'vitest';
import { type GitHostOptions, startGitHost } from '../../../dev/git-host/host.ts';
import { trustGitHost } from '../../../dev/git-host/trust.ts';
import { writeFiles } from '../../../main/projects/projects.fixture.ts';
import { chooseServiceHosts } from '../../../main/settings/service-hosts.ts';

/** A git host for all tests of a file. This process trusts it and takes it for GitHub; `env` makes an application do so. */
export async function startTestGitHost() {
  const folder = await mkdtemp(join(tmpdir(), 'tova-git-host-'));
  let trouble: GitHostOptions['intercept'];
  const host = await startGitHost({
    folder: join(folder, 'hosted'),
    intercept: (request, response) => trouble?.(request, response) ?? false,
  });
  const trusted = join(folder, 'trusted.pem');
  const env = {
    TOVA_GIT_CA_FILE: trusted,
    NODE_EXTRA_CA_CERTS: trusted,
    TOVA_SERVICE_HOSTS: JSON.stringify({ github: host.url, githubApi: host.url }),
    TOVA_GITHUB_CLIENT_ID: 'client-of-the-tests',
  };
  trustGitHost(host.certificate, trusted);
  chooseServiceHosts(env);
  afterEach(() => {
    trouble = undefined;
  });
  afterAll(async () => {
    await host.close();
    await rm(folder, { recursive: true, force: true, maxRetries: 20 });
  });

  /** The git program, run by a colleague called Dana. Never wait for it synchronously: the host lives in this process. */
  async function program(cwd: string, ...args: string[]): Promise<string> {
    const settings = [
      '-c',
      'user.name=Dana',
      '-c',
      'user.email=dana@example.com',
      '-c',
      'core.quotepath=false',
    ];
    const own = { PATH: process.env.PATH, HOME: folder, GIT_SSL_CAINFO: trusted, GIT_TERMINAL_PROMPT: '0' };
    const { stdout } = await promisify(execFile)('git', [...settings, ...args], { cwd, env: own });
    return stdout.trimEnd();
  }

  /** The colleague's own copy of a repository. */
  async function clone(name: string) {
    const dir = await mkdtemp(join(folder, 'clone-'));
    const token = host.repositories.grant({ scope: name });
    await program(dir, 'clone', host.addressOf(name).replace('//', `//dana:${token}@`), '.');
    const run = (...args: string[]) => program(dir, ...args);
    /** Writes these files, deletes those that are null, commits all and pushes. Answers the commit. */
    async function push(files: Record<string, string | null>, branch = 'main'): Promise<string> {
      for (const [path, text] of Object.entries(files)) {
        if (text === null) await rm(join(dir, path), { recursive: true });
        else await writeFiles(dir, { [path]: text });
      }
      await run('add', '--all', '--force');
      await run('commit', '--allow-empty', '--message', 'Work of a colleague');
      await run('push', 'origin', `HEAD:refs/heads/${branch}`);
      return run('rev-parse', 'HEAD');
    }
    return { dir, run, push };
  }

  let made = 0;
  /** A new repository of the owner `dana`, private unless `open`; empty without `files`. */
  async function makeRepository(files?: Record<string, string>, { open = false, branch = 'main' } = {}) {
    const name = `dana/site-${++made}`;
    await host.repositories.create(name, { open });
    if (files) await (await clone(name)).push(files, branch);
    const target = { url: host.addressOf(name), branch, token: host.repositories.grant({ scope: name }) };
    return { name, target, bare: host.repositories.pathOf(name) };
  }

  /** Until the test ends. */
  const intercept = (handler: typeof trouble) => {
    trouble = handler;
  };
  return { ...host, env, program, clone, makeRepository, intercept };
}
