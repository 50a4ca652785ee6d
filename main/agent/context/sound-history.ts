import { type ModelMessage, modelMessageSchema } from 'ai';

const isSound = (message: ModelMessage) =>
  modelMessageSchema.safeParse(message).success && message.role !== 'system';

function answersAllCalls(exchange: readonly ModelMessage[]): boolean {
  const open = new Set<string>();
  for (const { content } of exchange) {
    for (const part of typeof content === 'string' ? [] : content) {
      if (part.type === 'tool-call') open.add(part.toolCallId);
      else if (part.type === 'tool-result') open.delete(part.toolCallId);
    }
  }
  return open.size === 0;
}

/**
 * A stored history without the exchanges that hold something the model client refuses. A whole exchange goes, since a
 * tool's call without its result is refused too.
 */
export function soundHistory(history: readonly ModelMessage[]): ModelMessage[] {
  const exchanges: ModelMessage[][] = [[]];
  for (const message of history) {
    if (message?.role === 'user') exchanges.push([]);
    exchanges.at(-1)?.push(message);
  }
  return exchanges.filter((exchange) => exchange.every(isSound) && answersAllCalls(exchange)).flat();
}
