import './rejection.css';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { reviewVideoMessages } from '../../../messages/review-video/review-video-messages.ts';
import { useBoardOpen } from '../../../release/board/board-acts.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { TextArea } from '../../../ui/controls/field.tsx';
import { useT } from '../../../ui/language/locale.ts';
import type { ReleaseT } from '../../pieces/release-words.ts';
import { RejectionItems, type RejectionProps } from './rejection-items.tsx';
import { RejectionReasons } from './rejection-reasons.tsx';
import { rejectionGistKeys } from './rules/rejection-gist.ts';
import type { Rejection } from './rules/rejection-text.ts';
import type { RejectionChecklist } from './use-rejection-checklist.ts';

/** At the left what Apple said and what it means, at the right what to do about it. */
export function RejectionPanel(props: RejectionProps) {
  const { projectId, s, f, disabled } = props;
  const canFix = useBoardOpen(projectId);
  const t = useT(releaseMessages);
  return (
    <div className="pair rejection">
      <div className="part">
        <h3>{headline(f, t)}</h3>
        <RejectionGist r={f.r} />
        {f.own ? <RejectionReasons {...f.reason} /> : <p className="muted">{t('iosr.rejected.whyShared')}</p>}
        {f.reason.st.status !== 'ok' && (
          <TextArea
            label={t(s.sharedAccount ? 'iosr.rejected.pasteShared' : 'iosr.rejected.paste')}
            placeholder={t('iosr.rejected.pastePh')}
            value={f.reply}
            onChange={({ target }) => f.setReply(target.value)}
          />
        )}
      </div>
      <div className="part">
        {canFix && (
          <div className="acts">
            <Button size="small" busy={f.sent} disabled={disabled} onClick={f.fix}>
              {t(f.sent ? 'iosr.fix.working' : 'iosr.fix.btn')}
            </Button>
            <small>{t(f.notes ? 'iosr.fix.hintNotes' : 'iosr.fix.hint')}</small>
          </div>
        )}
        <RejectionItems {...props} />
      </div>
    </div>
  );
}

function headline({ kinds, notes, video }: RejectionChecklist, t: ReleaseT): string {
  if (kinds.length === 0) return t('iosr.fix.k.unknown');
  const named = kinds.map((kind) => t(`iosr.fix.k.${kind === 'reply' && notes ? 'notes' : kind}`));
  return [...named, ...(video ? [t('iosr.fix.k.video')] : [])].join(`${t('iosr.fix.join')}\n`);
}

function RejectionGist({ r }: { r: Rejection | undefined }) {
  const t = useT(reviewVideoMessages);
  const keys = rejectionGistKeys(r);
  if (keys.length === 0) return null;
  return (
    <div className="group">
      <p className="remark">{t('rv.gistHead')}</p>
      <ul className="rejection-gist">
        {keys.map((key) => (
          <li key={key}>{t(`rv.g.${key}`)}</li>
        ))}
      </ul>
    </div>
  );
}
