/** Our own state and the compiler's notes: they never enter a snapshot. */
export const defaultIgnoreLines: readonly string[] = ['/.velmora/', '*.tsbuildinfo'];

export const isInternalPath = (path: string): boolean =>
  path === '.velmora' || path.startsWith('.velmora/') || path.endsWith('.tsbuildinfo');

/** Documents and helpers: whoever changes only these has not changed the product. */
export const isDocsPath = (path: string): boolean =>
  /^(docs\/|\.github\/|scripts\/tmp-)/.test(path) || /^[^/]+\.md$/i.test(path);

/** Invisible characters that some file systems leave out when they compare names. */
const invisible = /[\u200c-\u200f\u202a-\u202e\u206a-\u206f\ufeff]/g;
const dangerousName = /^(\.{0,2}|\.git|git~\d+)[. ]*$/i;

/** Whether a path out of a commit may be written: a hostile one could leave the folder or reach into `.git`. */
export function isSafePath(path: string, windows = process.platform === 'win32'): boolean {
  if (path.includes('\0') || (windows && /[\\:]/.test(path))) return false;
  return path.split('/').every((name) => !dangerousName.test(name.replace(invisible, '')));
}
