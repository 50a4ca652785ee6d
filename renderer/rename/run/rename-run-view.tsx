import { renameMessages } from '../../messages/rename/rename-messages.ts';
import { Button } from '../../ui/controls/button.tsx';
import { onFirstClick } from '../../ui/controls/input/first-click.ts';
import { SpinnerLine } from '../../ui/controls/tide.tsx';
import { useT } from '../../ui/language/locale.ts';
import { Failure } from '../../ui/notices/failure.tsx';
import { useRenameCode } from '../impact/use-rename-impact.ts';
import { isRenameDone, nextRenameStep, type RenameJob, someRenameStep } from '../job/rename-job.ts';
import { runRename, skipRenameStep } from '../job/run-rename.ts';
import { RenameCodeEdits } from './rename-code-edits.tsx';
import { RenameProgressList } from './rename-progress-list.tsx';

interface RenameRunViewProps {
  projectId: string;
  job: RenameJob;
  /** Back to the names. */
  rename(): void;
  abandon(): void;
  end(): void;
}

export function RenameRunView({ projectId, job, rename, abandon, end }: RenameRunViewProps) {
  const t = useT(renameMessages);
  const scan = useRenameCode(projectId, job);
  const running = someRenameStep(job, 'run');
  const next = running ? undefined : nextRenameStep(job);
  const codeIsDue = next === 'code';
  const scanFailed = codeIsDue && scan.state === 'failed';
  const done = isRenameDone(job);
  // The next way on takes this one's place, and a double click must not press both.
  const wayOn = (label: string, go: () => unknown) => (
    <Button look="primary" onClick={onFirstClick(go)}>
      {label}
    </Button>
  );
  return (
    <div className="rename-phase">
      <RenameProgressList
        job={job}
        busy={running}
        onRetry={(step) => runRename(projectId, job, step)}
        onSkip={(step) => skipRenameStep(projectId, job, step)}
      />
      {codeIsDue && scan.value && <RenameCodeEdits edits={scan.value.edits} />}
      {codeIsDue && scan.state === 'loading' && <SpinnerLine>{t('rename.loading')}</SpinnerLine>}
      {scanFailed && <Failure error={scan.error} />}
      <footer className="modal-actions">
        {!done && (
          <Button disabled={running} onClick={abandon}>
            {t('rename.abandon')}
          </Button>
        )}
        {scanFailed && (
          <Button onClick={() => skipRenameStep(projectId, job, 'code')}>{t('rename.skip')}</Button>
        )}
        {scanFailed && wayOn(t('rename.retry'), scan.reload)}
        {job.st.apple?.s === 'fail' && wayOn(t('rename.otherName'), rename)}
        {next && !codeIsDue && wayOn(t('rename.continue'), () => runRename(projectId, job))}
        {codeIsDue && scan.value && wayOn(t('rename.codeGo'), () => runRename(projectId, job, 'code'))}
        {done && wayOn(t('rename.toEnd'), end)}
      </footer>
    </div>
  );
}
