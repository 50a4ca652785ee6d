import type { InspirationCard } from '../../../shared/bridge/areas/cloud.ts';
import { inspireMessages } from '../../messages/inspire/inspire-messages.ts';
import { currentT } from '../../ui/language/locale.ts';

/** The prompt, followed by what the agent may learn from these products. */
export function appendInspirationRefs(prompt: string, cards: readonly InspirationCard[]): string {
  if (cards.length === 0) return prompt;
  const t = currentT(inspireMessages);
  const lines = cards.map(({ name, tagline, highlights }) =>
    t('inspire.promptLine', { name, tagline, highlights: highlights.join(t('inspire.highlightSep')) }),
  );
  return [prompt, '', t('inspire.promptRefs'), ...lines].join('\n');
}
