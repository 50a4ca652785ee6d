import { envLink } from './reply-text.ts';

export type LinkTarget =
  | { kind: 'env' | 'none' }
  | { kind: 'outside'; url: string }
  | { kind: 'anchor'; id: string }
  | { kind: 'file'; path: string };

/** Where a link of a reply leads. The model wrote it, so whatever is not known leads nowhere. */
export function linkTarget(href: string): LinkTarget {
  if (href === envLink) return { kind: 'env' };
  if (/^(?:https?:\/\/|mailto:)/i.test(href) && URL.canParse(href)) return { kind: 'outside', url: href };
  if (href.startsWith('#')) return { kind: 'anchor', id: decoded(href.slice(1)) };
  const path = decoded(href);
  return /^(?:$|[\s/\\]|[a-z][a-z\d+.-]*:)/i.test(path) ? { kind: 'none' } : { kind: 'file', path };
}

/** Markdown hands its targets over percent-encoded. */
function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
