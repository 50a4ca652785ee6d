import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { ascSetupErrors, submitBlockers } from '../../../release/app-store/app-store-problems.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { friendlyError } from '../../../ui/errors/friendly-error.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useCopied } from '../../../ui/hooks/use-copied.ts';
import { useT } from '../../../ui/language/locale.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { Steps } from '../../../ui/lists/steps.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { ReleaseStep } from '../pieces/release-step.tsx';
import { submissionSubSteps } from '../rules/submission-sub-steps.ts';
import { useIosSubmit } from '../submit/use-ios-submit.ts';
import type { StepProps } from './step-props.ts';
import { ascSetupPageLink, holderMessage, submitErrorText } from './submit-error.ts';

export function IosSubmitStep({ projectId, s, disabled, reload, onEdit }: StepProps & { onEdit(): void }) {
  const t = useT(releaseMessages);
  const submit = useIosSubmit(projectId, reload);
  if (s.stage === 'preparing') return <Preparing s={s} />;
  const failed = s.stage === 'failed';
  if (!failed && s.stage !== 'draft') return <ReleaseStep desc={t(`as.stage.${s.stage}`)} />;
  const missing = submitBlockers(s.blockers).length > 0;
  const desc = failed ? (missing ? 'failedMissing' : 'failed') : missing ? 'notReady' : 'ready';
  const error = submit.err || (failed && s.error ? friendlyError(s.error) : undefined);
  const label = t(failed ? 'as.resubmit' : 'iosr.go.btn');
  const next = { label, busy: Boolean(submit.busy), disabled, run: () => submit.go(s, label) };
  return (
    <ReleaseStep
      desc={t(`iosr.submit.${desc}`)}
      next={missing ? undefined : next}
      standing={<span role="status">{submit.busy}</span>}
    >
      <Failure error={submitErrorText(error, t, s.sharedAccount)} />
      <AscSetupLinks s={s} setup={ascSetupErrors(error)} />
      <LinkButton onClick={onEdit}>{t('iosr.submit.edit')}</LinkButton>
      {submit.confirmUI}
    </ReleaseStep>
  );
}

function Preparing({ s }: { s: AppStoreState }) {
  const t = useT(releaseMessages);
  const steps = submissionSubSteps(s.step, s.privacyDone).map(({ key, state }) => ({
    label: t(`as.step.${key}`),
    state: state === 'todo' ? ('waiting' as const) : state,
  }));
  return (
    <ReleaseStep desc={t('iosr.submit.preparing')}>
      <Steps steps={steps} />
    </ReleaseStep>
  );
}

/** The way to what Apple wants set first; on a hosted account, a message for its holder. */
function AscSetupLinks({ s, setup }: { s: AppStoreState; setup: ReturnType<typeof ascSetupErrors> }) {
  const t = useT(releaseMessages);
  const [copied, copyText] = useCopied();
  const copy = useAction(() => copyText(holderMessage(setup, s.ascAppId, t)));
  if (setup.length === 0) return null;
  if (!s.sharedAccount) {
    return (
      <div className="acts">
        {setup.map((one) => (
          <OutsideLink key={one} href={ascSetupPageLink(s.ascAppId, one)}>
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
