import '../../pieces/pieces.css';
import type { ListingPushState } from '../../../../shared/records/publishing/release-workflow.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { classes } from '../../../ui/controls/classes.ts';
import { Working } from '../../../ui/controls/tide.tsx';
import { RawText } from '../../../ui/errors/raw-text.tsx';
import type { FriendlyText } from '../../../ui/errors/release-errors.ts';
import { describeReleaseError } from '../../../ui/errors/release-errors.ts';
import { dateTimeLabel } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import type { ReleaseT } from '../../pieces/release-words.ts';

function pushText(t: ReleaseT, push: ListingPushState | undefined): FriendlyText & { tone?: 'ok' | 'fail' } {
  if (push?.pending) return { text: t('release.listingPushPending') };
  if (!push || !(push.ok || push.at || push.error)) return { text: t('release.listingPushNone') };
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
export function ListingPushStatus({ push }: { push?: ListingPushState }) {
  const t = useT(releaseMessages);
  const { text, raw, tone } = pushText(t, push);
  return (
    <div className={classes('remark release-push', tone)} role="status">
      {push?.pending && <Working />}
      {text}
      {raw && <RawText>{raw}</RawText>}
    </div>
  );
}
