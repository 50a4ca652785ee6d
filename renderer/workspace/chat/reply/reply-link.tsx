import type { ReactNode } from 'react';
import { velmora } from '../../../common/bridge.ts';
import { products } from '../../state/products.ts';
import { useChatExits } from '../chat-exits.ts';
import { linkTarget } from './link-target.ts';

function openProjectFile(path: string): void {
  const { selectedId } = products.get();
  if (selectedId) velmora.projectFileAction(selectedId, path, 'open').catch(() => {});
}

/** A link of a reply. None of them takes the window away from its page, and each tells where it leads. */
export function ReplyLink({ href = '', children }: { href?: string; children?: ReactNode }) {
  const { openEnv } = useChatExits();
  const target = linkTarget(href);
  const link = (onClick: () => void, title?: string) => (
    <button type="button" className="md-link" title={title} onClick={onClick}>
      {children}
    </button>
  );
  switch (target.kind) {
    case 'outside':
      return (
        <a href={target.url} target="_blank" rel="noreferrer" title={target.url}>
          {children}
        </a>
      );
    case 'file':
      return link(() => openProjectFile(target.path), target.path);
    case 'anchor':
      return link(() => document.getElementById(target.id)?.scrollIntoView());
    case 'env':
      return openEnv ? link(openEnv) : children;
    case 'none':
      return children;
  }
}
