import type { ModelMessage } from 'ai';
import { isJsonObject } from '../../../../shared/as-object.ts';
import { cutText, tailText } from '../../../../shared/text/cut-text.ts';
import { mapToolOutputs, outputText } from './history.ts';

const triggerChars = 120_000;
const keptTurns = 3;
const longText = 1200;

const sizeOf = (history: ModelMessage[]) =>
  history.reduce(
    (sum, { content }) => sum + (typeof content === 'string' ? content : JSON.stringify(content)).length,
    0,
  );

/** Folds the long inputs and outputs of tools in all but the latest turns. */
export function slimHistory(history: ModelMessage[]): ModelMessage[] {
  if (sizeOf(history) <= triggerChars) return history;
  const boundary = history.flatMap(({ role }, index) => (role === 'user' ? [index] : [])).at(-keptTurns) ?? 0;
  return [...history.slice(0, boundary).map(foldMessage), ...history.slice(boundary)];
}

function foldLongText(text: string): string {
  if (text.length <= longText) return text;
  return `${cutText(text, 600)}\n…[旧回合内容已折叠 ${text.length - 900} 字;需要时重新读取文件]…\n${tailText(text, 300)}`;
}

function foldMessage(message: ModelMessage): ModelMessage {
  if (message.role === 'assistant' && typeof message.content !== 'string') {
    const content = message.content.map((part) =>
      part.type === 'tool-call' ? { ...part, input: foldTexts(part.input) } : part,
    );
    return { ...message, content };
  }
  return mapToolOutputs(message, (output) => {
    const text = 'value' in output ? outputText(output) : '';
    if (text.length <= longText) return output;
    return { type: output.type === 'error-text' ? output.type : 'text', value: foldLongText(text) };
  });
}

function foldTexts(value: unknown): unknown {
  if (typeof value === 'string') return foldLongText(value);
  if (Array.isArray(value)) return value.map(foldTexts);
  if (!isJsonObject(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([name, entry]) => [name, foldTexts(entry)]));
}
