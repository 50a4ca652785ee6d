import type { ReactNode } from 'react';

/** A text of ours with `code` and **bold** spans. */
export const renderInlineMarkup = (text: string): ReactNode[] =>
  text.split(/(`[^`]+`|\*\*[^*]+\*\*)/).map((part, index) => {
    if (index % 2 === 0) return part;
    const key = `${index}`;
    return part.startsWith('`') ? (
      <code key={key}>{part.slice(1, -1)}</code>
    ) : (
      <b key={key}>{part.slice(2, -2)}</b>
    );
  });
