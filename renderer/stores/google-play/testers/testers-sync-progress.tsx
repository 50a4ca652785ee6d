import type { ReleaseTask } from '../../../../shared/records/publishing/release-workflow.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { SpinnerLine } from '../../../ui/controls/tide.tsx';
import { ReleaseErrorText } from '../../../ui/errors/release-error-text.tsx';
import { useSecondTick } from '../../../ui/hooks/time/use-second-tick.ts';
import { minutesAndSeconds } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Progress, Steps } from '../../../ui/lists/steps.tsx';
import { Says } from '../../../ui/signs/sign.tsx';
import { dotted } from '../../pieces/release-words.ts';
import { approvalWaitText } from '../pieces/approval-wait.ts';
import { taskSteps } from '../pieces/task-steps.ts';
import { useWizard } from '../wizard-context.ts';

export function TestersSyncProgress() {
  const t = useT(releaseMessages);
  const {
    workflow: { testers: task, canApprove: self },
    ownerName: name,
  } = useWizard();
  if (!task) return null;
  const holder = t(self ? 'release.sync.s2Self' : name ? 'release.sync.s2Named' : 'release.sync.s2', {
    name,
  });
  const steps = taskSteps(task, [t('release.sync.s1'), holder, t('release.sync.s3'), t('release.sync.s4')], {
    pending: approvalWaitText(t, task, { self, name }),
    confirmed: t('release.sync.queued'),
  });
  return (
    <aside className="release-sync stack" data-status={task.status} aria-label={t('release.sync.title')}>
      {task.status === 'running' ? <Running task={task} /> : <Steps steps={steps} />}
      {task.status === 'failed' && <Failed error={task.error} />}
      {task.status === 'verified' && <p className="remark">{t('release.sync.done')}</p>}
    </aside>
  );
}

const runSteps = ['open', 'countries', 'list', 'verify', 'select'] as const;
const slowAfterSeconds = 360;

function Running({ task: { progress, startedAt } }: { task: ReleaseTask }) {
  const t = useT(releaseMessages);
  useSecondTick();
  const step = runSteps.find((known) => known === progress?.step) ?? 'open';
  const at = runSteps.indexOf(step);
  const words = t('release.run.stepOf', {
    n: at + 1,
    total: runSteps.length,
    name: t(`release.run.${step}`),
  });
  const seconds = startedAt ? Math.max(0, Math.floor((Date.now() - Date.parse(startedAt)) / 1000)) : 0;
  return (
    <>
      <SpinnerLine>{words}</SpinnerLine>
      <Progress value={(at + 0.5) / runSteps.length} label={words} />
      {startedAt && (
        <p className="remark" aria-live="off">
          {dotted(
            t('release.run.elapsed', { time: minutesAndSeconds(seconds) }),
            t('release.sync.runningHint'),
          )}
        </p>
      )}
      {seconds > slowAfterSeconds && <p className="muted">{t('release.run.slow')}</p>}
    </>
  );
}

function Failed({ error }: { error?: string }) {
  const t = useT(releaseMessages);
  const wizard = useWizard();
  const setupFirst = !wizard.setupDone && !wizard.workflow.testersApplied;
  const why = setupFirst ? (
    t('release.errSetupFirst')
  ) : (
    <ReleaseErrorText raw={error} fallback={t('release.sync.unknown')} />
  );
  return (
    <Says sign="failed" title={t('release.sync.failed')} note={why}>
      {setupFirst ? (
        <Button look="primary" onClick={() => wizard.selectStep('listing')}>
          {t('release.goSetup')}
        </Button>
      ) : (
        <Button
          look={wizard.editingTesters ? 'plain' : 'primary'}
          disabled={wizard.isBusy || wizard.dirty || wizard.readOnly}
          onClick={() => wizard.requestAction('testers', { retry: true })}
        >
          {t('release.sync.retry')}
        </Button>
      )}
    </Says>
  );
}
