import { reviewVideoMessages } from '../../../../messages/review-video/review-video-messages.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { notesCoverAsk, type RejectionAsk } from '../rules/rejection-asks.ts';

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
export function ReviewNotesAsks({ asks, notes, videoDone }: ReviewNotesAsksProps) {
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
