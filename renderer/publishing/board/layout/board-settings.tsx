import { CheckList } from '../../checkup/check-list.tsx';
import { hasMobileTarget, isFocusLayout } from '../../rules/builds/board-layout.ts';
import type { BoardContext } from '../board-context.ts';
import { BuildHistory } from '../rows/build-history.tsx';

/** What few people need, each behind its name. */
export function BoardFolds({ c }: { c: BoardContext }) {
  const { board, platform } = c;
  return hasMobileTarget(board) && <BuildHistory board={board} os={platform.value} />;
}

export function BoardCheckup({ c: { board, b, props, platform, disabled, act } }: { c: BoardContext }) {
  return (
    <CheckList
      check={board.check}
      platform={isFocusLayout(board) ? platform.value : undefined}
      projectId={props.project.id}
      tova={Boolean(board.source.tova)}
      disabled={disabled}
      fixing={b.busy?.match(/^fix:(.*)/)?.[1]}
      checking={b.busy === 'check'}
      onFix={(req) => act({ kind: 'fix', req })}
      onRerun={b.check}
    />
  );
}

/** The body of "Accounts & settings". */
export function BoardSettings({ c }: { c: BoardContext }) {
  return (
    <div className="lines">
      <BoardFolds c={c} />
      <BoardCheckup c={c} />{' '}
    </div>
  );
}
