import { useState } from 'react';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { LinkButton } from '../../ui/controls/button.tsx';
import { useAction } from '../../ui/hooks/use-action.ts';
import { useLoaded } from '../../ui/hooks/use-loaded.ts';
import { useT } from '../../ui/language/locale.ts';
import { Failure } from '../../ui/notices/failure.tsx';
import { FixNote } from './fix-note.tsx';

interface PublishDoctorNoticeProps {
  projectId: string;
  /** The findings are read again whenever it changes. */
  tick: unknown;
  disabled: boolean;
  onChanged: () => void;
  onFixApple?: () => void;
}

const settingNames = (paths: string[]) =>
  [...new Set(paths.map((path) => path.split('.').at(-1)))].join(', ');

/** Damage to an app's set-up for publishing. */
export function PublishDoctorNotice({
  projectId,
  tick,
  disabled,
  onChanged,
  onFixApple,
}: PublishDoctorNoticeProps) {
  const t = useT(publishMessages);
  // Only advice, so a failure isn't told.
  const { value: findings = [], replace } = useLoaded(
    projectId,
    () => velmora.publishDoctor(projectId),
    tick,
  );
  const [restored, setRestored] = useState(false);
  const settle = useAction(async (how: 'restore' | 'dismiss') => {
    setRestored(false);
    if (how === 'dismiss') return replace(await velmora.publishDoctorDismissEas(projectId));
    replace(await velmora.publishDoctorRestoreEas(projectId));
    setRestored(true);
    onChanged();
  });

  if (findings.length === 0 && !restored && !settle.error) return null;
  const eas = findings.find((finding) => finding.kind === 'eas');
  return (
    <FixNote tone={findings.length > 0 ? 'waits' : 'passed'}>
      {findings.some(({ kind }) => kind === 'appleSignIn') && (
        <p>
          {t(onFixApple ? 'pubb.doctor.apple' : 'pubb.doctor.appleNoFix')}{' '}
          {onFixApple && (
            <LinkButton disabled={disabled || settle.busy} onClick={onFixApple}>
              {t('pubb.fixTova')}
            </LinkButton>
          )}
        </p>
      )}
      {eas && (
        <>
          <p>{t('pubb.doctor.eas', { keys: settingNames(eas.keys) })}</p>
          <div className="pubb-tovafix-actions links">
            <LinkButton disabled={disabled || settle.busy} onClick={() => settle.run('restore')}>
              {t('pubb.doctor.restore')}
            </LinkButton>
            <LinkButton
              look="quiet"
              title={t('pubb.doctor.dismissHint')}
              disabled={settle.busy}
              onClick={() => settle.run('dismiss')}
            >
              {t('pubb.doctor.dismiss')}
            </LinkButton>
          </div>
        </>
      )}
      {restored && !eas && <p className="muted">{t('pubb.doctor.restored')}</p>}
      <Failure error={settle.error} />
    </FixNote>
  );
}
