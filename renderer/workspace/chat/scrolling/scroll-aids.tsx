/*
 * Two aids that lie beside the scrolling messages and depend on the view store of a ChatScroll.
 * While scrolling, that object notes which question has left at the top and whether something new
 * has come below; the components here read one field each and draw nothing while it is unset.
 * Their clicks go back to the same object, which moves the list and then updates the store.
 */
import './scroll-aids.css';
import { cutText } from '../../../../shared/text/cut-text.ts';
import { workspaceMessages } from '../../../messages/workspace/workspace-messages.ts';
import { Chip } from '../../../ui/controls/choices.tsx';
import { Caret } from '../../../ui/icons/icon.tsx';
import { useT } from '../../../ui/language/locale.ts';
import { useStore } from '../../../ui/store.ts';
import { splitPicked } from '../../sending/picked-context.ts';
import type { ProductMessage } from '../../state/chat.ts';
import { detectFixRequest } from '../cards/detected-fix.ts';
import { FixRequestLabel } from '../cards/fix-request-bubble.tsx';
import { jumpKeysLabel } from '../keys.ts';
import type { ChatScroll } from './chat-scroll.ts';

/** Tells what the reply in view answers, and leads back there. */
export function StickyQuestion({
  scroll,
  messages,
}: {
  scroll: ChatScroll;
  messages: readonly ProductMessage[];
}) {
  const t = useT(workspaceMessages);
  const id = useStore(scroll.view, (view) => view.stickyQuestionId);
  // The store holds only an id, so the message is looked up on each drawing. An id that is not
  // among the messages gives no question, and the bar stays away.
  const question = id && messages.findLast((message) => message.id === id);
  if (!question) return null;
  // A fix request is shown by its label in place of its text; other questions are cut to 160 after
  // the picked context is split off.
  const request = detectFixRequest(question.text);
  return (
    <button
      type="button"
      className="sticky-question"
      title={t('chat.railTitle', { key: jumpKeysLabel() })}
      onClick={() => scroll.scrollToMessage(question.id)}
    >
      <small>{t('chat.youAsked')}</small>
      {request ? (
        <FixRequestLabel {...request} />
      ) : (
        <span>{cutText(splitPicked(question.text).words, 160)}</span>
      )}
    </button>
  );
}

/**
 * The flag is raised only while the list doesn't follow its end. A click makes it follow again,
 * and the look that comes after clears the flag, so nothing needs resetting here.
 */
export function NewBelow({ scroll }: { scroll: ChatScroll }) {
  const t = useT(workspaceMessages);
  if (!useStore(scroll.view, (view) => view.newBelow)) return null;
  return (
    <Chip className="new-below" onClick={scroll.jumpToLatest}>
      {t('chat.newBelow')}
      <Caret open />
    </Chip>
  );
}
