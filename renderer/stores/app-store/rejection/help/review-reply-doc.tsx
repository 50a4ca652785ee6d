import { reviewVideoMessages } from '../../../../messages/review-video/review-video-messages.ts';
import { Button } from '../../../../ui/controls/button.tsx';
import { Fold } from '../../../../ui/controls/fold.tsx';
import { useAction } from '../../../../ui/hooks/use-action.ts';
import { useCopied } from '../../../../ui/hooks/use-copied.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { Failure } from '../../../../ui/notices/failure.tsx';

/** The agent's draft of an answer to Apple. */
export function ReviewReplyDoc({ text }: { text: string }) {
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
