import { appendFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { ModelMessage } from 'ai';
import { readIfThere } from '../../../common/files/read-if-there.ts';
import { parseObject } from '../../../common/formats/json-text.ts';
import { makeQueue, type Task } from '../../../common/waiting/queue.ts';

/**
 * What the model remembers of a turn that still runs, a line for each step as it ends. The chat takes it in with the
 * reply; writing that whole for every step would take longer than many a step.
 */
export function runningMemory(projectDir: string) {
  const file = join(projectDir, '.velmora', 'running-turn.jsonl');
  const inOrder = makeQueue();
  const attempt = (task: Task<unknown>) =>
    inOrder(task).catch((error: unknown) =>
      console.warn('[chat] A crash would take the steps of this turn from the model:', error),
    );
  return {
    /** `turn` is the message that began it. */
    add(turn: string, messages: ModelMessage[]): void {
      const line = `${JSON.stringify({ turn, messages })}\n`;
      void attempt(() => appendFile(file, line, { mode: 0o600, flush: true }));
    },
    /** By turn. The last line may have been cut off. */
    async read(): Promise<Map<unknown, ModelMessage[]>> {
      const steps = new Map<unknown, ModelMessage[]>();
      for (const line of ((await readIfThere(file)) ?? '').split('\n').map(parseObject)) {
        if (!Array.isArray(line?.messages)) continue;
        steps.set(line.turn, [...(steps.get(line.turn) ?? []), ...line.messages]);
      }
      return steps;
    },
    drop: () => attempt(() => rm(file, { force: true })),
  };
}
