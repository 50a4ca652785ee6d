import type { PushKey, PushKeyState } from '../../../../shared/records/publishing/push-key.ts';
import { pushKeyMessages } from '../../../messages/push-key/push-key-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useT } from '../../../ui/language/locale.ts';
import { confirm } from '../../../ui/modal/confirm.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { Notice } from '../../../ui/notices/notice.tsx';
import { PushBackendSetup } from '../backend/push-backend-setup.tsx';
import { PushEnvTable } from '../backend/push-env-table.tsx';
import type { PushPiece } from '../push-state.ts';
import { pickPushKey } from './pick-push-key.ts';

export function PushKeySummary({ stored, ...piece }: PushPiece & { stored: PushKey }) {
  const t = useT(pushKeyMessages);
  const { projectId, state, onState } = piece;
  const { keyId, teamId, fileName, check } = stored;
  const { run, busy, error } = useAction(async (call: () => Promise<PushKeyState>) => onState(await call()));
  const remove = async () => {
    if (await confirm({ title: t('removeConfirm'), ok: t('remove'), danger: true }))
      await run(() => velmora.iosPushRemove(projectId));
  };
  return (
    <>
      <div className="ipush-key">
        <p>{t('keyLine', { keyId, teamId, file: fileName })}</p>
        <div className="acts ipush-actions">
          <LinkButton disabled={busy} onClick={() => run(() => velmora.iosPushVerify(projectId))}>
            {t(busy ? 'picking' : 'recheck')}
          </LinkButton>
          <LinkButton disabled={busy} onClick={() => run(() => pickPushKey(projectId, teamId))}>
            {t('replace')}
          </LinkButton>
          <LinkButton look="danger" disabled={busy} onClick={remove}>
            {t('remove')}
          </LinkButton>
        </div>
      </div>
      {state.unsaved && (
        <Notice tone="attention" icon="alert">
          {t('unsaved')}
        </Notice>
      )}
      <Failure error={error} />
      {check && check !== 'ok' && <Failure error={t(`check.${check}`, { bundle: state.bundleId ?? '' })} />}
      <PushBackendSetup {...piece} manual={<PushEnvTable projectId={projectId} state={state} />} />
    </>
  );
}
