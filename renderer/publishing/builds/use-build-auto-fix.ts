import { useEffect } from 'react';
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
  useEffect(() => {
    if (!board) return;
    const memory = afterReadyBuilds(readAutoFixMemory(projectId), board);
    const titleOf = (target: AutoFix['target']) => buildFailedTitle(target, currentT(publishMessages));
    const picked = pickAutoFix(board, memory, titleOf);
    writeAutoFixMemory(projectId, picked ? afterAttempt(memory, picked) : memory);
    if (picked) latestFix.current(picked.req, picked.target);
  }, [projectId, board, latestFix]);
}
