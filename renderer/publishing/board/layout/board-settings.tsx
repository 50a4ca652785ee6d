import { hasMobileTarget } from '../../rules/builds/board-layout.ts';
import type { BoardContext } from '../board-context.ts';
import { BuildHistory } from '../rows/build-history.tsx';

/** What few people need, each behind its name. */
export function BoardFolds({ c }: { c: BoardContext }) {
  const { board, platform } = c;
  return hasMobileTarget(board) && <BuildHistory board={board} os={platform.value} />;
}

/** The body of "Accounts & settings". */
export function BoardSettings({ c }: { c: BoardContext }) {
  return (
    <div className="lines">
      <BoardFolds c={c} />
    </div>
  );
}
