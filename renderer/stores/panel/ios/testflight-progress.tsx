import type { CloudSubmission } from '../../../../shared/records/publishing/cloud-app.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { ReleaseErrorText } from '../../../ui/errors/release-error-text.tsx';
import { dateTimeLabel } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { CopyLink, OutsideLink } from '../../../ui/links/outside-links.tsx';
import { Says } from '../../../ui/signs/sign.tsx';
import { dotted } from '../../pieces/release-words.ts';
import { testflightStage } from './testflight-standing.ts';

const signs = {
  processing: 'waiting',
  review: 'waiting',
  ready: 'half',
  rejected: 'failed',
  failed: 'failed',
} as const;

/** What has become of the last build that was sent to TestFlight. */
export function TestflightProgress({ submission }: { submission: CloudSubmission }) {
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
