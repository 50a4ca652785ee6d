import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Repository } from 'es-git';
import { flushNow, renameOverNow } from '../../../common/files/writing/replace-file.ts';

/** Writes a file of git's own: whole or not at all, and on the disk before anything refers to it. */
export function writeGitFile(repo: Repository, path: string, data: string | Uint8Array): void {
  const draft = join(repo.path(), 'velmora-draft');
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(draft, data, { flush: true });
  renameOverNow(draft, path);
  flushNow(dirname(path));
}
