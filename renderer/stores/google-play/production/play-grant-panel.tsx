import './production.css';
import { useEffect, useRef } from 'react';
import { prodAccessMessages } from '../../../messages/prod-access/prod-access-messages.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { friendlyReleaseError } from '../../../ui/errors/release-errors.ts';
import { usePolling } from '../../../ui/hooks/time/use-polling.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { useT } from '../../../ui/language/locale.ts';
import { CopyLink } from '../../../ui/links/outside-links.tsx';
import { Says } from '../../../ui/signs/sign.tsx';
import { isUnderWay } from '../rules/release-tasks.ts';

const pollMs = 20_000;

/** Shown while the service account may not manage the app: a hosted account is asked, an own one gets a guide. */
export function PlayGrantPanel({ projectId, openConsole }: { projectId: string; openConsole?: () => void }) {
  const t = useT(prodAccessMessages);
  const release = useT(releaseMessages);
  const {
    value: grant,
    error,
    reload,
    replace,
  } = useLoaded(projectId, () => velmora.playGrantState(projectId));
  const request = useAction(async (retry: boolean) =>
    replace(await velmora.playGrantRequest(projectId, retry)),
  );
  const task = grant?.task;
  const unasked = grant?.hosted && !task;
  const asked = useRef(false);
  useEffect(() => {
    if (!unasked || asked.current) return;
    asked.current = true;
    request.run(false);
  }, [unasked, request.run]);
  usePolling(reload, pollMs, isUnderWay(task));

  const failed = (title: string, retry: () => void) => (
    <div className="play-grant" role="alert">
      <Says sign="failed" title={title}>
        <LinkButton disabled={request.busy} onClick={retry}>
          {t('g.retry')}
        </LinkButton>
      </Says>
    </div>
  );
  if (!grant && error) return failed(error, reload);
  if (grant?.hosted && (task?.status === 'failed' || request.error))
    return failed(
      t('g.hostedFail', { error: request.error || friendlyReleaseError(task?.error ?? '', release) }),
      () => request.run(true),
    );
  if (!grant?.hosted && grant?.serviceAccountEmail)
    return <PlayGrantOwnSteps email={grant.serviceAccountEmail} openConsole={openConsole} />;
  const done = task?.status === 'verified';
  return (
    <div className="play-grant" role="status">
      <Says
        sign={done ? 'passed' : 'waiting'}
        title={
          grant?.hosted
            ? t(done ? 'g.hostedDone' : 'g.hostedWait')
            : release('release.playForbiddenApplicant')
        }
      />
    </div>
  );
}

function PlayGrantOwnSteps({ email, openConsole }: { email: string; openConsole?: () => void }) {
  const t = useT(prodAccessMessages);
  return (
    <div className="play-grant stack">
      <h4>{t('g.ownTitle')}</h4>
      <ol className="numbered muted">
        <li>
          {t('g.own1')} {openConsole && <LinkButton onClick={openConsole}>{t('pa.openConsole')}</LinkButton>}
        </li>
        <li>
          {t('g.own2')} <code>{email}</code> <CopyLink text={email} label={t('g.copy')} />
        </li>
        <li>{t('g.own3')}</li>
        <li>{t('g.own4')}</li>
      </ol>
    </div>
  );
}
