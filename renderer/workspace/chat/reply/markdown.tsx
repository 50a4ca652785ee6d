import './markdown.css';
import { memo, type ReactNode } from 'react';
import { makeStore, useStore } from '../../../ui/store.ts';

const renderer = makeStore<{ drawMarkdown?: (text: string) => ReactNode }>({});

/** The renderer is no part of the first paint; it is fetched while the first chat loads. */
export async function loadMarkdown(): Promise<void> {
  renderer.set(await import('./draw-markdown.tsx'));
}

/** The blocks of a text, for an element of the class `md`. */
export const Markdown = memo(function Markdown({ text }: { text: string }) {
  const { drawMarkdown } = useStore(renderer);
  return drawMarkdown?.(text) ?? <p className="md-plain">{text}</p>;
});
