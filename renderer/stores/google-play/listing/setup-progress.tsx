import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { Fold } from '../../../ui/controls/fold.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { Steps } from '../../../ui/lists/steps.tsx';
import { sectionsOfSetupError } from '../../listing/draft-texts.ts';
import { approvalWaitText } from '../pieces/approval-wait.ts';
import { taskSteps } from '../pieces/task-steps.ts';
import { useWizard } from '../wizard-context.ts';
import { goToSection } from './listing-view.ts';

export function SetupProgress() {
  const t = useT(releaseMessages);
  const {
    workflow: { setup, canApprove },
    setupDone,
    ownerName,
    project,
  } = useWizard();
  if (!setup || setupDone) return null;
  const error = setup.status === 'failed' && setup.error;
  const sections = error ? sectionsOfSetupError(error) : [];
  const steps = taskSteps(
    setup,
    [
      t('release.setupFlow.s1'),
      t(canApprove ? 'release.setupFlow.s2Self' : 'release.setupFlow.s2'),
      t('release.setupFlow.s3'),
      t('release.setupFlow.s4'),
    ],
    {
      pending: approvalWaitText(t, setup, { self: canApprove, name: ownerName }),
      confirmed: t('release.sync.queued'),
      running: t('release.setupFlow.runningNote'),
    },
  );
  return (
    <aside
      className="release-sync stack"
      data-status={setup.status}
      aria-label={t('release.setupFlow.title')}
    >
      <Steps steps={steps} />
      {sections.length > 0 && (
        <p className="acts">
          {t('release.setupFix.where')}
          {sections.map((section) => (
            <LinkButton key={section} onClick={() => goToSection(project.id, section)}>
              {t(`release.sec.${section}`)}
            </LinkButton>
          ))}
        </p>
      )}
      {error && (
        <Fold summary={t('release.setupFix.why')}>
          <p className="quote">{error}</p>
        </Fold>
      )}
    </aside>
  );
}
