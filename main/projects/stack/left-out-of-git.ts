import { existsSync } from 'node:fs';
import { dirname, join, relative, sep } from 'node:path';
import ignore from 'ignore';
import { readForeignFileNow } from './read-foreign-file.ts';

/**
 * Whether git is told to leave a folder out, or a file: as it reads the rules, up to the top of the repository. The
 * innermost that speak of it decide.
 */
export function isLeftOutOfGit(path: string, kind: 'folder' | 'file'): boolean {
  for (let folder = dirname(path); ; folder = dirname(folder)) {
    const rules = ignore().add(readForeignFileNow(join(folder, '.gitignore')));
    const asked = relative(folder, path).split(sep).join('/');
    const { ignored, unignored } = rules.test(kind === 'folder' ? `${asked}/` : asked);
    const isTop = existsSync(join(folder, '.git')) || folder === dirname(folder);
    if (ignored || unignored || isTop) return ignored;
  }
}
