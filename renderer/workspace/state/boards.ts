import type { ProjectRecord } from '../../../shared/records/project.ts';
import type { BuildRequest } from '../../publishing/builds/requests/build-requests.ts';
import { makeStore, patch } from '../../ui/store.ts';

interface BoardsState {
  /** The apps whose board stands in the preview's place. */
  open: readonly string[];
  request?: BuildRequest;
  /** The selected app's closed board has news. */
  nudged?: boolean;
}

export const boards = makeStore<BoardsState>({ open: [] });

export const closeBoard = (projectId: string): void =>
  patch(boards, { open: boards.get().open.filter((id) => id !== projectId) });

/** A product that was brought in has none. */
export const hasPreview = (project: ProjectRecord | undefined): boolean =>
  project?.source?.kind !== 'publish';

export const isBoardShown = (project: ProjectRecord | undefined): boolean =>
  project !== undefined && (!hasPreview(project) || boards.get().open.includes(project.id));
