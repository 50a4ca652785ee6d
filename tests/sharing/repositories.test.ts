import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { errorCode } from '../../common/files/writing/replace-file.ts';
import { bridgeOf, calling, listenToSessions, signIn } from '../support/agent.ts';
import { makeComputer } from '../support/machine/computer.ts';
import { startTestGitHost } from '../support/stand-ins/git-host.ts';
import { startTova } from '../support/start-tova.ts';

const host = await startTestGitHost();

const filesHolding = (folder: string, secret: string) =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))
    .filter((path) => holds(path, secret));

function holds(path: string, secret: string): boolean {
  try {
    return readFileSync(path).includes(secret);
  } catch (error) {
    // The running application replaces its files.
    if (errorCode(error) === 'ENOENT') return false;
    throw error;
  }
}

it('takes over a repository, pulls before a turn and pushes after it, then lets the cloud keep the code', async () => {
  const first = await startTova({ computer: await makeComputer({ keyring: true }), env: host.env });
  const bridge = bridgeOf(first.page);
  await signIn(first);
  const heardOf = await listenToSessions(first.page);
  const { name, target, bare } = await host.makeRepository({ 'index.html': '<h1>Old site</h1>' });
  await expect(bridge.adoptProject('Old site', { url: name })).rejects.toThrow(/token/);
  const { id, dir } = await bridge.adoptProject('Old site', { url: name, branch: ' ', token: target.token });
  expect(await heardOf('new')).toContainEqual({
    type: 'restore_progress',
    stage: 'detect',
    framework: 'static',
  });

  await bridge.gitAutoSync(id, 'turn');
  await (await host.clone(name)).push({ 'dana.txt': 'from Dana' });
  await first.cloud.model({
    answers: [calling('write_file', { path: 'notes.md', content: 'from Tova' }), { text: 'Done.' }],
  });
  await bridge.chatSend(id, 'Write the notes down');
  expect(readFileSync(join(dir, 'dana.txt'), 'utf8')).toBe('from Dana');
  await expect.poll(() => host.program(bare, 'show', 'main:notes.md')).toBe('from Tova');

  const { userData } = first.computer;
  expect(readdirSync(userData)).toContain('git-credentials.bin');
  for (const folder of [dir, userData]) expect(filesHolding(folder, target.token)).toEqual([]);

  await bridge.gitUnlink(id);
  expect(await bridge.gitCreate(id)).toMatchObject({ ok: true, state: { managed: true } });
  await first.closeWindow();
  expect(first.log()).not.toContain(target.token);

  // The local cloud has another address and another certificate at each start.
  const second = await startTova({ computer: first.computer });
  await signIn(second);
  expect(await bridgeOf(second.page).gitPull(id)).toMatchObject({
    ok: true,
    state: { status: { ahead: 0, behind: 0 } },
  });
});
