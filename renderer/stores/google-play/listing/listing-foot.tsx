import '../../pieces/pieces.css';
import type { ListingPushState } from '../../../../shared/records/publishing/release-workflow.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { Working } from '../../../ui/controls/tide.tsx';
import { RawText } from '../../../ui/errors/raw-text.tsx';
import {
  describeReleaseError,
  type FriendlyText,
  friendlyReleaseError,
} from '../../../ui/errors/release-errors.ts';
import { dateTimeLabel } from '../../../ui/labels/dates.ts';
import { listed } from '../../../ui/labels/listed.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Sign } from '../../../ui/signs/sign.tsx';
import { dotted, fieldLabel, type ReleaseT } from '../../pieces/release-words.ts';
import { useWizard } from '../wizard-context.ts';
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

function pushText(t: ReleaseT, push: ListingPushState): FriendlyText & { tone?: 'ok' | 'fail' } {
  if (push.pending) return { text: t('release.listingPushPending') };
  if (!(push.ok || push.at || push.error)) return { text: t('release.listingPushNone') };
  const failure = describeReleaseError(push.error ?? '', t, { generic: true, short: true });
  if (!push.ok && failure.kind === 'playQuota') return { text: failure.text, tone: 'fail' };
  if (push.stale) return { text: t('release.listingStale') };
  if (!push.ok) {
    const error = push.error ? failure.text : t('release.sync.unknown');
    return { text: t('release.listingPushFailed', { error }), raw: failure.raw, tone: 'fail' };
  }
  const missed = push.warnings?.length ? ` ${t('release.listingPushWarn', { n: push.warnings.length })}` : '';
  const written = push.at
    ? t('release.listingPushed', { time: dateTimeLabel(push.at) })
    : t('release.listingPushedShort');
  return { text: written + missed, tone: 'ok' };
}

/** Whether the saved listing has reached Google Play. */
function ListingPushStatus({ push }: { push: ListingPushState }) {
  const t = useT(releaseMessages);
  const { text, raw, tone } = pushText(t, push);
  return (
    <div className={classes('remark release-push', tone)} role="status">
      {push.pending && <Working />}
      {text}
      {raw && <RawText>{raw}</RawText>}
    </div>
  );
}
