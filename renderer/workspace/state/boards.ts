import type { ProjectRecord } from '../../../shared/records/project.ts';
import { makeStore } from '../../common/store.ts';
import type { BuildRequest } from '../../publishing/requests/build-requests.ts';

interface BoardsState {
  /** The apps whose board stands in the preview's place. */
  open: readonly string[];
  request?: BuildRequest;
  /** The selected app's closed board has news. */
  nudged?: boolean;
}

export const boards = makeStore<BoardsState>({ open: [] });

/** A product that was brought in has no preview, so its board is always shown. */
export const isBoardShown = (project: ProjectRecord | undefined): boolean =>
  project !== undefined && (project.source?.kind === 'publish' || boards.get().open.includes(project.id));
