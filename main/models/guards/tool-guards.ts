import type { ToolSet } from 'ai';
import { within } from '../../../common/waiting/within.ts';
import { agentTool } from '../../../shared/agent-tools.ts';
import { wrapTools } from '../../agent/tools/wrap-tools.ts';

const sameCallLimit = 4;
const toolLimitMs = 600_000;

export function safeJson(value: unknown): string {
  try {
    return JSON.stringify(value) ?? 'null';
  } catch {
    return String(value);
  }
}

/** A model that goes round in circles is told so. */
export function guardRepeatCalls(tools: ToolSet): ToolSet {
  const counts = new Map<string, number>();
  return wrapTools(tools, async ({ name, input, run }) => {
    const key = `${name}:${safeJson(input).slice(0, 2000)}`;
    const count = (counts.get(key) ?? 0) + 1;
    if (count < sameCallLimit) {
      // What was written or run may have changed every other answer.
      if (agentTool(name)?.product !== 'spared') counts.clear();
      counts.set(key, count);
      return run();
    }
    counts.set(key, count);
    return {
      error: `你已经用完全相同的参数调用 ${name} ${count - 1} 次了,结果不会变。换个思路(改参数、看报错、读别的文件),或者直接向用户说明卡在哪。`,
    };
  });
}

/** Nobody waits for ever: a late tool runs on, and its answer is dropped. */
export function guardToolTimeouts(tools: ToolSet, ms = toolLimitMs): ToolSet {
  return wrapTools(tools, async ({ name, run }) => {
    const answer = async () => ({ output: await run() });
    const answered = await within(ms, answer());
    if (answered) return answered.output;
    return { error: `${name} 超过 ${Math.round(ms / 60_000)} 分钟没有返回,已放弃这次调用` };
  });
}
