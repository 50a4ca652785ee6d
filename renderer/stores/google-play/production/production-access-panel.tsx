import './production.css';
import { useEffect, useState } from 'react';
import type { ProductionAccessState } from '../../../../shared/records/publishing/release-workflow.ts';
import { isBeingDone } from '../../../../shared/release/task-status.ts';
import { prodAccessMessages } from '../../../messages/prod-access/prod-access-messages.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { friendlyReleaseError } from '../../../ui/errors/release-errors.ts';
import { usePolling } from '../../../ui/hooks/time/use-polling.ts';
import { useLoaded } from '../../../ui/hooks/use-loaded.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Says } from '../../../ui/signs/sign.tsx';
import { isUnderWay } from '../rules/release-tasks.ts';
import { useWizard } from '../wizard-context.ts';
import { ProductionAccessForm } from './production-access-form.tsx';

const pollMs = 15_000;

/** Google's questionnaire, without which a new account can't release to everybody. */
export function ProductionAccessPanel() {
  const t = useT(prodAccessMessages);
  const { project, productionGateMet, ownerName, set } = useWizard();
  const projectId = project.id;
  const {
    value: state,
    error,
    reload,
    replace,
  } = useLoaded(projectId, () => velmora.prodAccessState(projectId));
  const [editing, setEditing] = useState(false);
  const task = state?.task;
  const status = task?.status;
  const loaded = Boolean(state);
  useEffect(() => {
    if (loaded) set({ prodAccessTaskStatus: status });
  }, [loaded, status, set]);
  usePolling(reload, pollMs, isUnderWay(task));

  const loadFailure = error && (
    <p className="muted" role="status">
      {t('pa.loadFail')} <LinkButton onClick={reload}>{t('pa.retryLoad')}</LinkButton>
    </p>
  );
  const stage = state?.productionState;
  const shown =
    stage !== 'granted' && (productionGateMet || task || stage === 'eligible' || stage === 'in_review');
  if (!state || !shown) return loadFailure ? <section className="prod-access">{loadFailure}</section> : null;

  const name = ownerName || t('pa.holderFallback');
  const take = (next: ProductionAccessState) => {
    replace(next);
    setEditing(false);
  };
  function answering(now: ProductionAccessState) {
    if (!now.canEdit) return <p className="muted">{t('pa.readonly')}</p>;
    if (isBeingDone(status)) return null;
    if (status === 'pending' && !editing)
      return (
        <p className="muted">
          {t('pa.editHint', { name })}{' '}
          <LinkButton onClick={() => setEditing(true)}>{t('pa.editAnswers')}</LinkButton>
        </p>
      );
    return <ProductionAccessForm state={now} holder={name} onState={take} />;
  }

  return (
    <section className="prod-access" aria-label={t('pa.title')}>
      <h4>{t('pa.title')}</h4>
      {loadFailure}
      {stage === 'in_review' || status === 'verified' ? (
        <Says sign="passed" title={t(stage === 'in_review' ? 'pa.inReview' : 'pa.st.verified')} />
      ) : (
        <>
          <ProductionAccessTaskLine state={state} holder={name} />
          {answering(state)}
        </>
      )}
    </section>
  );
}

function ProductionAccessTaskLine({
  state: { task, where },
  holder,
}: {
  state: ProductionAccessState;
  holder: string;
}) {
  const t = useT(prodAccessMessages);
  const release = useT(releaseMessages);
  const { canApplySelf, openPlayConsoleAt } = useWizard();
  if (!task) return null;
  if (task.status === 'failed') {
    const title = task.manualQuestion
      ? t('pa.st.manual', { q: task.manualQuestion })
      : t('pa.st.failed', { error: friendlyReleaseError(task.error ?? '', release) });
    return (
      <div className="prod-access-fail" role="alert">
        <Says sign="failed" title={title}>
          {canApplySelf && (
            <Button size="small" onClick={openPlayConsoleAt}>
              {t('pa.openConsole')}
            </Button>
          )}
        </Says>
      </div>
    );
  }
  const waits = task.status === 'pending';
  return (
    <div role="status">
      <Says
        sign={waits ? 'waiting' : 'working'}
        title={t(waits ? 'pa.st.pending' : `pa.st.${where}`, { name: holder })}
      />
    </div>
  );
}
