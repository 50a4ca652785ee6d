import { realpath } from 'node:fs/promises';
import { isAbsolute, normalize, relative, sep } from 'node:path';
import { pathInside, realPathOf } from '../../common/files/path-inside.ts';

/** Our own state, versions, dependencies and secrets. File systems that ignore the letter case must not open them. */
const internalPathPattern = /(^|\/)(\.velmora|\.git|node_modules|\.env(\.[^/]*)?)(\/|$)/i;

const withSlashes = (path: string) => path.split(sep).join('/');

/** The absolute path of a project's file that the window may name; null for everything else. */
export async function safeProjectPath(project: string, path: unknown): Promise<string | null> {
  if (typeof path !== 'string' || path === '' || path.length > 300) return null;
  if (isAbsolute(path) || path.includes('\0')) return null;
  if (internalPathPattern.test(withSlashes(normalize(path)))) return null;
  try {
    const file = await pathInside(project, path);
    return file && !(await leadsToInternal(project, file)) ? file : null;
  } catch {
    return null;
  }
}

/** A link with a harmless name may point at a secret. */
async function leadsToInternal(project: string, file: string): Promise<boolean> {
  const target = await realPathOf(file);
  return !target || internalPathPattern.test(withSlashes(relative(await realpath(project), target)));
}
