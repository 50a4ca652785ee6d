import { type ModelMessage, modelMessageSchema } from 'ai';

const isSound = (message: unknown) => modelMessageSchema.safeParse(message).success;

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
  return exchanges.filter((exchange) => exchange.every(isSound)).flat();
}
