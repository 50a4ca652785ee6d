import type { UnsentWords } from '../../../shared/bridge/areas/chat.ts';
import { velmora } from '../../common/bridge.ts';
import { outbox, type ProductOutbox } from '../state/outbox.ts';
import { putIntoComposer } from './composer-draft.ts';

const unsentWords = ({ queue, draft }: ProductOutbox): UnsentWords[] =>
  [...queue.map(({ text, steered }) => ({ text, steerId: steered?.steerId })), { text: draft }].filter(
    ({ text }) => text,
  );

/** What an earlier page left unsent returns to the composer, the queue too: nothing goes out by itself. */
async function restoreUnsent(): Promise<void> {
  for (const [productId, text] of Object.entries(await velmora.chatUnsent())) {
    putIntoComposer(productId, { text, images: [] });
  }
}

/** What is typed in a row is told once, and a message is on its way before its words are told to be gone. */
const pauseMs = 200;

/**
 * Brings back what was left unsent, and tells the main process of every change from then on, one call at a time however
 * fast the typing is. Answers how to stop.
 */
export function keepUnsent(): () => void {
  const restored = restoreUnsent();
  const told = new Map<string, ProductOutbox>();
  const untold = () => Object.entries(outbox.get()).find(([productId, now]) => told.get(productId) !== now);
  let telling = false;
  return outbox.subscribe(async () => {
    if (telling) return;
    telling = true;
    try {
      await Promise.allSettled([restored]);
      while (true) {
        await new Promise((resume) => setTimeout(resume, pauseMs));
        const next = untold();
        if (!next) return;
        const [productId, now] = next;
        told.set(productId, now);
        await velmora.chatKeepUnsent(productId, unsentWords(now));
      }
    } finally {
      telling = false;
    }
  });
}
