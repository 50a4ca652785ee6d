import { walkTokens } from 'marked';
import { isToken, readMarkdown } from './read-markdown.ts';

/** The distinct addresses of its pictures, in order. */
export function markdownImages(markdown: string): string[] {
  const addresses = new Set<string>();
  walkTokens(readMarkdown(markdown), (token) => {
    if (isToken(token, 'image')) addresses.add(token.href);
  });
  return [...addresses];
}
