import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import type { SecretStore } from '../../common/files/writing/secret-file.ts';
import { sleep } from '../../common/waiting/sleep.ts';
import { AuthSession, type AuthSessionOptions } from './session.ts';

/** Stands for the system's keyring: no plain text reaches the disk. */
export const testKeyring = (available = true): SecretStore => ({
  available: async () => available,
  encrypt: async (text) => Buffer.from(text).map((byte) => byte ^ 0x5a),
  decrypt: async (bytes) => Buffer.from(bytes.map((byte) => byte ^ 0x5a)).toString('utf8'),
});

export async function testFolder(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'tova-account-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  return folder;
}

/** A session of its own folder, whose waits are a hundred times shorter. */
export async function testSession(
  options: Partial<AuthSessionOptions> & Pick<AuthSessionOptions, 'cloudUrl'>,
): Promise<AuthSession> {
  const session = new AuthSession({
    userData: options.userData ?? (await testFolder()),
    hasLocalKey: false,
    secrets: testKeyring(),
    openUrl: async () => {},
    confirmAccount: async () => false,
    sleep: (ms, signal) => sleep(ms / 100, signal),
    ...options,
  });
  await session.init();
  return session;
}
