import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { GuardViolation } from '../../../../shared/records/publishing/publish-board.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Fold } from '../../../ui/controls/fold.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { confirm } from '../../../ui/modal/confirm.tsx';
import type { FixTurnResult } from '../fix-result.ts';
import { RestoredFiles } from '../restored-files.tsx';
import { GuardViolationCard } from './guard-violation-card.tsx';

interface FixGuardBannerProps {
  fix: FixTurnResult;
  projectId: string;
  disabled: boolean;
  /** Something was restored: show this instead, and read the board again. null after the whole turn: check again too. */
  onRestored: (left: FixTurnResult | null) => void;
  onRebuild?: () => void;
}

/** The decision about what the repair of a build took away. */
export function FixGuardBanner({ fix, projectId, disabled, onRestored, onRebuild }: FixGuardBannerProps) {
  const t = useT(publishMessages);
  const { turnFiles = [], undoFiles: _undoFiles, turn: _turn, ...rest } = fix;
  const leave = (violations: GuardViolation[]) => onRestored({ ...rest, violations });

  async function undoTurn() {
    const title = t('pubb.guard.undoTurn');
    const body = <TurnUndoConfirmBody files={turnFiles} />;
    if (!(await confirm({ title, body, ok: title, danger: true }))) return;
    const { violations } = await velmora.publishFixGuardUndoTurn(projectId);
    if (violations.length > 0) leave(violations);
    else onRestored(null);
  }

  function keep() {
    // a record that stays is dropped once the new build is seen
    velmora.publishFixGuardDone(projectId).catch(() => {});
    onRebuild?.();
  }

  return (
    <GuardViolationCard
      fix={fix}
      projectId={projectId}
      disabled={disabled}
      onUndone={leave}
      onUndoTurn={turnFiles.length > 0 ? undoTurn : undefined}
      onConfirm={onRebuild && keep}
    />
  );
}

function TurnUndoConfirmBody({ files }: { files: string[] }) {
  const t = useT(publishMessages);
  return (
    <div className="stack">
      <p className="muted">{t('pubb.guard.turnConfirm', { n: files.length })}</p>
      <Fold summary={t('pubb.guard.turnFilesH', { n: files.length })}>
        <RestoredFiles files={files} />
      </Fold>
    </div>
  );
}
