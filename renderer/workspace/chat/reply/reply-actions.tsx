import './reply-actions.css';
import { type ReactNode, useState } from 'react';
import type { RatingReason } from '../../../../shared/bridge/areas/chat.ts';
import type { ReplyRating } from '../../../../shared/records/chat-message.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { velmora } from '../../../ui/bridge.ts';
import { Button, IconButton } from '../../../ui/controls/button.tsx';
import { Chip } from '../../../ui/controls/choices.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { useAction } from '../../../ui/hooks/use-action.ts';
import { useCopied } from '../../../ui/hooks/use-copied.ts';
import { useT } from '../../../ui/language/locale.ts';

const dislikeReasons: readonly RatingReason[] = ['misunderstood', 'wrong', 'slow', 'other'];

interface Reply {
  projectId: string;
  messageId: string;
  text: string;
  createdAt: string;
  rating?: ReplyRating;
}

/** The line under a reply: copy, save and rate it; `children` stand at its right edge. */
export function ReplyActions({ children, ...reply }: Reply & { children: ReactNode }) {
  const t = useT(workspaceMessages);
  const { rating, step, rate, giveReason } = useRating(reply);
  return (
    <>
      <footer className="msg-end">
        {reply.text && (
          <div className="reply-actions">
            <CopyButton text={reply.text} />
            <SaveButton {...reply} />
            <IconButton
              icon="like"
              size="small"
              title={t('reply.like')}
              className={classes(rating === 1 && 'on')}
              aria-pressed={rating === 1}
              onClick={() => rate(1)}
            />
            <IconButton
              icon="dislike"
              size="small"
              title={t('reply.dislike')}
              className={classes(rating === -1 && 'on bad')}
              aria-pressed={rating === -1}
              onClick={() => rate(-1)}
            />
            {step === 'thanks' && <span role="status">{t('reply.thanks')}</span>}
          </div>
        )}
        <div className="msg-time">{children}</div>
      </footer>
      {step === 'reasons' && (
        <div className="reply-reasons">
          <small>{t('reply.whyTitle')}</small>
          {dislikeReasons.map((reason) => (
            <Chip key={reason} onClick={() => giveReason(reason)}>
              {t(`reply.why.${reason}`)}
            </Chip>
          ))}
        </div>
      )}
    </>
  );
}

function useRating({ projectId, messageId, rating: stored = 0 }: Reply) {
  const [rating, setRating] = useState(stored);
  const [step, setStep] = useState<'reasons' | 'thanks'>();
  return {
    rating,
    step,
    rate(pressed: 1 | -1) {
      const next = rating === pressed ? 0 : pressed;
      setRating(next);
      setStep(next === 0 ? undefined : next === 1 ? 'thanks' : 'reasons');
      velmora.rateReply(projectId, messageId, next).catch(() => setRating(rating));
    },
    giveReason(reason: RatingReason) {
      setStep('thanks');
      velmora.rateReply(projectId, messageId, -1, reason).catch(() => {});
    },
  };
}

function CopyButton({ text }: { text: string }) {
  const t = useT(workspaceMessages);
  const [copied, copyText] = useCopied();
  const copy = async () => {
    await copyText(text);
    velmora.track('ui.reply.copy');
  };
  return (
    <SignButton
      icon={copied ? 'tick' : 'copy'}
      title={t('reply.copy')}
      outcome={copied && 'done'}
      onClick={copy}
    >
      {copied && t('reply.copied')}
    </SignButton>
  );
}

function SaveButton({ projectId, text, createdAt }: Reply) {
  const t = useT(workspaceMessages);
  const [path, setPath] = useState<string>();
  const save = useAction(async () => setPath(await velmora.saveReply(projectId, text, createdAt)));
  if (path) {
    // A file that is gone can be saved again.
    const reveal = () => velmora.projectFileAction(projectId, path, 'reveal').catch(() => setPath(undefined));
    return (
      <SignButton icon="tick" title={t('reply.savedTip', { path })} outcome="done" onClick={reveal}>
        {t('reply.saved')}
      </SignButton>
    );
  }
  const failed = save.error !== '';
  return (
    <SignButton icon="keep" title={t('reply.save')} outcome={failed && 'err'} onClick={() => save.run()}>
      {failed && t('reply.saveFailed')}
    </SignButton>
  );
}

interface SignButtonProps {
  icon: 'copy' | 'keep' | 'tick';
  title: string;
  outcome: 'done' | 'err' | false;
  onClick: () => void;
  children: string | false;
}

/** A sign that gets words once there is an outcome. It stays the same button, so it keeps the keyboard. */
function SignButton({ outcome, children, ...button }: SignButtonProps) {
  return (
    <Button
      look="ghost"
      size="small"
      className={outcome || 'only'}
      aria-label={children || button.title}
      {...button}
    >
      {children}
    </Button>
  );
}
