import { createHash } from 'node:crypto';
import type { Git } from '../../git/git.ts';
import { messageOf } from '../../operations/errors.ts';

/** Stays the same as long as the code and `extra` do; null where no versions tell that. */
export async function checkStamp(
  git: Pick<Git, 'headOid' | 'uncommittedFiles' | 'hashWorkdirFile'>,
  dir: string,
  extra: readonly unknown[],
): Promise<string | null> {
  const head = await git.headOid(dir);
  if (!head) return null;
  const changed = await git.uncommittedFiles(dir).catch((error: unknown) => {
    console.warn(`[publish] ${dir} is checked anew, its changes can't be listed:`, messageOf(error));
  });
  if (!changed) return null;
  changed.sort();
  const contents = await Promise.all(changed.map((path) => git.hashWorkdirFile(dir, path)));
  const lines = [head, ...changed.map((path, at) => `${path} ${contents[at]}`), JSON.stringify(extra)];
  return createHash('sha256').update(lines.join('\n')).digest('hex').slice(0, 24);
}
