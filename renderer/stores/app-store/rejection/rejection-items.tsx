import type { AppStoreState } from '../../../../shared/records/publishing/app-store-release.ts';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { Check } from '../../../ui/controls/field.tsx';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { Sign } from '../../../ui/signs/sign.tsx';
import { ReviewNotesAsks } from './help/review-notes-asks.tsx';
import { ReviewReplyDoc } from './help/review-reply-doc.tsx';
import { ReviewVideoHelp } from './help/review-video-help.tsx';
import { useReviewVideo } from './state/use-review-video.ts';
import type { RejectionChecklist } from './use-rejection-checklist.ts';

export interface RejectionProps {
  projectId: string;
  s: AppStoreState;
  f: RejectionChecklist;
  disabled: boolean;
}

const reviewSubmissionsLink = (ascAppId: string | undefined): string =>
  `${outsideAddresses.appStoreConnect}/apps${ascAppId ? `/${encodeURIComponent(ascAppId)}/distribution/reviewsubmissions` : ''}`;

/** The list to work off, each item with what helps to do it. */
export function RejectionItems({ projectId, s, f, disabled }: RejectionProps) {
  const t = useT(releaseMessages);
  const x = useReviewVideo(projectId, f.video, f.tick);
  return (
    <ul className="rejection-items">
      {f.ids.map((id) => (
        <li key={id}>
          <Check
            checked={f.done[id]}
            disabled={id === 'build' && Boolean(s.versionString)}
            onChange={({ target }) => f.tick(id, target.checked)}
          >
            {t(`iosr.check.${id}`)}
          </Check>
          {id === 'build' && !f.done.build && <p className="remark">{t('iosr.check.buildHint')}</p>}
          {(id === 'reply' || id === 'settings') && !s.sharedAccount && (
            <OutsideLink href={reviewSubmissionsLink(s.ascAppId)}>
              {t('iosr.rejected.open')}
              <Icon name="out" />
            </OutsideLink>
          )}
          {id === 'notes' && <ReviewNotesAsks asks={f.asks} notes={f.notesText} videoDone={f.done.video} />}
          {id === 'video' && <ReviewVideoHelp x={x} disabled={disabled} />}
          {id === 'reply' && x.docs?.reply && <ReviewReplyDoc text={x.docs.reply} />}
        </li>
      ))}
    </ul>
  );
}

/** The list's closing line, beside the button that submits again. */
export function ItemsLeft({ f: { left } }: Pick<RejectionProps, 'f'>) {
  const t = useT(releaseMessages);
  return (
    <p role="status">
      <Sign is={left.length > 0 ? 'empty' : 'passed'} />{' '}
      {left.length > 0 ? t('iosr.check.left', { n: left.length }) : t('iosr.check.ready')}
    </p>
  );
}
