import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { friendlyReleaseError } from '../../../ui/errors/release-errors.ts';
import { listed } from '../../../ui/labels/listed.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Sign } from '../../../ui/signs/sign.tsx';
import { dotted, fieldLabel } from '../../pieces/release-words.ts';
import { useWizard } from '../wizard-context.ts';
import { ListingPushStatus } from './listing-push-status.tsx';
import type { ListingStanding } from './listing-sections.ts';
import { goToSection } from './listing-view.ts';

export function ListingFoot({ listingMissing, listingComplete }: ListingStanding) {
  const t = useT(releaseMessages);
  const wizard = useWizard();
  const { setup, setupChecklist, canApprove, listingPush } = wizard.workflow;
  const { setupDone, setupInFlight, dirty, isBusy } = wizard;
  const toConfirm = !setupDone && setup?.status === 'pending' && canApprove;
  const handIn = setup?.status === 'failed' && !dirty ? 'release.requestSetupAgain' : 'release.requestSetup';
  return (
    <div className="foot release-step-foot">
      <div>
        {setupDone ? (
          <p>
            <Sign is="passed" /> {t('release.setupDone')}
          </p>
        ) : listingMissing.length ? (
          <Missing listingMissing={listingMissing} />
        ) : (
          !setupInFlight &&
          handIn === 'release.requestSetup' && <p className="muted">{t('release.setupHint')}</p>
        )}
        {!setupDone && setupChecklist?.missing.length > 0 && (
          <p className="remark">
            <b>
              {t('release.setupChecklist', {
                done: setupChecklist.done ?? 0,
                total: setupChecklist.total ?? 0,
              })}
            </b>{' '}
            {listed(setupChecklist.missing)}
          </p>
        )}
        {!setupDone && setup && !dirty && !setupInFlight && (
          <p className="remark">
            {dotted(
              t.word(`release.task.${setup.status}`),
              setup.status !== 'failed' && friendlyReleaseError(setup.error ?? '', t),
            )}
          </p>
        )}
        {wizard.blockedReason && (
          <p className="remark" role="status">
            {t(wizard.blockedReason)}
          </p>
        )}
        {listingPush && <ListingPushStatus push={listingPush} />}
      </div>
      {dirty && (
        <Button look={setupDone ? 'primary' : 'ghost'} disabled={isBusy} onClick={wizard.saveNow}>
          {t('release.saveDraft')}
        </Button>
      )}
      {!setupDone && !setupInFlight && !wizard.readOnly && (
        <Button
          look={listingComplete && !toConfirm ? 'primary' : 'plain'}
          disabled={isBusy || !listingComplete}
          onClick={() => wizard.requestAction('setup')}
        >
          {t(wizard.saving ? 'release.saving' : handIn)}
        </Button>
      )}
      {toConfirm && (
        <Button look="primary" onClick={() => wizard.openTask(setup.id)}>
          {t('release.completeSetup')}
        </Button>
      )}
    </div>
  );
}

function Missing({ listingMissing }: Pick<ListingStanding, 'listingMissing'>) {
  const t = useT(releaseMessages);
  const { project } = useWizard();
  return (
    <p className="release-missing">
      <b>{t('release.missingN', { n: listingMissing.flatMap(({ fields }) => fields).length })}</b>
      {listingMissing.map(({ section, fields }) => (
        <LinkButton key={section} onClick={() => goToSection(project.id, section)}>
          {t(`release.sec.${section}`)}: {listed(fields.map((field) => fieldLabel(t, field)))}
        </LinkButton>
      ))}
    </p>
  );
}
