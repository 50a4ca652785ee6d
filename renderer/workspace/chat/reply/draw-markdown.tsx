import type { ReactNode } from 'react';
import drawTree, { type Components } from 'react-markdown';
import cjkFriendly from 'remark-cjk-friendly';
import { ReplyLink } from './reply-link.tsx';

const components: Components = {
  a: ({ href, children }) => <ReplyLink href={href}>{children}</ReplyLink>,
  // Loading a picture would tell its server whatever the address holds: it is offered as a link.
  img: ({ src, alt }) => <ReplyLink href={src}>{alt || src}</ReplyLink>,
};

interface Branch {
  children?: Branch[];
}

/** No reply needs more, and some thousand levels bring the page down. */
const deepest = 40;
/** Where a quote or list ends, the reader copies all that it has read: four thousand of them take half a minute. */
const mostLines = 1000;
const opening = /^[ \t]*(?:>|(?:[-+*]|\d+[.)])[ \t])/gm;
/** Quotes and lists in each other, on one line or by indentation: reading hundreds of levels takes minutes. */
const deepLine = /^(?:[ \t]*(?:>|(?:[-+*]|\d+[.)])(?=[ \t]))){40}|^[> \t]{80}[> \t]*[-+*\d]/m;

const isTangled = (text: string) => deepLine.test(text) || (text.match(opening)?.length ?? 0) > mostLines;

const isDeeper = ({ children = [] }: Branch, levels: number): boolean =>
  levels === 0 || children.some((child) => isDeeper(child, levels - 1));

const refuseTangles = () => (tree: Branch) => {
  if (isDeeper(tree, deepest)) throw new RangeError('Nested too deeply');
};

const remarkPlugins = [cjkFriendly, refuseTangles];

/** Elements only, never HTML: tags in the text stay text. Nothing for a text too tangled to draw. */
export function drawMarkdown(text: string): ReactNode {
  if (isTangled(text)) return undefined;
  try {
    // Every address passes as it is, since only `ReplyLink` gets to see it.
    return drawTree({ children: text, components, remarkPlugins, urlTransform: (url) => url });
  } catch (failure) {
    if (failure instanceof RangeError) return undefined;
    throw failure;
  }
}
