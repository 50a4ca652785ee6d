import { mkdir, symlink } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createToolchain } from '../../../main/toolchain/toolchain.ts';

const program = join(import.meta.dirname, '../../..');

/** Fills one package store for the whole run: every computer would spend ten seconds on unpacking its own. */
export default async function setup(): Promise<void> {
  const userData = join(tmpdir(), 'shared-store');
  const templates = join(program, 'packages/templates');
  const toolchain = await createToolchain({ program, resources: program, userData, templates });
  await toolchain.prepare();
  if (toolchain.seed().status === 'ready') process.env.TESTS_PACKAGE_STORE = toolchain.store;
}

/** Gives an application's folder that store, when the run has one. */
export async function lendSharedStore(userData: string): Promise<void> {
  const store = process.env.TESTS_PACKAGE_STORE;
  if (!store) return;
  await mkdir(userData, { recursive: true, mode: 0o700 });
  await symlink(store, join(userData, 'pnpm-store'));
}
