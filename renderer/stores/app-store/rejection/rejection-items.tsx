import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Check } from '../../../ui/controls/field.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { Sign } from '../../../ui/signs/sign.tsx';
import { useIosRelease } from '../ios-release-context.ts';
import { ReviewNotesAsks } from './help/review-notes-asks.tsx';
import { ReviewReplyDoc } from './help/review-reply-doc.tsx';
import { ReviewVideoHelp } from './help/review-video-help.tsx';
import { useReviewVideo } from './state/use-review-video.ts';
import type { RejectionChecklist } from './use-rejection-checklist.ts';

const reviewSubmissionsLink = (ascAppId: string | undefined): string =>
  `${outsideAddresses.appStoreConnect}/apps${ascAppId ? `/${encodeURIComponent(ascAppId)}/distribution/reviewsubmissions` : ''}`;

/** The list to work off, each item with what helps to do it. */
export function RejectionItems({ checklist }: { checklist: RejectionChecklist }) {
  const t = useT(releaseMessages);
  const { projectId, appStore, held } = useIosRelease();
  const { items, done, tick } = checklist;
  const video = useReviewVideo(projectId, checklist.asksVideo, tick);
  return (
    <ul className="rejection-items">
      {items.map((id) => (
        <li key={id}>
          <Check
            checked={done[id]}
            disabled={id === 'build' && Boolean(appStore.versionString)}
            onChange={({ target }) => tick(id, target.checked)}
          >
            {t(`iosr.check.${id}`)}
          </Check>
          {id === 'build' && !done.build && <p className="remark">{t('iosr.check.buildHint')}</p>}
          {(id === 'reply' || id === 'settings') && !appStore.sharedAccount && (
            <OutsideLink href={reviewSubmissionsLink(appStore.ascAppId)}>
              {t('iosr.rejected.open')}
              <Icon name="out" />
            </OutsideLink>
          )}
          {id === 'notes' && (
            <ReviewNotesAsks asks={checklist.asks} notes={checklist.savedNotes} videoDone={done.video} />
          )}
          {id === 'video' && <ReviewVideoHelp video={video} disabled={held} />}
          {id === 'reply' && video.docs?.reply && <ReviewReplyDoc text={video.docs.reply} />}
        </li>
      ))}
    </ul>
  );
}

/** The list's closing line, beside the button that submits again. */
export function ItemsLeft({ left }: { left: number }) {
  const t = useT(releaseMessages);
  return (
    <p role="status">
      <Sign is={left > 0 ? 'empty' : 'passed'} />{' '}
      {left > 0 ? t('iosr.check.left', { n: left }) : t('iosr.check.ready')}
    </p>
  );
}
