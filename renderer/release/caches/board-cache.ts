import { fieldOf } from '../../../shared/as-object.ts';
import type { BoardReport } from '../../../shared/records/publishing/publish-board.ts';
import { makeProjectCache } from './project-cache.ts';

const recentMs = 15 * 60_000;

const isBoard = (stored: unknown): stored is BoardReport =>
  Array.isArray(fieldOf(stored, 'rows')) && Boolean(fieldOf(stored, 'source'));

export const boardCache = makeProjectCache('tova.pubBoard', isBoard, { field: 'board', longest: Infinity });

/** A board from local storage doesn't count, however young it is. */
export function boardLoadedRecently(projectId: string, now = Date.now()): boolean {
  const loadedAt = boardCache.get(projectId)?.loadedAt;
  return loadedAt !== undefined && now - loadedAt < recentMs;
}
