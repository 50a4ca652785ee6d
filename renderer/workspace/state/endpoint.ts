import type { ProjectAiStatus } from '../../../shared/bridge/areas/projects.ts';
import type { SyncStatus } from '../../../shared/bridge/areas/sync.ts';
import type { PickedElement } from '../../../shared/records/preview-page-message.ts';
import type { PreviewState } from '../../../shared/records/preview-state.ts';
import type { WebFormat } from '../../../shared/records/project.ts';
import { makeStore, useStore } from '../../ui/store.ts';

/** An error that the running page has reported. */
export interface PreviewError {
  path: string;
  kind: string;
  message: string;
}

/** A file that the pane shows in place of the running product. */
export interface FileView {
  projectId: string;
  path: string;
  /** Its path on the website. */
  online: string | null;
}

/** Whatever belongs to the selected endpoint and to no other. */
export interface EndpointState {
  projectId: string;
  /** Missing until the chat has loaded. */
  preview?: PreviewState;
  previewErrors: readonly PreviewError[];
  /** The server runs, and the first page that it gives is missing. */
  hasNoFrontPage?: boolean;
  /** The person has unfolded the pane of a stopped preview. */
  previewExpanded?: boolean;
  /** It has stopped only to start again. */
  previewRestarting?: boolean;
  previewStartingSince?: number;
  viewport: WebFormat;
  /** The path that the frame was sent to, and the one its page reports. */
  previewPath: string;
  framePath: string;
  fileView?: FileView;
  picking: boolean;
  pickedElement?: Pick<PickedElement, 'tag' | 'text' | 'path' | 'heading' | 'page'>;
  tasksMarkdown?: string;
  aiStatus?: ProjectAiStatus;
  syncState?: SyncStatus;
  /** Why the cloud's newer version didn't arrive. */
  pullError?: string;
}

/** Replaced whole when another endpoint is selected. */
export const endpoint = makeStore<EndpointState | undefined>(undefined);

export const freshEndpoint = (projectId: string, viewport: WebFormat): EndpointState => ({
  projectId,
  previewErrors: [],
  viewport,
  previewPath: '/',
  framePath: '/',
  picking: false,
});

/** As the person should see it: a restart is one start. */
export const shownPreviewStatus = (now?: EndpointState): PreviewState['status'] | undefined =>
  now?.previewRestarting ? 'starting' : now?.preview?.status;

/** What was said about one address, or one status, of the preview ends with it. */
function followPreview(earlier: EndpointState, next: EndpointState): EndpointState {
  const { preview } = next;
  const { preview: before } = earlier;
  const isStarting = shownPreviewStatus(next) === 'starting';
  const wasStarting = shownPreviewStatus(earlier) === 'starting';
  const ofPage = {
    previewErrors: [],
    hasNoFrontPage: undefined,
    previewPath: '/',
    framePath: '/',
    picking: false,
  };
  // It may have begun while another endpoint was selected.
  const startedAt = preview?.status === 'starting' ? preview.startedAt : undefined;
  const hasMoved = (preview?.url ?? null) !== (before?.url ?? null);
  return {
    ...next,
    ...(hasMoved && { ...ofPage, pickedElement: undefined }),
    ...(preview?.status !== before?.status && { previewExpanded: false }),
    ...(isStarting !== wasStarting && {
      previewStartingSince: isStarting ? (startedAt ?? Date.now()) : undefined,
    }),
  };
}

/** Does nothing once another endpoint is selected, so a late answer needs no guard of its own. */
export function changeEndpoint(
  projectId: string,
  change: Partial<EndpointState> | ((now: EndpointState) => Partial<EndpointState>),
): void {
  endpoint.set((now) => {
    if (now?.projectId !== projectId) return now;
    return followPreview(now, { ...now, ...(change instanceof Function ? change(now) : change) });
  });
}

export const useEndpoint = <Field extends keyof EndpointState>(field: Field) =>
  useStore(endpoint, (now) => now?.[field]);
