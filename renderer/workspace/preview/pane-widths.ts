export const sidebarWidth = 240;
const chatMinWidth = 360;
export const minPreviewWidth = 380;
const splitterWidth = 6;
const railWidth = 44;

/** What fills the pane; each has a default width of its own. */
export type PaneView = 'web' | 'app' | 'publish';

export function limitPreviewWidth(width: number, windowWidth: number): number {
  const widest = windowWidth - sidebarWidth - chatMinWidth - splitterWidth;
  return Math.max(minPreviewWidth, Math.min(width, widest));
}

function defaultWidth(view: PaneView, windowWidth: number): number {
  const room = windowWidth - sidebarWidth;
  if (view === 'publish') return room - chatMinWidth - 40;
  return view === 'app' ? 470 : Math.max(480, Math.round(room / 2), room - 440);
}

/** `chosen` is 0 while the person has chosen none. */
export const paneWidth = (view: PaneView, chosen: number, windowWidth: number): number =>
  limitPreviewWidth(chosen || defaultWidth(view, windowWidth), windowWidth);

export interface PaneShape {
  full: boolean;
  folded: boolean;
  chatHidden: boolean;
  previewWidth: number;
}

export function layoutColumns({ full, folded, chatHidden, previewWidth }: PaneShape): string {
  if (full) return 'minmax(0, 1fr)';
  if (folded) return `${sidebarWidth}px minmax(0, 1fr) 0px ${railWidth}px`;
  if (chatHidden) return `${sidebarWidth}px ${splitterWidth}px minmax(0, 1fr)`;
  return `${sidebarWidth}px minmax(${chatMinWidth}px, 1fr) ${splitterWidth}px ${previewWidth}px`;
}
