import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { reviewVideoMessages } from '../../../messages/review-video/review-video-messages.ts';
import { Button } from '../../../ui/controls/button.tsx';
import { Check } from '../../../ui/controls/field.tsx';
import { Fold } from '../../../ui/controls/fold.tsx';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useCopied } from '../../../ui/hooks/use-copied.ts';
import { Icon } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { outsideAddresses } from '../../../ui/links/outside-addresses.ts';
import { OutsideLink } from '../../../ui/links/outside-links.tsx';
import { Failure } from '../../../ui/notices/failure.tsx';
import { Sign } from '../../../ui/signs/sign.tsx';
import { useIosRelease } from '../ios-release-context.ts';
import { ReviewVideoHelp } from './help/review-video-help.tsx';
import { notesCoverAsk, type RejectionAsk } from './rules/rejection-asks.ts';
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

interface ReviewNotesAsksProps {
  asks: readonly RejectionAsk[];
  /** The saved notes for the reviewer, once they are read. */
  notes: string | undefined;
  videoDone: boolean;
}

function markOf(ask: RejectionAsk, notes: string | undefined, videoDone: boolean) {
  if (ask.kind === 'video') return videoDone ? 'rv.videoDone' : undefined;
  const covered = notes === undefined ? undefined : notesCoverAsk(notes, ask);
  if (covered === undefined) return undefined;
  return covered ? 'rv.has' : 'rv.missing';
}

/** What Apple numbered, who sees to each, and what the notes hold of it. */
function ReviewNotesAsks({ asks, notes, videoDone }: ReviewNotesAsksProps) {
  const t = useT(reviewVideoMessages);
  return (
    <div className="stack">
      {asks.length > 0 && <p className="muted">{t('rv.notesHead')}</p>}
      {asks.length > 0 && (
        <ol className="numbered muted">
          {asks.map((ask) => {
            const mark = markOf(ask, notes, videoDone);
            return (
              <li key={`${ask.n} ${ask.text}`} title={ask.text} style={{ counterSet: `act ${ask.n - 1}` }}>
                {t(`rv.ask.${ask.kind}`)} · {t(ask.kind === 'video' ? 'rv.who.you' : 'rv.who.tova')}
                {mark && ' · '}
                {mark && (
                  <span className={mark === 'rv.missing' ? 'wanted' : 'rejection-met'}>{t(mark)}</span>
                )}
              </li>
            );
          })}
        </ol>
      )}
      <p className="remark">{t('rv.notesHint')}</p>
    </div>
  );
}

/** The agent's draft of an answer to Apple. */
function ReviewReplyDoc({ text }: { text: string }) {
  const t = useT(reviewVideoMessages);
  const [copied, copy] = useCopied(2000);
  const copying = useAction(copy);
  return (
    <Fold open summary={t('rv.replyShow')}>
      <div className="stack">
        <p className="letter" lang="en">
          {text.trim()}
        </p>
        <div className="acts">
          <Button
            size="small"
            look="soft"
            icon={copied ? 'tick' : 'copy'}
            aria-live="polite"
            onClick={() => copying.run(text)}
          >
            {t(copied ? 'rv.copied' : 'rv.copy')}
          </Button>
          <small>{t('rv.replyHint')}</small>
        </div>
        <Failure error={copying.error} />
      </div>
    </Fold>
  );
}
