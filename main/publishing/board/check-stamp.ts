import { createHash } from 'node:crypto';
import type { Git } from '../../git/git.ts';

/** Stays the same as long as the code and `extra` do; null where there are no versions to tell that by. */
export async function checkStamp(
  git: Pick<Git, 'headOid' | 'listUncommittedFiles' | 'hashWorkdirFile'>,
  dir: string,
  extra: readonly string[],
): Promise<string | null> {
  const head = await git.headOid(dir);
  if (!head) return null;
  const changed = (await git.listUncommittedFiles(dir)).sort();
  const contents = await Promise.all(changed.map((path) => git.hashWorkdirFile(dir, path)));
  const lines = [head, ...changed.map((path, at) => `${path} ${contents[at]}`), ...extra];
  return createHash('sha256').update(lines.join('\n')).digest('hex').slice(0, 24);
}
