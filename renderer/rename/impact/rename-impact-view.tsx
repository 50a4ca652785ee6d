import { useEffect, useState } from 'react';
import { renameMessages } from '../../messages/rename/rename-messages.ts';
import { velmora } from '../../ui/bridge.ts';
import { Button, LinkButton } from '../../ui/controls/button.tsx';
import { SpinnerLine } from '../../ui/controls/tide.tsx';
import { useAction } from '../../ui/hooks/use-action.ts';
import { useT } from '../../ui/language/locale.ts';
import type { Ask } from '../../ui/modal/confirm.tsx';
import { Failure } from '../../ui/notices/failure.tsx';
import { Notice } from '../../ui/notices/notice.tsx';
import { isRenamePlanReady, type RenameJob } from '../job/rename-job.ts';
import { chosenJob, withAppleName } from './choices.ts';
import { RenameImpactList } from './rename-impact-list.tsx';
import { useRenameCode, useRenamePlan } from './use-rename-impact.ts';

interface RenameImpactViewProps {
  projectId: string;
  job: RenameJob;
  setJob(job: RenameJob): void;
  ask: Ask;
  back(): void;
  start(job: RenameJob): void;
}

export function RenameImpactView({ projectId, job, setJob, ask, back, start }: RenameImpactViewProps) {
  const t = useT(renameMessages);
  const planned = useRenamePlan(projectId, job);
  const scanned = useRenameCode(projectId, job);
  const [unticked, setUnticked] = useState<ReadonlySet<string>>(new Set());
  useEffect(() => {
    if (planned.value) setJob(withAppleName(job, planned.value));
  }, [planned.value, job, setJob]);
  // Without the scan, the code would be left out unseen.
  const plan = scanned.state === 'loading' ? undefined : planned.value;
  const chosen = plan && chosenJob(job, plan, scanned.value, unticked);
  const tick = (key: string, on: boolean) =>
    setUnticked(new Set(on ? [...unticked].filter((one) => one !== key) : [...unticked, key]));

  const withdraw = useAction(() => velmora.appStoreAction(projectId, 'withdraw').finally(planned.reload));
  const agrees = (what: 'withdraw' | 'start') =>
    ask({
      title: t(`rename.${what}`),
      body: t(`rename.${what}Body`),
      ok: t(`rename.${what}`),
      danger: what === 'withdraw',
    });
  const loadError = planned.error || scanned.error;
  const reload = () => {
    planned.reload();
    scanned.reload();
  };
  return (
    <div className="rename-phase">
      <Failure error={loadError}>
        <LinkButton onClick={reload}>{t('rename.retry')}</LinkButton>
      </Failure>
      <Failure error={withdraw.error} />
      {!plan && !loadError && <SpinnerLine>{t('rename.loading')}</SpinnerLine>}
      {plan?.blocked && (
        <Notice tone="attention" live>
          {t.word(`rename.blocked.${plan.blocked}`)}
        </Notice>
      )}
      {plan && chosen && <RenameImpactList job={chosen} plan={plan} code={scanned.value} tick={tick} />}
      <footer className="modal-actions">
        <Button onClick={back}>{t('rename.back')}</Button>
        {plan?.blocked === 'review' && plan.canWithdraw ? (
          <Button
            look="danger"
            busy={withdraw.busy}
            onClick={async () => (await agrees('withdraw')) && withdraw.run()}
          >
            {t('rename.withdraw')}
          </Button>
        ) : (
          <Button
            look="primary"
            disabled={!isRenamePlanReady(plan)}
            onClick={async () => chosen && (await agrees('start')) && start(chosen)}
          >
            {t('rename.start')}
          </Button>
        )}
      </footer>
    </div>
  );
}
