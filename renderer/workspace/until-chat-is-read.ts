import { nextChange } from '../ui/store.ts';
import { loadLetters } from '../ui/theme/load-letters.ts';
import { loadMarkdown } from './chat/reply/markdown.tsx';
import { chat } from './state/chat.ts';

const patienceMs = 600;

/** The first product opens with its chat in one drawing; a chat that takes its time follows later. */
export async function untilChatIsRead(): Promise<void> {
  if (!chat.get().chatLoading) return;
  const read = async () => {
    while (chat.get().chatLoading) await nextChange(chat);
  };
  const late = new Promise((resolve) => setTimeout(resolve, patienceMs));
  await Promise.race([Promise.all([read(), loadMarkdown(), loadLetters()]), late]);
}
