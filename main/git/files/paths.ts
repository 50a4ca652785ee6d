/** Our own state and the compiler's notes: they never enter a snapshot. */
export const defaultIgnoreLines: readonly string[] = ['/.velmora/', '*.tsbuildinfo'];

/** In any case of letters, which many file systems don't tell apart. */
export const isInternalPath = (path: string): boolean =>
  /^\.velmora(\/|$)/i.test(path) || path.endsWith('.tsbuildinfo');

/** While it exists, HEAD may hold merged commits that the files don't show yet. */
export const pullMarkerPath = '.git/velmora-pull.json';

/** Holds the ignored files that had to give way to those of `commit`. */
export const replacedFolder = (commit: string): string => `.git/velmora-replaced/${commit.slice(0, 7)}`;

/**
 * Documents, helpers and the list of ignored files, which Tova completes: whoever changes only these has not changed
 * the product. A plain site has pages in `docs/`.
 */
export const isDocsPath = (path: string, pagesInDocs = false): boolean =>
  /^(\.github\/|scripts\/tmp-|\.gitignore$)/.test(path) ||
  /^(docs\/.*|[^/]+)\.md$/i.test(path) ||
  (!pagesInDocs && path.startsWith('docs/'));

/** Invisible characters that some file systems leave out when they compare names. */
const invisible = /[\u200c-\u200f\u202a-\u202e\u206a-\u206f\ufeff]/g;
const dangerousName = /^(\.{0,2}|\.git|git~\d+)[. ]*$/i;

/** Whether a path out of a commit may be written: a hostile one could leave the folder or reach into `.git`. */
export function isSafePath(path: string, windows = process.platform === 'win32'): boolean {
  if (path.includes('\0') || (windows && /[\\:]/.test(path))) return false;
  return path.split('/').every((name) => !dangerousName.test(name.replace(invisible, '')));
}
