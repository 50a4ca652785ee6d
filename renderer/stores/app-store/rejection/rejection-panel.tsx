import './rejection.css';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { reviewVideoMessages } from '../../../messages/review-video/review-video-messages.ts';
import { useBoardOpen } from '../../../release/board/board-acts.ts';
import { Button, LinkButton } from '../../../ui/controls/button.tsx';
import { TextArea } from '../../../ui/controls/field.tsx';
import { dateTimeInText } from '../../../ui/labels/dates.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Says } from '../../../ui/signs/sign.tsx';
import type { ReleaseT } from '../../pieces/release-words.ts';
import { useIosRelease } from '../ios-release-context.ts';
import { RejectionItems } from './rejection-items.tsx';
import { rejectionGistKeys } from './rules/rejection-gist.ts';
import type { Rejection } from './rules/rejection-text.ts';
import type { RejectionReader } from './state/use-rejection-reader.ts';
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

/** Apple's own words, or why they aren't here yet. */
function RejectionReasons({ answer, read }: RejectionReader) {
  const t = useT(releaseMessages);
  if (answer.status === 'ok') return <FromApple {...answer} />;
  if (answer.status === 'loading') return <Says sign="working" title={t('iosr.rejected.reading')} />;
  if (answer.status === 'loggingIn') return <Says sign="working" title={t('iosr.rejected.loggingIn')} />;
  if (answer.status === 'login')
    return (
      <Says sign="next" title={t('iosr.rejected.login')}>
        <Button size="small" look="soft" onClick={() => read(true)}>
          {t('iosr.rejected.loginBtn')}
        </Button>
      </Says>
    );
  return (
    <Says sign="due" title={t('iosr.rejected.readFailed')}>
      <LinkButton onClick={() => read(false)}>{t('iosr.rejected.reload')}</LinkButton>
    </Says>
  );
}

function FromApple({ at, reasons, text }: Rejection) {
  const t = useT(releaseMessages);
  return (
    <div className="stack">
      <p className="remark">{t('iosr.rejected.fromApple', { at: at ? dateTimeInText(at) : '' })}</p>
      {reasons.length > 0 && (
        <ul className="rejection-reasons" lang="en">
          {reasons.map(({ section, description }) => (
            <li key={section + description}>
              <b>{section}</b>
              {description && ` · ${description}`}
            </li>
          ))}
        </ul>
      )}
      {text && (
        <blockquote className="quote" lang="en">
          {text}
        </blockquote>
      )}
    </div>
  );
}
