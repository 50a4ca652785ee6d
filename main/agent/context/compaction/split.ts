import type { ModelMessage } from 'ai';
import { cutText } from '../../../../shared/text/cut-text.ts';
import { historyChars, mapToolOutputs, outputText } from './history.ts';

const recentMessages = 12;
const recentShare = 0.4;

/** What is summarised and what stays word for word. The cut lies before a user's message, so no call loses its result. */
export function splitForCompaction(
  history: ModelMessage[],
  threshold: number,
): { older: ModelMessage[]; recent: ModelMessage[] } | undefined {
  const cuts = history.flatMap(({ role }, index) => (role === 'user' && index > 0 ? [index] : []));
  const wanted = cuts.findLast((index) => index <= history.length - recentMessages) ?? 0;
  const fits = (start: number) => historyChars(history.slice(start)) <= threshold * recentShare;
  const start = cuts.find((index) => index >= wanted && fits(index)) ?? cuts.at(-1);
  if (start === undefined) return undefined;
  const recent = history.slice(start);
  return { older: history.slice(0, start), recent: fits(start) ? recent : capToolResults(recent) };
}

function capToolResults(messages: ModelMessage[]): ModelMessage[] {
  const keep = 8000;
  return messages.map((message) =>
    mapToolOutputs(message, (output) => {
      const text = outputText(output);
      if (text.length <= keep) return output;
      return { type: 'text', value: `${cutText(text, keep)}\n…(内容较长,整理对话时已截断;需要时重新读取)` };
    }),
  );
}
