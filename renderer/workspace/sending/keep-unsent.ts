import type { UnsentWords } from '../../../shared/bridge/areas/chat.ts';
import { velmora } from '../../ui/bridge.ts';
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

/** Typing is told now and then. So is what has left: the main process has its message by then. */
const pauseMs = 200;

/** Brings back what was left unsent, and tells the main process of every change from then on. Answers how to stop. */
export function keepUnsent(): () => void {
  const restored = restoreUnsent();
  const told = new Map<string, ProductOutbox>();
  const untold = () => Object.entries(outbox.get()).find(([productId, now]) => told.get(productId) !== now);
  let telling = false;
  let pausing = false;

  /** One call at a time, each with the newest words, however slow the disk is. */
  async function tell(): Promise<void> {
    if (telling) return;
    telling = true;
    try {
      await Promise.allSettled([restored]);
      for (let next = untold(); next; next = untold()) {
        const [productId, now] = next;
        told.set(productId, now);
        await velmora.chatKeepUnsent(productId, unsentWords(now));
      }
    } finally {
      telling = false;
    }
  }

  const hasQueued = ([productId, { queue }]: [string, ProductOutbox]) =>
    queue.length > (told.get(productId)?.queue.length ?? 0);
  return outbox.subscribe(async () => {
    if (Object.entries(outbox.get()).some(hasQueued)) return tell();
    if (pausing) return;
    pausing = true;
    await new Promise((resume) => setTimeout(resume, pauseMs));
    pausing = false;
    tell();
  });
}
