import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { ReleaseErrorText } from '../../../ui/errors/release-error-text.tsx';
import { remedyFor } from '../../../ui/errors/release-errors.ts';
import { useSecondTick } from '../../../ui/hooks/time/use-second-tick.ts';
import { minutesAndSeconds } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Progress, Steps } from '../../../ui/lists/steps.tsx';
import { type ClosedTestPipe, pipelineStepKeys, uploadIdx } from '../rules/closed-test-pipe.ts';
import { stepNumber } from '../rules/steps.ts';
import { useWizard } from '../wizard-context.ts';

const slowUploadSeconds = 900;

function PipelineRunningStep({ pipe: { activeIdx, notes } }: { pipe: ClosedTestPipe }) {
  const t = useT(releaseMessages);
  const { submission } = useWizard();
  const started = activeIdx === uploadIdx ? submission?.created_at : undefined;
  useSecondTick(Boolean(started));
  const seconds = started ? Math.max(0, Math.round((Date.now() - Date.parse(started)) / 1000)) : 0;
  const [total, note] = [pipelineStepKeys.length, notes[activeIdx]];
  const title = t('release.pipe.nowStep', {
    n: activeIdx + 1,
    total,
    name: t.built(pipelineStepKeys[activeIdx] ?? ''),
  });
  const told = [started && t('release.run.elapsed', { time: minutesAndSeconds(seconds) }), note && t(note)];
  return (
    <div className="stack release-run">
      <p>{title}</p>
      <Progress value={(activeIdx + 0.5) / total} label={title} />
      <p className="muted">{told.filter(Boolean).join(' · ')}</p>
      {seconds > slowUploadSeconds && <p>{t('release.pipe.slowUpload')}</p>}
    </div>
  );
}

function Remedy({ pipe: { failIdx, failText = '' } }: { pipe: ClosedTestPipe }) {
  const t = useT(releaseMessages);
  const { isBusy, dirty, onRebuild, selectStep, submitTrack } = useWizard();
  if (failIdx === 0)
    return (
      <Button look="primary" onClick={() => selectStep('testers')}>
        {t('release.goStep', { n: stepNumber('testers') })}
      </Button>
    );
  const remedy = remedyFor(failText);
  if (remedy === 'rebuild')
    return (
      onRebuild && (
        <Button look="primary" disabled={isBusy} onClick={() => onRebuild()}>
          {t('build.rebuild')}
        </Button>
      )
    );
  if (!remedy) return null;
  return (
    <Button look="primary" disabled={isBusy || dirty} onClick={() => submitTrack('closed')}>
      {t('release.pipe.retry')}
    </Button>
  );
}

function PipelineFailure({ pipe }: { pipe: ClosedTestPipe }) {
  const t = useT(releaseMessages);
  const { readOnly } = useWizard();
  return (
    <div className="stack release-sync-fail">
      <div role="alert">
        <b>{t('release.pipe.failAt', { step: t.built(pipelineStepKeys[pipe.failIdx] ?? '') })}</b>
        <ReleaseErrorText raw={pipe.failText} fallback={t('release.sync.unknown')} />
      </div>
      {!readOnly && (
        <div className="acts">
          <Remedy pipe={pipe} />
        </div>
      )}
    </div>
  );
}

/** The five stages between a list of testers and a link by which they can join. */
export function ClosedTestPipeline() {
  const t = useT(releaseMessages);
  const { closedTestPipe: pipe, stepLocked } = useWizard();
  if (!pipe || stepLocked.test || pipe.states.every((state) => state === 'done')) return null;
  const steps = pipelineStepKeys.map((key, at) => {
    const note = pipe.runs ? undefined : pipe.notes[at];
    const still = key === 'release.pipe.s4' || pipe.notes[at] === 'release.pipe.s3Manual';
    return { label: t(key), state: pipe.states[at] ?? 'todo', note: note && t(note), still };
  });
  return (
    <aside className="stack narrow release-sync release-pipe" aria-label={t('release.pipe.title')}>
      <Steps steps={steps} />
      {pipe.runs && <PipelineRunningStep pipe={pipe} />}
      {pipe.failed && <PipelineFailure pipe={pipe} />}
    </aside>
  );
}
