/*
 * Ties a ChatScroll to the life of a React component. After each render it compares the newest
 * message with the one seen before, tells the scroll object whether to follow or to note news, and
 * then lets it settle. Streamed text and Alt with the arrow keys reach the same object through
 * subscriptions that end with the component.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { watch } from '../../../ui/store.ts';
import type { ProductMessage } from '../../state/chat.ts';
import { liveTurn } from '../../state/live-turn.ts';
import { isInOverlay } from '../keys.ts';
import { type ChatScroll, makeChatScroll } from './chat-scroll.ts';

/** The scrolling of one product's chat. It takes its cues from what is drawn, so no action has to think of it. */
export function useChatScroll(newest: ProductMessage | undefined): ChatScroll {
  const [scroll] = useState(makeChatScroll);
  const seen = useRef(newest);
  // Without a dependency list this runs after every render and before painting, so a changed list
  // is never painted at its old position. The cue has to come before settle, which acts on it.
  useLayoutEffect(() => {
    if (newest && newest.id !== seen.current?.id) {
      // A message with a temporary id brings the end into view even if the person had scrolled
      // away. Others count as news only if they are later than the last one seen, so a newest
      // message that is older, as when later ones are gone, raises nothing.
      if (newest.id.startsWith('tmp-')) scroll.follow();
      else if (newest.createdAt > (seen.current?.createdAt ?? '')) scroll.noteNews();
      seen.current = newest;
    }
    scroll.settle();
  });
  useEffect(() => watch(liveTurn, (live) => live?.text || undefined, scroll.noteNews), [scroll]);
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      const up = event.key === 'ArrowUp';
      if (!event.altKey || !(up || event.key === 'ArrowDown') || isInOverlay(event)) return;
      // The key keeps its usual effect when there is no question to go to.
      if (scroll.jumpUserMessage(up)) event.preventDefault();
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, [scroll]);
  return scroll;
}
