import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { type Step, Steps } from '../../../ui/lists/steps.tsx';
import type { ReleaseT } from '../../pieces/release-words.ts';
import { isAutoSubmitWaiting } from '../state/panel-state.ts';
import type { TestflightStanding } from './testflight-standing.ts';

function buildStep({ building, latest }: TestflightStanding, t: ReleaseT): Step {
  const label = t('ios.stepBuild');
  if (!building || !latest) return { label, state: 'done', note: t('ios.stepDone') };
  const min = Math.max(1, Math.round((Date.now() - Date.parse(latest.created_at)) / 60_000));
  return { label, state: 'now', note: t('ios.stepBuildMin', { min }) };
}

function recordStep({ setUp, block }: TestflightStanding, t: ReleaseT): Step | undefined {
  const label = t('ios.stepAsc');
  if (block?.asc) return { label, state: 'now', still: true, note: t('ios.stepAscSelf') };
  if (setUp?.spinner) return { label, state: 'now', note: t('ios.stepAscRunning') };
  return setUp && { label, state: 'fail', note: t('ios.stepFailed') };
}

/** Build, the app's record at Apple, upload: shown while one of them is under way. */
export function IosSubmitSteps({
  standing,
  onCancelAuto,
}: {
  standing: TestflightStanding;
  onCancelAuto(): void;
}) {
  const t = useT(releaseMessages);
  const { building, uploading } = standing;
  const waits = isAutoSubmitWaiting(standing.auto);
  const record = recordStep(standing, t);
  if (!building && !uploading && !record && !waits) return null;
  const upload: Step = {
    label: t('ios.stepUpload'),
    state: uploading ? 'now' : 'todo',
    note: t(uploading ? 'store.stepRunningShort' : 'store.stepWaiting'),
  };
  const steps = [buildStep(standing, t), record, uploading || record || waits ? upload : undefined];
  return (
    <div className="autosteps stack" role="status">
      <Steps steps={steps.filter((step) => step !== undefined)} />
      {building && waits && (
        <div className="acts">
          <Button size="small" title={t('store.cancelAutoHint')} onClick={onCancelAuto}>
            {t('store.cancelAuto')}
          </Button>
        </div>
      )}
    </div>
  );
}
