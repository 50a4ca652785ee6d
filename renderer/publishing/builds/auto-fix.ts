import { fieldOf } from '../../../shared/as-object.ts';
import type { StorePlatform } from '../../../shared/records/product-code.ts';
import type { BoardReport, FixRequest } from '../../../shared/records/publishing/publish-board.ts';
import { storeRowsOf } from '../../../shared/release/store-rows.ts';
import { readStoredJson, writeStored } from '../../ui/hooks/stored.ts';
import { buildFixRequest, failureText, fixRefusal } from './build-failure.ts';
import { autoFixStopped, dayMs } from './failure-stats.ts';

export interface AutoFixMemory {
  /** The builds that the agent was given unasked. */
  ids: string[];
  /** Attempts since the system last had a ready build. */
  streak: Partial<Record<StorePlatform, number>>;
}

export interface AutoFix {
  target: StorePlatform;
  buildId: string;
  req: FixRequest;
}

const mostAttempts = 2;
const keyOf = (projectId: string) => `tova.autoFix.${projectId}`;

/** Keeps the limits when local storage fails. */
const written = new Map<string, AutoFixMemory>();

export function readAutoFixMemory(projectId: string): AutoFixMemory {
  const memory = written.get(projectId) ?? readStoredJson(keyOf(projectId));
  const ids = fieldOf(memory, 'ids');
  const attempts = (os: StorePlatform) => Number(fieldOf(fieldOf(memory, 'streak'), os)) || 0;
  return {
    ids: Array.isArray(ids) ? ids : [],
    streak: { ios: attempts('ios'), android: attempts('android') },
  };
}

export function writeAutoFixMemory(projectId: string, { ids, streak }: AutoFixMemory): void {
  const kept = { ids: ids.slice(-20), streak };
  written.set(projectId, kept);
  writeStored(keyOf(projectId), JSON.stringify(kept));
}

export function afterReadyBuilds({ ids, streak }: AutoFixMemory, board: BoardReport): AutoFixMemory {
  const ready = storeRowsOf(board).filter(({ status }) => status === 'ready');
  return { ids, streak: { ...streak, ...Object.fromEntries(ready.map(({ target }) => [target, 0])) } };
}

export const afterAttempt = (
  { ids, streak }: AutoFixMemory,
  { buildId, target }: AutoFix,
): AutoFixMemory => ({
  ids: [...ids, buildId],
  streak: { ...streak, [target]: (streak[target] ?? 0) + 1 },
});

/** The failed build that the agent is to mend without being asked. */
export function pickAutoFix(
  board: BoardReport,
  memory: AutoFixMemory,
  titleOf: (target: StorePlatform) => string,
  now = Date.now(),
): AutoFix | undefined {
  if (!board.source.tova) return undefined;
  for (const { target, status, build, codeSince } of storeRowsOf(board)) {
    if (status !== 'failed' || !build || memory.ids.includes(build.id)) continue;
    if ((memory.streak[target] ?? 0) >= mostAttempts || autoFixStopped(board, target, now)) continue;
    if (now - Date.parse(build.finished_at ?? build.updated_at) > dayMs) continue;
    if (!failureText(build).trim() || fixRefusal(build, codeSince)) continue;
    return { target, buildId: build.id, req: buildFixRequest(build, target, titleOf(target)) };
  }
  return undefined;
}
