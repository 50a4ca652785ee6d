import { useEffect, useRef } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import type { BoardReport } from '../../../shared/records/publishing/publish-board.ts';
import { useLatest } from '../../ui/hooks/use-latest.ts';
import { currentT } from '../../ui/language/locale.ts';
import type { BoardActions } from '../board/state/use-board-state.ts';
import {
  type AutoFix,
  afterAttempt,
  afterReadyBuilds,
  pickAutoFix,
  readAutoFixMemory,
  writeAutoFixMemory,
} from './auto-fix.ts';
import { buildFailedTitle } from './build-failure.ts';

/** Hands a new failure of a build to the agent, and builds again after a clean fix; without a `board` it waits. */
export function useBuildAutoFix(
  projectId: string,
  board: BoardReport | undefined,
  fix: BoardActions['fix'],
): void {
  const latestFix = useLatest(fix);
  /** A request that could not be sent is no attempt, but this view must not try it again and again. */
  const tried = useRef<string[]>([]);
  useEffect(() => {
    if (!board) return;
    const memory = afterReadyBuilds(readAutoFixMemory(projectId), board);
    const titleOf = (target: AutoFix['target']) => buildFailedTitle(target, currentT(publishMessages));
    const picked = pickAutoFix(board, { ...memory, ids: [...memory.ids, ...tried.current] }, titleOf);
    writeAutoFixMemory(projectId, picked ? afterAttempt(memory, picked) : memory);

    async function mend({ target, buildId, req }: AutoFix) {
      let wasSent = false;
      tried.current.push(buildId);
      await latestFix.current(req, {
        rebuild: target,
        onSent: () => {
          wasSent = true;
        },
      });
      if (!wasSent) writeAutoFixMemory(projectId, memory);
    }
    if (picked) mend(picked);
  }, [projectId, board, latestFix]);
}
