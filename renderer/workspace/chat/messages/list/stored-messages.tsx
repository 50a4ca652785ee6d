import { useCallback, useMemo, useState } from 'react';
import { useStore } from '../../../../ui/store.ts';
import { useCanEditChat } from '../../../conversation/can-edit-chat.ts';
import { chat, type ProductMessage } from '../../../state/chat.ts';
import { useSelectedEndpoint, useSelectedProduct } from '../../../state/products.ts';
import { useBusy } from '../../../state/turns.ts';
import { AssistantRow } from '../assistant-message.tsx';
import { RollbackLink } from '../rollback-link.tsx';
import { useChatShots } from '../use-chat-shots.ts';
import { UserRow } from '../user-message.tsx';
import { collapseBefore, isCollapsible } from './collapsing.ts';

interface StoredMessagesProps {
  messages: readonly ProductMessage[];
  /** The index of the first one that is drawn. */
  from: number;
}

export function StoredMessages({ messages, from }: StoredMessagesProps) {
  const selected = useSelectedEndpoint();
  const endpoints = useSelectedProduct()?.endpoints ?? [];
  const busy = useBusy();
  const deletionOf = useDeletion(busy);
  const { rows, unfolded, toggle } = useFolds(messages, from);
  const shots = useChatShots(unfolded);
  const [newestSnapshot, snapshotBefore] = rows
    .filter(({ message }) => message.role === 'assistant' && message.sha)
    .filter(({ message }) => (message.endpointId ?? selected?.id) === selected?.id)
    .reverse();
  // A note, as after a rollback, takes no question back.
  const lastSaid = rows.findLast(({ message }) => message.role !== 'system');

  return rows.map((entry) => {
    const { message, fold } = entry;
    const side =
      endpoints.length > 1 ? (endpoints.find(({ id }) => id === message.endpointId) ?? selected) : undefined;
    const row = { side, fold, onToggle: toggle, shots: shots[message.id] };
    switch (message.role) {
      case 'user':
        return <UserRow key={message.id} {...row} message={message} deletion={deletionOf(message)} />;
      case 'assistant': {
        const canGoBack = message.sha && entry !== newestSnapshot && (!side || side === selected);
        const rollback = canGoBack ? (entry === snapshotBefore ? 'hinted' : 'offered') : undefined;
        const last = !busy && entry === lastSaid;
        return <AssistantRow key={message.id} {...row} message={message} last={last} rollback={rollback} />;
      }
      default:
        return (
          <p key={message.id} className="msg system" data-mid={message.id}>
            {message.text}
            {message.sha && (!side || side === selected) && <RollbackLink message={message} />}
          </p>
        );
    }
  });
}

function useFolds(messages: readonly ProductMessage[], from: number) {
  const [expandedIds, setExpandedIds] = useState<readonly string[]>([]);
  const toggle = useCallback(
    (id: string) =>
      setExpandedIds((now) => (now.includes(id) ? now.filter((other) => other !== id) : [...now, id])),
    [],
  );
  return useMemo(() => {
    const oldBefore = collapseBefore(messages);
    const rows = messages.slice(from).map((message, place) => {
      const fold = expandedIds.includes(message.id) ? ('expanded' as const) : ('collapsed' as const);
      return { message, fold: isCollapsible(message, from + place < oldBefore) ? fold : undefined };
    });
    const unfolded = rows.filter(({ fold }) => fold !== 'collapsed').map(({ message }) => message);
    return { rows, unfolded, toggle };
  }, [messages, from, expandedIds, toggle]);
}

function useDeletion(busy: boolean) {
  const canEdit = useCanEditChat();
  const deletingId = useStore(chat, (now) => now.deletingMessageId);
  const loading = useStore(chat, (now) => now.chatLoading);
  return ({ id }: ProductMessage) => {
    if (!canEdit || busy) return undefined;
    if (id === deletingId) return 'running';
    return deletingId || loading ? 'waits' : 'offered';
  };
}
