/*
 * Draws a link of a reply in the form that its target calls for. linkTarget sorts the href into a
 * kind, and ReplyLink switches on it: outside addresses become a real anchor that opens elsewhere,
 * while files, places in the page and the environment settings become buttons that act within the
 * app. A file goes through FileLink, since opening it is asynchronous and can fail, and that error
 * needs a place beside the link.
 */
import type { ReactNode } from 'react';
import { velmora } from '../../../ui/bridge.ts';
import { onFirstClick } from '../../../ui/controls/input/first-click.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { openEnvSettings } from '../../manage/open-manage.ts';
import { products } from '../../state/products.ts';
import { linkTarget } from './link-target.ts';

/**
 * The selected project is read at the click and not while drawing, so the path is opened in
 * whichever project is selected by then. With none selected the click does nothing.
 */
function FileLink({ path, children }: { path: string; children?: ReactNode }) {
  const { run, error } = useAction(async () => {
    const { selectedId } = products.get();
    if (selectedId) await velmora.projectFileAction(selectedId, path, 'open');
  });
  return (
    <>
      <button type="button" className="md-link" title={path} onClick={onFirstClick(run)}>
        {children}
      </button>
      {error && (
        <span className="md-link-error" role="alert">
          {error}
        </span>
      )}
    </>
  );
}

/** A link of a reply. None of them takes the window away from its page, and each tells where it leads. */
export function ReplyLink({ href = '', children }: { href?: string; children?: ReactNode }) {
  const target = linkTarget(href);
  const link = (onClick: () => void) => (
    <button type="button" className="md-link" onClick={onClick}>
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
      return <FileLink path={target.path}>{children}</FileLink>;
    case 'anchor':
      return link(() => document.getElementById(target.id)?.scrollIntoView());
    case 'env':
      return link(() => openEnvSettings());
    // The words stay readable as plain content, as for an empty href or '/etc/passwd'.
    case 'none':
      return children;
  }
}
