import './listing.css';
import { useRef, useState } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { UserError } from '../../../ui/errors/friendly-error.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { listed } from '../../../ui/labels/listed.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { useIosRelease } from '../ios-release-context.ts';
import { ReleaseStep } from '../pieces/release-step.tsx';
import { PrivacySection } from '../privacy/privacy-section.tsx';
import { useIosSubmit } from '../submit/use-ios-submit.ts';
import { fillPlan, sectionsLeft } from './rules/listing-progress.ts';
import type { ListingSection } from './rules/listing-sections.ts';
import type { Fills } from './section-props.ts';
import { AppInfoSection } from './sections/app-info-section.tsx';
import { IosScreenshotsSection } from './sections/ios-screenshots-section.tsx';
import { ListingTextSection } from './sections/listing-text-section.tsx';
import { RegionsSection } from './sections/regions-section.tsx';
import { WhatsNewSection } from './sections/whats-new-section.tsx';
import { savePendingEdits, usePendingSave, useSavableSections } from './state/pending-saves.ts';
import { useReleaseDraft } from './state/use-release-draft.ts';

/** Has the sections fill themselves, one after another. */
function useFilling(blockers: readonly string[]) {
  const fills = useRef<Fills>({}).current;
  const [at, setAt] = useState<ListingSection>();
  async function start() {
    const { sections, rewrite } = fillPlan(blockers);
    for (const section of sections) {
      setAt(section);
      await fills[section]?.(rewrite);
    }
    setAt(undefined);
  }
  return { fills, at, start };
}

/** All that the store page and Apple's review need, and the button that submits it. */
export function IosListingStep({ onGoReview }: { onGoReview(): void }) {
  const t = useT(releaseMessages);
  const { projectId, appStore, locked, held, reload } = useIosRelease();
  const draft = useReleaseDraft(projectId);
  // Words that were typed before a restart wait for the saved draft, and a submission for them.
  const loading = {
    busy: !draft.error,
    disabled: false,
    run: () => Promise.reject(new UserError(draft.error)),
  };
  usePendingSave(projectId, t('iosr.step.listing'), draft.value ? undefined : loading);
  const { fills, ...fill } = useFilling(appStore.blockers);
  const submit = useIosSubmit(projectId, reload);
  const sections = sectionsLeft(appStore.blockers);
  const savable = useSavableSections(projectId);
  const left = sections
    .filter((section) => !savable.includes(section))
    .map((section) => t(`iosr.${section}.title`));
  const isReady = left.length === 0;
  // only the person knows what is new
  const canFill = sections.some((section) => section !== 'whatsNew');
  const toReview = appStore.stage === 'rejected' ? onGoReview : undefined;

  const goOn = useAction(async () => {
    if (!toReview) return submit.go(appStore);
    await savePendingEdits(projectId);
    toReview();
  });

  const lockedAs = appStore.stage === 'released' ? 'released' : 'locked';
  const says = locked ? lockedAs : isReady ? 'ready' : canFill ? 'desc' : 'left';
  const list = listed(left);
  return (
    <ReleaseStep
      desc={t(`iosr.listing.${says}`, { list })}
      auto={
        locked
          ? undefined
          : {
              label: t(canFill ? 'iosr.aiFill' : 'iosr.aiRedo'),
              busy: fill.at && t('iosr.aiFilling', { part: t(`iosr.${fill.at}.title`) }),
              disabled: held || goOn.busy || !draft.value,
              quiet: !canFill,
              run: fill.start,
            }
      }
      standing={
        <>
          {says === 'desc' && <p className="muted">{t('iosr.listing.left', { list })}</p>}
          <span role="status">{submit.busy}</span>
          <Failure error={goOn.error || submit.error} />
        </>
      }
      next={{
        label: t(toReview ? 'iosr.go.toReview' : 'iosr.go.btn'),
        busy: Boolean(submit.busy),
        disabled: locked || held || !isReady || Boolean(fill.at) || goOn.busy,
        run: goOn.run,
      }}
    >
      <div className="iosr-sections">
        {appStore.liveVersion && <WhatsNewSection draft={draft} />}
        <ListingTextSection draft={draft} fills={fills} />
        <IosScreenshotsSection fills={fills} />
        <PrivacySection draft={draft} fills={fills} />
        <AppInfoSection draft={draft} fills={fills} />
        <RegionsSection />
      </div>
      {submit.confirmUI}
    </ReleaseStep>
  );
}
