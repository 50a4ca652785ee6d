import '../messages.css';
import { lazy, Suspense } from 'react';
import { hasOwnServer } from '../../../../../shared/products/products.ts';
import { workspaceMessages } from '../../../../messages/workspace/workspace-messages.ts';
import { Button, LinkButton } from '../../../../ui/controls/button.tsx';
import { SpinnerLine } from '../../../../ui/controls/tide.tsx';
import { useDrawnCount } from '../../../../ui/hooks/use-drawn-count.ts';
import { useT } from '../../../../ui/language/locale.ts';
import { ErrorNotice } from '../../../../ui/notices/notice.tsx';
import { useStore } from '../../../../ui/store.ts';
import { loadChatPages } from '../../../conversation/load-chat-pages.ts';
import { loadEarlierMessages } from '../../../conversation/load-earlier-messages.ts';
import {
  pageSize,
  useFirstShown,
  useOlderCount,
  useShownMessages,
} from '../../../conversation/shown-messages.ts';
import { UnpublishedNudge } from '../../../manage/unpublished-nudge.tsx';
import { focusComposer } from '../../../sending/focus-composer.ts';
import { chat } from '../../../state/chat.ts';
import { liveTurn } from '../../../state/live-turn.ts';
import { useSelectedEndpoint, useSelectedProduct } from '../../../state/products.ts';
import { turns, useBusy } from '../../../state/turns.ts';
import { composerKeyLabel } from '../../keys.ts';
import { NewBelow, StickyQuestion } from '../../scrolling/scroll-aids.tsx';
import { useChatScroll } from '../../scrolling/use-chat-scroll.ts';
import { Greeting } from '../greeting.tsx';
import { LiveBubble } from '../live-bubble.tsx';
import { Suggestions } from '../suggestions.tsx';
import { SteerBubble } from '../user-message.tsx';
import { StoredMessages } from './stored-messages.tsx';

const BoardNudge = lazy(async () => ({
  default: (await import('../../../builds/board-nudge.tsx')).BoardNudge,
}));

/** Messages that about fill a window. */
const windowFull = 10;

/** The conversation of one product; another product gets a new list. */
export function MessageList() {
  const t = useT(workspaceMessages);
  const selected = useSelectedEndpoint();
  const busy = useBusy();
  const { chatLoading, chatLoadError } = useStore(chat);
  const isLive = useStore(liveTurn, (live) => live !== undefined);
  const messages = useShownMessages();
  const from = useFirstShown();
  const drawn = useDrawnCount(messages.length - from, windowFull);
  const newest = messages.at(-1);
  const scroll = useChatScroll(newest);
  const reload = selected && (
    <LinkButton onClick={() => loadChatPages(selected)}>{t('chat.reload')}</LinkButton>
  );

  return (
    <div className="conversation">
      <Button size="small" className="skip" onClick={focusComposer}>
        {t('composer.skip', { key: composerKeyLabel() })}
      </Button>
      <StickyQuestion scroll={scroll} messages={messages} />
      <div className="messages" ref={scroll.attach}>
        <div className="thread">
          <EarlierLink undrawn={from} />
          {!newest && chatLoading && (
            <div className="chat-loading">
              <SpinnerLine>{t('chat.loading')}</SpinnerLine>
            </div>
          )}
          {!newest && !isLive && !chatLoading && !chatLoadError && <Greeting />}
          <StoredMessages messages={messages} from={messages.length - drawn} />
          {newest?.role === 'assistant' && !isLive && !busy && selected && (
            <UnpublishedNudge project={selected} reply={newest} />
          )}
          <Suspense>{selected && hasOwnServer(selected) && <BoardNudge project={selected} />}</Suspense>
          {newest?.role === 'assistant' && !isLive && !busy && (
            <Suggestions
              message={newest}
              briefed={messages.some((one) => one.role === 'assistant' && one.brief)}
            />
          )}
          <SteerBubbles />
          {isLive && <LiveBubble />}
          <ErrorNotice error={chatLoadError ?? ''} action={reload} />
        </div>
      </div>
      <NewBelow scroll={scroll} />
    </div>
  );
}

function EarlierLink({ undrawn }: { undrawn: number }) {
  const olderCount = useOlderCount();
  const count = undrawn || olderCount;
  const t = useT(workspaceMessages);
  const { loadingEarlier, deletingMessageId } = useStore(chat);
  if (count === 0) return null;
  return (
    <LinkButton
      className="load-earlier"
      disabled={loadingEarlier || deletingMessageId !== undefined}
      onClick={loadEarlierMessages}
    >
      {loadingEarlier ? t('chat.loadingEarlier') : t('chat.loadEarlier', { n: Math.min(pageSize, count) })}
    </LinkButton>
  );
}

function SteerBubbles() {
  const endpoints = useSelectedProduct()?.endpoints ?? [];
  const bubbles = useStore(turns, (now) => now.steerBubbles);
  const stored = useShownMessages();
  return endpoints
    .flatMap(({ id }) => bubbles[id] ?? [])
    .filter(({ id }) => !stored.some((message) => message.id === id))
    .map(({ id, text }) => <SteerBubble key={id} text={text} />);
}
