import { hasOwnServer, publishSourceOf } from '../../../shared/products/products.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { ProjectRecord } from '../../../shared/records/project.ts';
import { useStore } from '../../ui/store.ts';
import { openProject } from '../products/open-project.ts';
import { boards, isBoardShown } from '../state/boards.ts';
import { products, useSelectedEndpoint } from '../state/products.ts';

export const hasPublishBoard = (project: ProjectRecord): boolean =>
  publishSourceOf(project) !== null || hasOwnServer(project);

export function useBoardShown(): boolean {
  const project = useSelectedEndpoint();
  return useStore(boards, () => isBoardShown(project));
}

/** Answers the request's time. */
export function openBoardBuild(project: ProjectRecord, os?: StorePlatform, build = false): number {
  const { id } = project;
  const n = Date.now();
  if (products.get().selectedId !== id) openProject(project);
  boards.set(({ open }) => ({ open: [...open, id], request: { id, os, build, n } }));
  return n;
}
