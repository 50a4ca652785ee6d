import { useState } from 'react';
import { submitBlockers } from '../../../../shared/release/app-store-stage.ts';
import { firstOpenStep } from '../../../../shared/release/steps.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Sign } from '../../../ui/signs/sign.tsx';
import { useIosRelease } from '../ios-release-context.ts';
import { IosListingStep } from '../listing/ios-listing-step.tsx';
import { type ReleaseStepKey, releaseSteps } from '../rules/steps.ts';
import { IosLiveStep } from './live-step.tsx';
import { RejectedStep } from './rejected-step.tsx';
import { ReviewWait } from './review-wait.tsx';
import { IosSubmitStep } from './submit-step.tsx';

const looks = { done: 'done', now: 'at', fail: 'fail', todo: undefined } as const;
const signs = { done: 'passed', now: 'half', fail: 'failed', todo: 'empty' } as const;

/** The four steps, and the one that is due unless the person looks at another. */
export function ReleaseSteps() {
  const t = useT(releaseMessages);
  const { appStore, locked } = useIosRelease();
  const steps = releaseSteps(appStore.stage);
  const current = firstOpenStep(steps)?.key ?? 'live';
  // A look elsewhere ends when the release is sent off or opened again: that is what the person waits for.
  const [look, setLook] = useState<{ at?: ReleaseStepKey; locked: boolean }>({ locked });
  if (look.locked !== locked) setLook({ locked });
  const shown = look.at ?? current;
  const show = (key: ReleaseStepKey) => setLook({ at: key === current ? undefined : key, locked });
  // It is still the step that is due, though it lacks nothing.
  const isListingReady = submitBlockers(appStore.blockers).length === 0;
  const onEdit = () => show('listing');
  return (
    <>
      <nav className="way" aria-label={t('iosr.head')}>
        {steps.map(({ key, state }) => {
          const told = key === 'listing' && isListingReady ? 'done' : state;
          return (
            <button
              key={key}
              type="button"
              className={looks[told]}
              aria-current={key === shown ? 'step' : undefined}
              aria-label={t(`iosr.step.${key}`)}
              title={t(`iosr.step.${key}`)}
              onClick={() => show(key)}
            >
              <Sign is={signs[told]} />
              <span>{t(`iosr.step.${key}`)}</span>
            </button>
          );
        })}
      </nav>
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
          <IosListingStep onGoReview={() => show('review')} />
        </div>
      )}
      {shown === 'submit' && <IosSubmitStep onEdit={onEdit} />}
      {shown === 'review' &&
        (appStore.stage === 'rejected' ? <RejectedStep onEdit={onEdit} /> : <ReviewWait />)}
      {shown === 'live' && <IosLiveStep />}
    </>
  );
}
