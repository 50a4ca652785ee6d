import { submitBlockers } from '../../../../shared/release/app-store-stage.ts';
import { stepsAt } from '../../../../shared/release/steps.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { ascSetupErrors } from '../../../release/app-store/app-store-problems.ts';
import { stageText } from '../../../release/app-store/stage-text.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { friendlyError } from '../../../ui/errors/friendly-error.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useCopied } from '../../../ui/hooks/use-copied.ts';
import { useT } from '../../../ui/language/locale.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { Steps } from '../../../ui/lists/steps.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { useIosRelease } from '../ios-release-context.ts';
import { ReleaseStep } from '../pieces/release-step.tsx';
import { useIosSubmit } from '../submit/use-ios-submit.ts';
import { ascSetupPageLink, holderMessage, submitErrorText } from './submit-error.ts';

export function IosSubmitStep({ onEdit }: { onEdit(): void }) {
  const t = useT(releaseMessages);
  const { projectId, appStore, held, reload } = useIosRelease();
  const submit = useIosSubmit(projectId, reload);
  if (appStore.stage === 'preparing') return <Preparing />;
  const failed = appStore.stage === 'failed';
  if (!failed && appStore.stage !== 'draft') return <ReleaseStep desc={stageText(t, appStore.stage)} />;
  const missing = submitBlockers(appStore.blockers).length > 0;
  const desc = failed ? (missing ? 'failedMissing' : 'failed') : missing ? 'notReady' : 'ready';
  const error = submit.error || (failed && appStore.error ? friendlyError(appStore.error) : undefined);
  const label = t(failed ? 'as.resubmit' : 'iosr.go.btn');
  const next = { label, busy: Boolean(submit.busy), disabled: held, run: () => submit.go(appStore, label) };
  return (
    <ReleaseStep
      desc={t(`iosr.submit.${desc}`)}
      next={missing ? undefined : next}
      standing={<span role="status">{submit.busy}</span>}
    >
      <Failure error={submitErrorText(error, t, appStore.sharedAccount)} />
      <AscSetupLinks setup={ascSetupErrors(error)} />
      <LinkButton onClick={onEdit}>{t('iosr.submit.edit')}</LinkButton>
      {submit.confirmUI}
    </ReleaseStep>
  );
}

const subSteps = [
  'privacy',
  'appInfo',
  'version',
  'localization',
  'screenshots',
  'review',
  'pricing',
] as const;

/** How far a submission to the App Store has come. */
function Preparing() {
  const t = useT(releaseMessages);
  const { appStore } = useIosRelease();
  const names: readonly unknown[] = subSteps;
  const found = names.indexOf(appStore.step);
  const current = found >= 0 ? found : Number(appStore.privacyDone);
  const steps = stepsAt(subSteps, current).map(({ key, state }) => ({ label: t(`as.step.${key}`), state }));
  return (
    <ReleaseStep desc={t('iosr.submit.preparing')}>
      <Steps steps={steps} />
    </ReleaseStep>
  );
}

/** The way to what Apple wants set first; on a hosted account, a message for its holder. */
function AscSetupLinks({ setup }: { setup: ReturnType<typeof ascSetupErrors> }) {
  const t = useT(releaseMessages);
  const { appStore } = useIosRelease();
  const [copied, copyText] = useCopied();
  const copy = useAction(() => copyText(holderMessage(setup, appStore.ascAppId, t)));
  if (setup.length === 0) return null;
  if (!appStore.sharedAccount) {
    return (
      <div className="acts">
        {setup.map((one) => (
          <OutsideLink key={one} href={ascSetupPageLink(appStore.ascAppId, one)}>
            {t(one === 'medical' ? 'iosr.err.openInfo' : 'iosr.err.openPricing')} ↗
          </OutsideLink>
        ))}
      </div>
    );
  }
  return (
    <>
      <div className="acts">
        <Button size="small" icon="copy" onClick={() => copy.run()}>
          {t('iosr.err.copyForHolder')}
        </Button>
        <small role="status">{copied && t('iosr.err.copied')}</small>
      </div>
      <Failure error={copy.error} />
    </>
  );
}
