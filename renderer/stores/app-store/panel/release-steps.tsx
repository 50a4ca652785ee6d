import { useState } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { submitBlockers } from '../../../release/app-store/app-store-problems.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { IosListingStep } from '../listing/ios-listing-step.tsx';
import {
  currentReleaseStep,
  isListingEditable,
  type ReleaseStepKey,
  releaseStepStates,
} from '../rules/steps.ts';
import { IosLiveStep } from './live-step.tsx';
import { RejectedStep } from './rejected-step.tsx';
import { ReviewWait } from './review-wait.tsx';
import type { StepProps } from './step-props.ts';
import { StepStrip } from './step-strip.tsx';
import { IosSubmitStep } from './submit-step.tsx';

/** The four steps, and the one that is due unless the person looks at another. */
export function ReleaseSteps(step: StepProps) {
  const t = useT(releaseMessages);
  const { projectId, s, disabled, reload } = step;
  const steps = releaseStepStates(s);
  const current = currentReleaseStep(steps);
  const locked = !isListingEditable(s.stage);
  // A look elsewhere ends when the release is sent off or opened again: that is what the person waits for.
  const [look, setLook] = useState<{ at?: ReleaseStepKey; locked: boolean }>({ locked });
  if (look.locked !== locked) setLook({ locked });
  const shown = look.at ?? current;
  const show = (key: ReleaseStepKey) => setLook({ at: key === current ? undefined : key, locked });
  const onEdit = () => show('listing');
  return (
    <>
      <StepStrip
        steps={steps}
        shown={shown}
        listingReady={submitBlockers(s.blockers).length === 0}
        onShow={show}
      />
      {shown !== current && (
        <p className="iosr-back">
          <LinkButton onClick={() => show(current)}>
            {t('iosr.backToNow', { step: t(`iosr.step.${current}`) })}
          </LinkButton>
        </p>
      )}
      {/* in the page while it can be edited, since every step's submission takes along what was typed in it */}
      {(shown === 'listing' || !locked) && (
        <div className="iosr-steps" hidden={shown !== 'listing'}>
          <IosListingStep
            {...{ projectId, s, locked, reload }}
            busy={disabled}
            onDone={reload}
            onGoReview={() => show('review')}
          />
        </div>
      )}
      {shown === 'submit' && <IosSubmitStep {...step} onEdit={onEdit} />}
      {shown === 'review' &&
        (s.stage === 'rejected' ? <RejectedStep {...step} onEdit={onEdit} /> : <ReviewWait {...step} />)}
      {shown === 'live' && <IosLiveStep {...step} />}
    </>
  );
}
