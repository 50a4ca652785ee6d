import type { PublishTranslate } from '../../release/progress/os-texts.ts';
import { velmora } from '../../ui/bridge.ts';
import { confirm } from '../../ui/modal/confirm.tsx';
import type { BoardActions } from '../board/state/use-board-state.ts';
import { tellFailure } from '../board/tell-failure.tsx';
import type { FixTurnResult } from './fix-result.ts';
import { RestoredFiles } from './restored-files.tsx';

/** Takes the agent's last fix back; nothing where that can't be, or where the guard makes its own offer. */
export function turnUndoAction(
  fix: FixTurnResult,
  { setTovaFix, check }: Pick<BoardActions, 'setTovaFix' | 'check'>,
  projectId: string,
  t: PublishTranslate,
) {
  const { turnSha, turn, title, undoFiles: files, violations } = fix;
  if (!turnSha || !turn || !files?.length || violations?.length) return undefined;
  const body = (
    <div className="stack muted">
      <p>{t('pubb.tovaFix.undoConfirm', { n: files.length })}</p>
      <RestoredFiles files={files} />
    </div>
  );
  return async (): Promise<void> => {
    const undo = t('pubb.tovaFix.undo');
    if (!(await confirm({ title: undo, ok: undo, body, danger: true }))) return;
    try {
      await velmora.publishTurnUndo(projectId, turnSha, title, turn);
    } catch (failure) {
      setTovaFix({ ...fix, undoFiles: undefined });
      return tellFailure(failure);
    }
    setTovaFix(undefined);
    check(); // which also reads the board again
  };
}
