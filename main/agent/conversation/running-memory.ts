import { appendFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { ModelMessage } from 'ai';
import { readIfThere } from '../../../common/files/read-if-there.ts';
import { parseObject } from '../../../common/formats/json-text.ts';
import { makeQueue, type Task } from '../../../common/waiting/queue.ts';

/**
 * What the model remembers of a turn that still runs: a line for each step as it ends, and for each call as it begins.
 * The chat takes it in with the reply; writing that whole for every step would take longer than many a step.
 */
export function runningMemory(projectDir: string) {
  const file = join(projectDir, '.velmora', 'running-turn.jsonl');
  const inOrder = makeQueue();
  const attempt = (task: Task<unknown>) =>
    inOrder(task).catch((error: unknown) =>
      console.warn('[chat] A crash would take the steps of this turn from the model:', error),
    );
  return {
    /** What follows waits for this: a crash must find in the chat whatever the model has gone on from. */
    after(stored: Promise<unknown>): void {
      void attempt(() => stored);
    },
    /** `turn` is the message that began it. What is told of a step that still runs counts until the next word. */
    add(turn: string, messages: ModelMessage[], isRunning?: boolean): void {
      const line = `${JSON.stringify({ turn, messages, isRunning })}\n`;
      void attempt(() => appendFile(file, line, { mode: 0o600, flush: true }));
    },
    /** By turn. The last line may have been cut off. */
    async read(): Promise<Map<unknown, ModelMessage[]>> {
      const [steps, ended] = [new Map<unknown, ModelMessage[]>(), new Map<unknown, ModelMessage[]>()];
      for (const line of ((await readIfThere(file)) ?? '').split('\n').map(parseObject)) {
        if (!Array.isArray(line?.messages)) continue;
        const known = [...(ended.get(line.turn) ?? []), ...line.messages];
        steps.set(line.turn, known);
        if (!line.isRunning) ended.set(line.turn, known);
      }
      return steps;
    },
    drop: () => attempt(() => rm(file, { force: true })),
  };
}
