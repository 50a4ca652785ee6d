import { velmora } from '../../common/bridge.ts';
import { outbox, type ProductOutbox } from '../state/outbox.ts';
import { putIntoComposer } from './composer-draft.ts';
import { joinLines } from './queue/queue-rules.ts';

const unsentText = ({ queue, draft }: ProductOutbox) => joinLines([...queue.map(({ text }) => text), draft]);

/** What an earlier page left unsent returns to the composer, the queue too: nothing goes out by itself. */
export async function restoreUnsent(): Promise<void> {
  for (const [productId, text] of Object.entries(await velmora.chatUnsent())) {
    putIntoComposer(productId, { text, images: [] });
  }
}

/** Tells the main process of every change, one call at a time however fast the typing is. Answers how to stop. */
export function keepUnsent(): () => void {
  const told = new Map<string, ProductOutbox>();
  const untold = () => Object.entries(outbox.get()).find(([productId, now]) => told.get(productId) !== now);
  let telling = false;
  return outbox.subscribe(async () => {
    if (telling) return;
    telling = true;
    try {
      for (let next = untold(); next; next = untold()) {
        const [productId, now] = next;
        told.set(productId, now);
        await velmora.chatKeepUnsent(productId, unsentText(now));
      }
    } finally {
      telling = false;
    }
  });
}
