import { endpointMode } from '../../../shared/products/products.ts';
import type { PreviewStart, PreviewState } from '../../../shared/records/preview-state.ts';
import type { ProjectRecord, WebFormat } from '../../../shared/records/project.ts';
import { velmora } from '../../ui/bridge.ts';
import { friendlyError } from '../../ui/errors/friendly-error.ts';
import { closeBoard, hasPreview } from '../state/boards.ts';
import { changeEndpoint, type EndpointState, endpoint, type FileView } from '../state/endpoint.ts';
import { previewFrame, tellPage } from './page/preview-frame.ts';
import { isPreviewNarrow } from './pane-layout.ts';

const withoutAddress = (status: PreviewState['status']): PreviewState => ({
  status,
  port: null,
  url: null,
  lanUrl: null,
  apiUrl: null,
  apiLanUrl: null,
});

function changeSelected(change: Partial<EndpointState>): void {
  const projectId = endpoint.get()?.projectId;
  if (projectId) changeEndpoint(projectId, change);
}

export const isRunning = (preview?: PreviewState): boolean =>
  preview?.status === 'ready' || preview?.status === 'starting';

/** Whether opening an endpoint starts its preview. */
export function shouldStartPreview(
  project: ProjectRecord,
  preview: PreviewState | null | undefined,
  hasMessages: boolean,
): boolean {
  return hasMessages && hasPreview(project) && (!preview || preview.status === 'stopped');
}

export function initialViewport(project: ProjectRecord): WebFormat {
  const isForDesktops = endpointMode(project) === 'web' && (project.targets?.includes('pc') ?? true);
  return isForDesktops && !isPreviewNarrow() ? 'pc' : 'h5';
}

/** Never fails: the pane tells of a start that did, and offers its repair. */
export async function startPreview({ id }: Pick<ProjectRecord, 'id'>, options?: PreviewStart): Promise<void> {
  changeEndpoint(id, { preview: withoutAddress('starting'), previewRestarting: false });
  try {
    changeEndpoint(id, { preview: await velmora.previewStart(id, options) });
  } catch (failure) {
    changeEndpoint(id, { preview: { ...withoutAddress('error'), failure: friendlyError(failure) } });
  }
}

export async function togglePreview(): Promise<void> {
  const now = endpoint.get();
  if (!now) return;
  closeFileView();
  if (!isRunning(now.preview) && !now.previewRestarting) return startPreview({ id: now.projectId });
  changeEndpoint(now.projectId, { previewRestarting: false });
  await velmora.previewStop(now.projectId);
  changeEndpoint(now.projectId, { preview: withoutAddress('stopped') });
}

export const restartPreview = () => startAfresh({ clearCache: true });
export const showPagesOnly = () => startAfresh({ pagesOnly: true });

async function startAfresh(options: PreviewStart): Promise<void> {
  const now = endpoint.get();
  if (!now || now.previewRestarting) return;
  const id = now.projectId;
  changeEndpoint(id, { previewErrors: [], previewRestarting: true, fileView: undefined });
  try {
    await velmora.previewStop(id);
  } catch (error) {
    changeEndpoint(id, { previewRestarting: false });
    throw error;
  }
  const after = endpoint.get();
  const wasStopped = after?.projectId === id && !after.previewRestarting;
  if (!wasStopped) await startPreview({ id }, options);
}

/** The browser ends a page that hangs half a second after its frame. */
const leavingMs = 1000;

/** A page that hangs would keep its frame for ever: the next gets a frame of its own. */
async function replaceFrame(projectId: string, previewPath: string): Promise<void> {
  changeEndpoint(projectId, { previewPath, previewRestarting: true });
  await new Promise((resume) => setTimeout(resume, leavingMs));
  changeEndpoint(projectId, { previewRestarting: false });
}

export async function refreshPreview(): Promise<void> {
  const now = endpoint.get();
  if (!now) return;
  // Its front page may be there by now, and elsewhere.
  if (now.hasNoFrontPage) await replaceFrame(now.projectId, '/');
  else if (!(await velmora.previewReload())) await replaceFrame(now.projectId, now.framePath);
}

/** Nothing can be seen in the pane while the publish board stands there. */
function uncoverPane(): void {
  const projectId = endpoint.get()?.projectId;
  if (projectId) closeBoard(projectId);
}

/** A reply's "view": shows the product as it is now. */
export async function viewPreview(): Promise<void> {
  uncoverPane();
  const preview = endpoint.get()?.preview;
  closeFileView();
  if (preview?.url) await refreshPreview();
  else if (!isRunning(preview)) await togglePreview();
}

export async function navigatePreview(path: string): Promise<void> {
  const now = endpoint.get();
  if (!now) return;
  const { projectId, previewPath } = now;
  changeEndpoint(projectId, { framePath: path });
  if (!(await velmora.previewAnswers())) return replaceFrame(projectId, path);
  changeEndpoint(projectId, { previewPath: path });
  // Sent there before, it would stay where it is now.
  const frame = previewFrame();
  if (path === previewPath) frame?.setAttribute('src', frame.src);
}

export function setPicking(on: boolean): void {
  changeSelected({ picking: on });
  tellPage({ type: 'tova:pick', on });
}

/** Another frame shows the page then, which knows nothing of the picking. */
export function setViewport(viewport: WebFormat): void {
  setPicking(false);
  changeSelected({ viewport });
}

export function openFileView(fileView: FileView): void {
  uncoverPane();
  changeSelected({ fileView, picking: false });
}

export const closeFileView = (): void => changeSelected({ fileView: undefined });
export const expandPreview = (): void => changeSelected({ previewExpanded: true });
export const clearPickedElement = (): void => changeSelected({ pickedElement: undefined });
export const showAnswer = (): void => changeSelected({ hasNoFrontPage: undefined });
export const clearPreviewErrors = (): void => changeSelected({ previewErrors: [] });
