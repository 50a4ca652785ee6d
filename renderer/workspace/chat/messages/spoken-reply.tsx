import { useEffect, useState } from 'react';
import type { AssistantMessage } from '../../../../shared/records/chat-message.ts';
import { turnMessages } from '../../../messages/turn/turn-messages.ts';
import { useT } from '../../../ui/language/locale.ts';
import { useShownMessages } from '../../conversation/shown-messages.ts';
import { useBusy } from '../../state/turns.ts';
import { turnStatus } from '../cards/turn-status.ts';
import { spokenReplyText } from '../reply/reply-text.ts';

/** Long enough for a screen reader to take the words. Later they would only be found twice. */
const spokenMs = 3000;

/** The reply to the last turn that ended in front of the person. */
function useNewReply(): AssistantMessage | undefined {
  const busy = useBusy();
  const newest = useShownMessages().at(-1);
  const [turn, setTurn] = useState({ busy: false, began: Number.POSITIVE_INFINITY });
  if (busy !== turn.busy) setTurn({ busy, began: busy ? Date.now() : turn.began });
  const isNew = !busy && newest?.role === 'assistant' && Date.parse(newest.createdAt) >= turn.began;
  return isNew ? newest : undefined;
}

/** Reads out each reply once it is finished, also while the chat is hidden. Its text streams in too often for that. */
export function SpokenReply() {
  const t = useT(turnMessages);
  const reply = useNewReply();
  const [spoken, setSpoken] = useState<string>();
  const id = reply?.id;
  useEffect(() => {
    const timer = setTimeout(() => setSpoken(id), spokenMs);
    return () => clearTimeout(timer);
  }, [id]);
  const status = reply && turnStatus(reply, 0);
  return (
    <div className="spoken" aria-live="polite">
      {reply && id !== spoken && (
        <>
          {status && <p>{t(`turn.${status}`)}</p>}
          <p>{spokenReplyText(reply.text)}</p>
          {reply.ask && <p>{reply.ask.question}</p>}
        </>
      )}
    </div>
  );
}
