import type { CloudSubmission } from '../../../../shared/records/publishing/cloud-app.ts';
import { ascMissingLocksSubmit, testflightStage } from '../../../../shared/release/submissions.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { ReleaseErrorText } from '../../../ui/errors/release-error-text.tsx';
import { dateTimeLabel } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { CopyLink, OutsideLink } from '../../../ui/links/outside-links.tsx';
import { confirm } from '../../../ui/modal/confirm.tsx';
import { Says } from '../../../ui/signs/sign.tsx';
import { dotted } from '../../pieces/release-words.ts';
import { AutoSubmitFailedCard, Preparing } from '../android/submission-notices.tsx';
import { isAutoSubmitWaiting } from '../state/panel-state.ts';
import type { StorePanel } from '../state/use-store-panel.ts';
import { AppRecordCard } from './app-record-card.tsx';
import { IosSubmitSteps } from './ios-submit-steps.tsx';
import { iosAccountOwner } from './testflight-standing.ts';

/** The iPhone app's way to TestFlight, with one button. */
export function IosStorePane({ panel }: { panel: StorePanel }) {
  const t = useT(releaseMessages);
  const { latest, ready, building, submission, uploading, block, setUp, auto } = panel.testflight;
  const owner = iosAccountOwner(panel.ownApple, panel.hostedApple, panel.appleAccount);
  const disabled = panel.running || isAutoSubmitWaiting(auto) || building || uploading;
  const inProgress = building || uploading || setUp?.locksSubmit || isAutoSubmitWaiting(auto);
  const label = t(ready ? 'ios.submit' : 'ios.buildAndSubmit');
  const cancel = () => panel.cancelAuto('ios');
  const start = () => panel.startSubmit(ready?.id, 'testflight');
  async function confirmStart() {
    if (ready || (await confirm({ title: label, ok: label, body: t('ios.buildConfirm') }))) await start();
  }
  return (
    <section className="store-block ios-test stack" aria-label={t('ios.title')}>
      <div className="spread">
        <div>
          <h3>{t('ios.title')}</h3>
          <p className="remark">
            {owner === undefined ? t('ios.introOwn') : t('ios.introShared', { owner })}
          </p>
        </div>
        {/* Apple takes a build only once, so an update or a fix needs another */}
        {ready && (
          <LinkButton disabled={disabled} onClick={() => panel.rebuild(ready)}>
            {t('build.rebuild')}
          </LinkButton>
        )}
        {/* once a build is there, the release below has the filled button */}
        <Button
          look={submission?.status === 'done' || block || auto?.error ? 'plain' : 'primary'}
          size="small"
          disabled={disabled || ascMissingLocksSubmit(block)}
          onClick={confirmStart}
        >
          {label}
        </Button>
      </div>
      {(panel.preparing || panel.publishing) && <Preparing event={panel.publishing} />}
      <IosSubmitSteps standing={panel.testflight} onCancelAuto={cancel} />
      {auto?.error && <AutoSubmitFailedCard panel={panel} auto={auto} />}
      {latest?.status === 'failed' && !ready && (
        <Says
          sign="failed"
          title={t('ios.buildFailed')}
          note={latest.error && <ReleaseErrorText raw={latest.error} />}
        />
      )}
      {block && (
        <AppRecordCard
          projectId={panel.project.id}
          block={block}
          disabled={panel.running}
          onStart={start}
          onDismiss={cancel}
        />
      )}
      {submission && !uploading && <TestflightProgress submission={submission} />}
      {inProgress && <p className="remark">{t('ios.inProgressHint')}</p>}
    </section>
  );
}

/** For somebody who works on the app but doesn't own it. */
export function IosViewOnly({ panel }: { panel: StorePanel }) {
  const t = useT(releaseMessages);
  const owner = panel.access?.owner;
  const { submission } = panel.testflight;
  return (
    <section className="store-block ios-test stack" aria-label={t('ios.title')}>
      <h3>{t('ios.title')}</h3>
      <p className="muted">{owner ? t('store.iosViewOnlyNamed', { owner }) : t('store.iosViewOnly')}</p>
      {submission ? <TestflightProgress submission={submission} /> : <p>{t('store.iosViewOnlyNone')}</p>}
    </section>
  );
}

const signs = {
  processing: 'waiting',
  review: 'waiting',
  ready: 'half',
  rejected: 'failed',
  failed: 'failed',
} as const;

/** What has become of the last build that was sent to TestFlight. */
function TestflightProgress({ submission }: { submission: CloudSubmission }) {
  const t = useT(releaseMessages);
  const { status, error, testflight, created_at, submission_page_url } = submission;
  if (status === 'canceled') return null;
  if (status === 'failed') {
    return (
      <Says sign="failed" title={t('ios.submitFailed')} note={error && <ReleaseErrorText raw={error} />}>
        {submission_page_url && <OutsideLink href={submission_page_url}>{t('store.viewLog')}</OutsideLink>}
      </Says>
    );
  }
  const stage = testflightStage(submission);
  const link = stage === 'ready' && testflight?.public_link;
  const title = dotted(
    t(stage ? `ios.stage.${stage}` : 'ios.uploading'),
    Boolean(testflight?.build_number) && t('ios.buildNo', { n: testflight?.build_number }),
    dateTimeLabel(created_at),
  );
  const note = link ? (
    <p className="ios-link">
      {t('ios.link')} <OutsideLink href={link}>{link}</OutsideLink>{' '}
      <CopyLink text={link} label={t('common.copyLink')} />
      <small>{t('ios.linkHint')}</small>
    </p>
  ) : (
    testflight?.error && <ReleaseErrorText raw={testflight.error} />
  );
  return <Says sign={stage ? signs[stage] : 'working'} title={title} note={note} />;
}
