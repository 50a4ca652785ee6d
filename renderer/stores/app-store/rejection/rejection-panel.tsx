import { useIosRelease } from '../ios-release-context.ts';
import './rejection.css';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { reviewVideoMessages } from '../../../messages/review-video/review-video-messages.ts';
import { useBoardOpen } from '../../../release/board/board-acts.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { TextArea } from '../../../ui/controls/field.tsx';
import { useT } from '../../../ui/language/locale.ts';
import type { ReleaseT } from '../../pieces/release-words.ts';
import { RejectionItems } from './rejection-items.tsx';
import { RejectionReasons } from './rejection-reasons.tsx';
import { rejectionGistKeys } from './rules/rejection-gist.ts';
import type { Rejection } from './rules/rejection-text.ts';
import type { RejectionChecklist } from './use-rejection-checklist.ts';

/** At the left what Apple said and what it means, at the right what to do about it. */
export function RejectionPanel({ checklist }: { checklist: RejectionChecklist }) {
  const { projectId, appStore, held } = useIosRelease();
  const { reader } = checklist;
  const canFix = useBoardOpen(projectId);
  const t = useT(releaseMessages);
  return (
    <div className="pair rejection">
      <div className="part">
        <h3>{headline(checklist, t)}</h3>
        <RejectionGist rejection={checklist.rejection} />
        {checklist.canRead ? (
          <RejectionReasons {...reader} />
        ) : (
          <p className="muted">{t('iosr.rejected.whyShared')}</p>
        )}
        {reader.answer.status !== 'ok' && (
          <TextArea
            label={t(appStore.sharedAccount ? 'iosr.rejected.pasteShared' : 'iosr.rejected.paste')}
            placeholder={t('iosr.rejected.pastePh')}
            value={checklist.pasted}
            onChange={({ target }) => checklist.setPasted(target.value)}
          />
        )}
      </div>
      <div className="part">
        {canFix && (
          <div className="acts">
            <Button size="small" busy={checklist.fixing} disabled={held} onClick={checklist.fix}>
              {t(checklist.fixing ? 'iosr.fix.working' : 'iosr.fix.btn')}
            </Button>
            <small>{t(checklist.asksNotes ? 'iosr.fix.hintNotes' : 'iosr.fix.hint')}</small>
          </div>
        )}
        <RejectionItems checklist={checklist} />
      </div>
    </div>
  );
}

function headline({ kinds, asksNotes, asksVideo }: RejectionChecklist, t: ReleaseT): string {
  if (kinds.length === 0) return t('iosr.fix.k.unknown');
  const named = kinds.map((kind) => t(`iosr.fix.k.${kind === 'reply' && asksNotes ? 'notes' : kind}`));
  return [...named, ...(asksVideo ? [t('iosr.fix.k.video')] : [])].join(`${t('iosr.fix.join')}\n`);
}

function RejectionGist({ rejection }: { rejection: Rejection | undefined }) {
  const t = useT(reviewVideoMessages);
  const keys = rejectionGistKeys(rejection);
  if (keys.length === 0) return null;
  return (
    <div className="stack">
      <p className="remark">{t('rv.gistHead')}</p>
      <ul className="rejection-gist">
        {keys.map((key) => (
          <li key={key}>{t(`rv.g.${key}`)}</li>
        ))}
      </ul>
    </div>
  );
}
