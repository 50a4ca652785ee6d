import { useLoadedOnFocus } from '../../../repositories/github/use-github.ts';
import { parseRepoUrl, type RepoRef } from '../../../repositories/repo-url.ts';

/** `owner/name` could be any text with a slash, so only a whole address counts. */
export function repoInClipboard(text: string): RepoRef | undefined {
  if (text.length >= 400) return undefined;
  const parsed = parseRepoUrl(text);
  return parsed.ok && parsed.ref.url.includes('://') ? parsed.ref : undefined;
}

/** The repository whose address the person has just copied; nothing else of the clipboard is kept. */
export const useClipboardRepo = (): RepoRef | undefined =>
  useLoadedOnFocus(() => navigator.clipboard.readText().then(repoInClipboard)).value;
