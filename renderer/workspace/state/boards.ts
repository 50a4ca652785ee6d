import type { ProjectRecord } from '../../../shared/records/project.ts';
import { makeStore } from '../../common/store.ts';
import type { BuildRequest } from '../../publishing/requests/build-requests.ts';

/** The apps whose board stands in the preview's place, and what was last asked of a board. */
export const boards = makeStore<{ open: readonly string[]; request?: BuildRequest }>({ open: [] });

/** A product that was brought in has no preview, so its board is always shown. */
export const isBoardShown = (project: ProjectRecord | undefined): boolean =>
  project !== undefined && (project.source?.kind === 'publish' || boards.get().open.includes(project.id));
