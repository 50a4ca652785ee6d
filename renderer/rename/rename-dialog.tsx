import './rename.css';
import { useState } from 'react';
import { stepsOf } from '../../shared/release/steps.ts';
import { renameMessages } from '../messages/rename/rename-messages.ts';
import { StepProgress } from '../publishing/board/steps/step-progress.tsx';
import { announceReleaseChange } from '../release/caches/release-change.ts';
import { useIosRelease } from '../stores/app-store/ios-release-context.ts';
import { IosScreenshotsSection } from '../stores/app-store/listing/sections/ios-screenshots-section.tsx';
import { tellWindow } from '../ui/hooks/window-events.ts';
import { useT } from '../ui/language/locale.ts';
import { useConfirm } from '../ui/modal/confirm.tsx';
import { Modal } from '../ui/modal/modal.tsx';
import { RenameEndView } from './end/rename-end-view.tsx';
import { RenameImpactView } from './impact/rename-impact-view.tsx';
import { saveRenameJob, useBegunRenameJob } from './job/kept-jobs.ts';
import { isRenameDone, newRenameJob, type RenameJob, someRenameStep } from './job/rename-job.ts';
import { runRename } from './job/run-rename.ts';
import { RenameNameForm } from './name/rename-name-form.tsx';
import { RenameRunView } from './run/rename-run-view.tsx';

const renamePhases = ['name', 'impact', 'run', 'end'] as const;
type Phase = (typeof renamePhases)[number];

export interface RenameDialogProps {
  /** The names it has now. */
  product: string;
  store: string;
  onClose(): void;
}

function firstPhase(begun?: RenameJob): Phase {
  if (!begun) return 'name';
  return isRenameDone(begun) && !someRenameStep(begun, 'warn') ? 'end' : 'run';
}

export function RenameDialog({ product, store, onClose }: RenameDialogProps) {
  const t = useT(renameMessages);
  const { projectId, appStore, reload } = useIosRelease();
  const [question, ask] = useConfirm(t('rename.back'));
  const begun = useBegunRenameJob(projectId);
  const [planned, setPlanned] = useState<RenameJob>();
  const [phase, setPhase] = useState(firstPhase(begun));

  const close = () => {
    reload();
    onClose();
    tellWindow('tova:renamed', projectId);
    announceReleaseChange(projectId);
  };
  const finish = () => {
    saveRenameJob(projectId, undefined);
    close();
  };
  const plan = (newStore: string, short: string) => {
    setPlanned(newRenameJob([store, product], newStore, short));
    setPhase('impact');
  };
  const start = (job: RenameJob) => {
    setPhase('run');
    runRename(projectId, job);
  };
  const tryOtherName = () => {
    setPlanned(begun);
    saveRenameJob(projectId, undefined);
    setPhase('name');
  };
  const abandon = async () => {
    const title = t('rename.abandon');
    if (await ask({ title, body: t('rename.abandonBody'), ok: title, danger: true })) finish();
  };

  const done = { name: phase !== 'name', impact: Boolean(begun), run: phase === 'end', end: false };
  return (
    <Modal
      title={t('rename.title')}
      className="hanging rename"
      onClose={someRenameStep(begun, 'run') ? undefined : close}
    >
      <StepProgress steps={stepsOf(renamePhases, done)} label={({ key }) => t(`rename.s.${key}`)} />
      {phase === 'name' && (
        <RenameNameForm
          {...{ projectId, product, store }}
          ascAppId={appStore.ascAppId}
          job={planned}
          onProduct={close}
          onNext={plan}
        />
      )}
      {phase === 'impact' && planned && (
        <RenameImpactView
          {...{ projectId, ask, start }}
          job={planned}
          setJob={setPlanned}
          back={() => setPhase('name')}
        />
      )}
      {phase === 'run' && !planned && <p className="muted">{t('rename.resume')}</p>}
      {phase === 'run' && begun && (
        <RenameRunView
          {...{ projectId, abandon }}
          job={begun}
          rename={tryOtherName}
          end={() => setPhase('end')}
        />
      )}
      {phase === 'end' && begun && (
        <RenameEndView job={begun} finish={finish} screenshots={<IosScreenshotsSection startsOpen />} />
      )}
      {question}
    </Modal>
  );
}
