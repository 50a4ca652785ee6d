import './listing.css';
import { useState } from 'react';
import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { UserError } from '../../../ui/errors/friendly-error.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { listed } from '../../../ui/labels/listed.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Failure } from '../../../ui/notices/failure.tsx';
import { ReleaseStep } from '../pieces/release-step.tsx';
import { PrivacySection } from '../privacy/privacy-section.tsx';
import { useIosSubmit } from '../submit/use-ios-submit.ts';
import { fillPlan, sectionsLeft } from './rules/listing-progress.ts';
import type { ListingSection } from './rules/listing-sections.ts';
import type { AutoFillProps } from './section-props.ts';
import { AppInfoSection } from './sections/app-info-section.tsx';
import { IosScreenshotsSection } from './sections/ios-screenshots-section.tsx';
import { ListingTextSection } from './sections/listing-text-section.tsx';
import { RegionsSection } from './sections/regions-section.tsx';
import { WhatsNewSection } from './sections/whats-new-section.tsx';
import { savePendingEdits, usePendingSave, useSavableSections } from './state/pending-saves.ts';
import { useReleaseDraft } from './state/use-release-draft.ts';

interface IosListingStepProps {
  projectId: string;
  s: AppStoreState;
  locked: boolean;
  /** The panel holds its actions: something else runs, or `s` may be out of date. */
  busy: boolean;
  onDone(): unknown;
  reload(): Promise<AppStoreState | undefined>;
  onGoReview?(): void;
}

/** The sections fill themselves one after another; the first of the list has the turn. */
function useFill(blockers: readonly string[]) {
  const [fill, setFill] = useState({ sections: [] as ListingSection[], rewrite: false, startedAt: 0 });
  const [at] = fill.sections;
  return {
    at,
    start: () => setFill({ ...fillPlan(blockers), startedAt: Date.now() }),
    propsOf: (section: ListingSection): AutoFillProps => ({
      trigger: section === at ? fill.startedAt : 0,
      rewrite: fill.rewrite,
      onAutoEnd: () =>
        setFill((now) => ({ ...now, sections: now.sections.filter((one) => one !== section) })),
    }),
  };
}

/** All that the store page and Apple's review need, and the button that submits it. */
export function IosListingStep({
  projectId,
  s,
  locked,
  busy,
  onDone,
  reload,
  onGoReview,
}: IosListingStepProps) {
  const t = useT(releaseMessages);
  const draft = useReleaseDraft(projectId);
  // Words that were typed before a restart wait for the saved draft, and a submission for them.
  const loading = {
    busy: !draft.error,
    disabled: false,
    run: () => Promise.reject(new UserError(draft.error)),
  };
  usePendingSave(projectId, t('iosr.step.listing'), draft.value ? undefined : loading);
  const fill = useFill(s.blockers);
  const submit = useIosSubmit(projectId, reload);
  const sections = sectionsLeft(s.blockers);
  const savable = useSavableSections(projectId);
  const left = sections
    .filter((section) => !savable.includes(section))
    .map((section) => t(`iosr.${section}.title`));
  const isReady = left.length === 0;
  // only the person knows what is new
  const canFill = sections.some((section) => section !== 'whatsNew');
  const toReview = s.stage === 'rejected' ? onGoReview : undefined;

  const goOn = useAction(async () => {
    if (!toReview) return submit.go(s);
    await savePendingEdits(projectId);
    toReview();
  });

  const lockedAs = s.stage === 'released' ? 'released' : 'locked';
  const says = locked ? lockedAs : isReady ? 'ready' : canFill ? 'desc' : 'left';
  const list = listed(left);
  const section = { projectId, s, draft, locked, onDone };
  return (
    <ReleaseStep
      desc={t(`iosr.listing.${says}`, { list })}
      auto={
        locked
          ? undefined
          : {
              label: t(canFill ? 'iosr.aiFill' : 'iosr.aiRedo'),
              busy: fill.at && t('iosr.aiFilling', { part: t(`iosr.${fill.at}.title`) }),
              disabled: busy || goOn.busy,
              quiet: !canFill,
              run: fill.start,
            }
      }
      standing={
        <>
          {says === 'desc' && <p className="muted">{t('iosr.listing.left', { list })}</p>}
          <span role="status">{submit.busy}</span>
          <Failure error={goOn.error || submit.err} />
        </>
      }
      next={{
        label: t(toReview ? 'iosr.go.toReview' : 'iosr.go.btn'),
        busy: Boolean(submit.busy),
        disabled: locked || busy || !isReady || Boolean(fill.at) || goOn.busy,
        run: goOn.run,
      }}
    >
      <div className="iosr-sections">
        {s.liveVersion && <WhatsNewSection {...section} />}
        <ListingTextSection {...section} {...fill.propsOf('text')} />
        <IosScreenshotsSection {...section} {...fill.propsOf('shots')} />
        <PrivacySection {...section} {...fill.propsOf('privacy')} held={busy} reload={reload} />
        <AppInfoSection {...section} {...fill.propsOf('info')} />
        <RegionsSection {...section} />
      </div>
      {submit.confirmUI}
    </ReleaseStep>
  );
}
