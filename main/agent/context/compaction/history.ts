import type { ModelMessage, ToolCallPart, ToolResultPart } from 'ai';

type Output = ToolResultPart['output'];

/** What an image counts, whatever its data weighs. */
const imageChars = 600;

export function historyChars(history: readonly ModelMessage[]): number {
  return history.reduce((sum, { content }) => sum + contentChars(content), 0);
}

function contentChars(content: ModelMessage['content']): number {
  if (typeof content === 'string') return content.length;
  const words = content.filter(({ type }) => type !== 'image' && type !== 'file');
  return JSON.stringify(words).length + (content.length - words.length) * imageChars;
}

export function outputText(output: Output): string {
  if (!('value' in output)) return JSON.stringify(output);
  return typeof output.value === 'string' ? output.value : JSON.stringify(output.value);
}

/** What the agent has told the person, without its calls. */
export function spokenText(messages: readonly ModelMessage[]): string {
  const texts = messages
    .filter(({ role }) => role === 'assistant')
    .flatMap(({ content }) =>
      typeof content === 'string' ? content : content.map((part) => (part.type === 'text' ? part.text : '')),
    );
  return texts
    .map((text) => text.trim())
    .filter(Boolean)
    .join('\n\n');
}

export function toolCallsOf({ role, content }: ModelMessage): ToolCallPart[] {
  return role === 'assistant' && typeof content !== 'string'
    ? content.filter((part) => part.type === 'tool-call')
    : [];
}

export function mapToolOutputs(message: ModelMessage, change: (output: Output) => Output): ModelMessage {
  if (message.role !== 'tool') return message;
  const content = message.content.map((part) =>
    part.type === 'tool-result' ? { ...part, output: change(part.output) } : part,
  );
  return { ...message, content };
}
