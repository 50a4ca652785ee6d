import { type ReactNode, useState } from 'react';
import { publishMessages } from '../../../../shared/messages/publish/publish-messages.ts';
import type { CloudBuild, CloudSubmission } from '../../../../shared/records/publishing/cloud-app.ts';
import type { OsPublishStatus } from '../../../../shared/release/os-status.ts';
import { firstOpenStep } from '../../../../shared/release/steps.ts';
import type { PublishTranslate } from '../../../release/progress/os-texts.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { useStored } from '../../../ui/hooks/stored.ts';
import { dateTimeInText } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Says } from '../../../ui/signs/sign.tsx';

interface TestStageProps {
  /** The iPhone's way; when it isn't done, testers have an earlier build. */
  status: OsPublishStatus;
  build?: CloudBuild;
  progress: ReactNode;
  disabled: boolean;
  onBuild(): void;
  children: ReactNode;
}

/** Testers have a build of the iPhone app, this one or an earlier one. */
export const isTestStage = ({ os, state }: OsPublishStatus, subs: readonly CloudSubmission[]): boolean =>
  os === 'ios' && (state === 'done' || subs.some(({ testflight }) => testflight?.stage === 'ready'));

const testStageNeedsYou = ({ state, step, who }: OsPublishStatus): boolean =>
  state !== 'done' && step !== undefined && who === 'you';

function stageText({ state, steps, who }: OsPublishStatus, t: PublishTranslate): string {
  const now = firstOpenStep(steps);
  if (state === 'done') return t('pubb.stage.testReady');
  if (!now) return t('pubb.stage.testAgain');
  const step = t(`pubb.prog.${now.key}`);
  if (now.state === 'fail') return t('pubb.stage.again.fail', { step });
  if (now.key === 'upload' && who === 'tova') return t('pubb.stage.again.upload');
  const waits = now.key === 'build' || now.key === 'process' || now.key === 'link' ? now.key : 'wait';
  return t(`pubb.stage.again.${waits}`, { step });
}

function buildTime(build: CloudBuild | undefined, t: PublishTranslate): string {
  if (!build || build.status === 'failed' || build.status === 'canceled') return '';
  return build.status === 'ready'
    ? t('pubb.stage.builtAt', { time: dateTimeInText(build.finished_at ?? build.updated_at) })
    : t('pubb.stage.buildingSince', { time: dateTimeInText(build.created_at) });
}

/** TestFlight, once a build has reached it. It is out of the way unless the person is needed. */
export function TestStageSection({ status, build, progress, disabled, onBuild, children }: TestStageProps) {
  const t = useT(publishMessages);
  const [storedFold, storeFold] = useStored('tova.testStage.folded');
  const [peeking, setPeeking] = useState(false);
  const [stepsShown, setStepsShown] = useState(false);
  const done = status.state === 'done';
  const needsYou = testStageNeedsYou(status);
  const folded = done ? storedFold === '1' : !needsYou && !peeking;
  return (
    <section className="stack">
      <div className="line">
        <Says sign={done ? 'passed' : needsYou ? 'due' : 'waiting'} title={stageText(status, t)} />
        {!done && <small>{buildTime(build, t)}</small>}
        <span className="last acts">
          {done && folded && (
            <Button size="small" disabled={disabled} onClick={onBuild}>
              {t('pubb.buildNew')}
            </Button>
          )}
          {done && !folded && (
            <LinkButton look="quiet" onClick={() => setStepsShown(!stepsShown)}>
              {t(stepsShown ? 'pubb.stage.hide' : 'pubb.stage.show')}
            </LinkButton>
          )}
          {!needsYou && (
            <LinkButton
              look="quiet"
              aria-expanded={!folded}
              onClick={() => (done ? storeFold(folded ? '0' : '1') : setPeeking(folded))}
            >
              {t(folded ? 'pubb.stage.unfold' : 'pubb.stage.fold')}
            </LinkButton>
          )}
        </span>
      </div>
      {!folded && (!done || stepsShown) && progress}
      {!folded && children}
    </section>
  );
}
