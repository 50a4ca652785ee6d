import { useEffect, useState } from 'react';
import type { MessageShots } from '../../../../shared/bridge/areas/chat.ts';
import { velmora } from '../../../ui/bridge.ts';
import { patch, useStore } from '../../../ui/store.ts';
import { chat, type ProductMessage } from '../../state/chat.ts';
import { selectedProduct } from '../../state/products.ts';

const idsPerRequest = 40;

const hasShots = (message: ProductMessage) =>
  (message.role === 'assistant' && message.shots?.length) ||
  (message.role === 'user' && message.images?.length);

/** The pictures of the messages that are drawn unfolded. Those of many others are forgotten, as a long day makes hundreds. */
export function useChatShots(unfolded: readonly ProductMessage[]): MessageShots {
  const shots = useStore(chat, (now) => now.messageShots);
  const [inFlight] = useState(() => new Set<string>());
  useEffect(() => {
    const missing = unfolded.filter((one) => hasShots(one) && !(one.id in shots) && !inFlight.has(one.id));
    for (const [endpointId, messages] of Map.groupBy(missing, (message) => message.endpointId)) {
      const ids = messages.slice(-idsPerRequest).map(({ id }) => id);
      if (endpointId) void loadShots(endpointId, ids, inFlight);
    }
    const ids = new Set(unfolded.map(({ id }) => id));
    const kept = Object.entries(shots).filter(([id]) => ids.has(id));
    if (Object.keys(shots).length > kept.length + idsPerRequest)
      patch(chat, { messageShots: Object.fromEntries(kept) });
  }, [unfolded, shots, inFlight]);
  return shots;
}

async function loadShots(endpointId: string, ids: string[], inFlight: Set<string>): Promise<void> {
  for (const id of ids) inFlight.add(id);
  // What fails is asked for again when the list next changes.
  const found = await velmora.chatShots(endpointId, ids).catch(() => undefined);
  for (const id of ids) inFlight.delete(id);
  if (!found || !selectedProduct()?.endpoints.some(({ id }) => id === endpointId)) return;
  // A message that the answer leaves out gets an empty entry, or it would be asked for without end.
  const answered = Object.fromEntries(ids.map((id) => [id, found[id] ?? []]));
  chat.set((now) => ({ ...now, messageShots: { ...answered, ...now.messageShots } }));
}
