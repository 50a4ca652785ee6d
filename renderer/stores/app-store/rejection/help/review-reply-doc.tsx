import { Button } from '../../../../common/controls/button.tsx';
import { Fold } from '../../../../common/controls/fold.tsx';
import { useAction } from '../../../../common/hooks/use-action.ts';
import { useCopied } from '../../../../common/hooks/use-copied.ts';
import { useT } from '../../../../common/language/locale.ts';
import { reviewVideoMessages } from '../../../../messages/review-video/review-video-messages.ts';
import { Failure } from '../../../../publishing/pieces/notices.tsx';

/** The agent's draft of an answer to Apple. */
export function ReviewReplyDoc({ text }: { text: string }) {
  const t = useT(reviewVideoMessages);
  const [copied, copy] = useCopied(2000);
  const copying = useAction(copy);
  return (
    <Fold open summary={t('rv.replyShow')}>
      <div className="group">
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
