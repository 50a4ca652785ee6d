import { useState } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { MessageKey, Translate } from '../../../../shared/messages/translate.ts';
import type { GuardViolation } from '../../../../shared/records/publishing/publish-board.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { FixNote } from '../fix-note.tsx';
import type { FixTurnResult } from '../fix-result.ts';

function guardViolationText(
  violation: GuardViolation,
  t: Translate<MessageKey<typeof publishMessages>>,
): string {
  if (violation.kind !== 'eas') return t(`pubb.guard.${violation.kind}`, violation);
  const hasBoth = violation.from !== undefined && violation.to !== undefined;
  return t(hasBoth ? 'pubb.guard.eas' : 'pubb.guard.easOther', violation);
}

interface GuardViolationCardProps {
  fix: FixTurnResult;
  projectId: string;
  disabled: boolean;
  onUndone: (left: GuardViolation[]) => void;
  onConfirm?: () => void;
  onUndoTurn?: () => Promise<void>;
}

interface Way {
  name: 'undo' | 'undoTurn';
  go: () => Promise<void>;
}

export function GuardViolationCard(props: GuardViolationCardProps) {
  const { fix, projectId, onUndone, onConfirm, onUndoTurn } = props;
  const t = useT(publishMessages);
  const [chosen, setChosen] = useState<Way['name']>();
  const undo = useAction((way: Way) => {
    setChosen(way.name);
    return way.go();
  });
  const other = fix.otherFiles ?? 0;
  const disabled = props.disabled || undo.busy;
  const ways: Way[] = [
    { name: 'undo', go: async () => onUndone((await velmora.publishFixGuardUndo(projectId)).violations) },
  ];
  // code that used what was removed has probably gone with it, so the whole turn comes first then
  if (onUndoTurn) ways.splice(other > 0 ? 0 : 1, 0, { name: 'undoTurn', go: onUndoTurn });
  return (
    <FixNote tone="waits" role="alert">
      <b>{t('pubb.guard.title')}</b>
      <ul>
        {fix.violations?.map((violation) => (
          <li key={`${violation.kind}:${violation.name}`}>{guardViolationText(violation, t)}</li>
        ))}
      </ul>
      {other > 0 && <p>{t('pubb.guard.alsoChanged', { n: other })}</p>}
      <small>{t('pubb.guard.hint')}</small>
      {!onUndoTurn && other > 0 && <small>{t('pubb.guard.noTurnUndo')}</small>}
      <Failure error={undo.error} />
      <div className="pubb-tovafix-actions pubb-guard-actions">
        {ways.map((way, place) => (
          <div key={way.name}>
            <Button
              size="small"
              look={place === 0 ? 'primary' : 'plain'}
              busy={undo.busy && chosen === way.name}
              disabled={disabled}
              onClick={() => undo.run(way)}
            >
              {t(`pubb.guard.${way.name}`)}
            </Button>
            <small>{t(`pubb.guard.${way.name}Note`)}</small>
          </div>
        ))}
        {onConfirm && (
          <LinkButton look="quiet" disabled={disabled} onClick={onConfirm}>
            {t('pubb.guard.confirm')}
          </LinkButton>
        )}
      </div>
    </FixNote>
  );
}
