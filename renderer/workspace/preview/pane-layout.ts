import { useSyncExternalStore } from 'react';
import { endpointMode } from '../../../shared/products/products.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { classes } from '../../ui/controls/classes.ts';
import { readStored, writeStored } from '../../ui/hooks/stored.ts';
import { makeStore, patch, useStore } from '../../ui/store.ts';
import { boards, isBoardShown } from '../state/boards.ts';
import { chat } from '../state/chat.ts';
import { endpoint } from '../state/endpoint.ts';
import { selectedEndpoint, useSelectedEndpoint } from '../state/products.ts';
import {
  layoutColumns,
  limitPreviewWidth,
  type PaneShape,
  type PaneView,
  paneWidth,
  sidebarWidth,
} from './pane-widths.ts';

const previewWidthKey = 'tova-preview-w';
const publishWidthKey = 'tova-publish-w';
const chatHiddenKey = 'tova-chat-hidden';

const storedWidth = (key: string) => Number(readStored(key)) || 0;

/** How the person has arranged chat and pane. */
export const pane = makeStore({
  widths: {
    [previewWidthKey]: storedWidth(previewWidthKey),
    [publishWidthKey]: storedWidth(publishWidthKey),
  },
  chatHidden: readStored(chatHiddenKey) === '1',
  full: false,
});

function viewOf(project?: ProjectRecord): PaneView {
  if (isBoardShown(project)) return 'publish';
  return project && endpointMode(project) === 'app' ? 'app' : 'web';
}

const widthKeyOf = (view: PaneView) => (view === 'publish' ? publishWidthKey : previewWidthKey);
const widthKeyInUse = () => widthKeyOf(viewOf(selectedEndpoint()));

function setWidth(width: number): void {
  patch(pane, { widths: { ...pane.get().widths, [widthKeyInUse()]: width } });
}

/** Lasts until the window closes, unless `keepWidth` follows. */
export const resizePreview = (width: number): void =>
  setWidth(limitPreviewWidth(Math.round(width), window.innerWidth));

export function keepWidth(): void {
  const width = pane.get().widths[widthKeyInUse()];
  writeStored(widthKeyInUse(), width ? String(width) : null);
}

export function resetWidth(): void {
  setWidth(0);
  keepWidth();
}

export function toggleChat(): void {
  const chatHidden = !pane.get().chatHidden;
  patch(pane, { chatHidden });
  writeStored(chatHiddenKey, chatHidden ? '1' : null);
}

export const setPreviewFull = (full: boolean): void => patch(pane, { full });

/** Too narrow for a page at desktop width. Reckoned, since the pane may still show another product or be folded. */
export function isPreviewNarrow(): boolean {
  const { widths, chatHidden, full } = pane.get();
  const { innerWidth } = window;
  if (full || chatHidden) return innerWidth - (full ? 0 : sidebarWidth) < 900;
  return paneWidth('web', widths[previewWidthKey], innerWidth) < 900;
}

function onResize(changed: () => void): () => void {
  window.addEventListener('resize', changed);
  return () => window.removeEventListener('resize', changed);
}

const useWindowWidth = (): number => useSyncExternalStore(onResize, () => window.innerWidth);

/** Stopped, and nobody has asked to see it. */
const usePreviewIdle = (): boolean =>
  useStore(
    endpoint,
    (now) =>
      now?.preview?.status === 'stopped' && !now.previewExpanded && !now.previewRestarting && !now.fileView,
  );

export interface PaneLayout extends PaneShape {
  /** The `grid-template-columns` of the workspace, and the classes that go with them. */
  columns: string;
  className: string;
}

export function usePaneLayout(): PaneLayout {
  const { widths, chatHidden, full: wantsFull } = useStore(pane);
  useStore(boards);
  const view = viewOf(useSelectedEndpoint());
  const full = wantsFull && view !== 'publish'; // a board has no button that leaves the full view
  const idle = usePreviewIdle();
  const hasMessages = useStore(chat, ({ messages }) => messages.length > 0);
  const previewWidth = paneWidth(view, widths[widthKeyOf(view)], useWindowWidth());
  const folded = idle && hasMessages && !full && !chatHidden && view !== 'publish';
  const shape = { full, folded, chatHidden, previewWidth };
  return {
    ...shape,
    columns: layoutColumns(shape),
    className: classes(full && 'preview-full', chatHidden && 'chat-hidden', folded && 'preview-folded'),
  };
}
