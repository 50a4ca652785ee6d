import type { ToolExecutionOptions, ToolSet } from 'ai';

export interface ToolCall {
  name: string;
  input: unknown;
  signal?: AbortSignal;
  /** Does what the tool would have done. */
  run(): unknown;
}

/** The same tools, with each call going through `around`. */
export function wrapTools(tools: ToolSet, around: (call: ToolCall) => Promise<unknown>): ToolSet {
  const wrapped: ToolSet = { ...tools };
  for (const [name, tool] of Object.entries(tools)) {
    const { execute } = tool;
    if (!execute) continue;
    wrapped[name] = {
      ...tool,
      execute: (input: unknown, options: ToolExecutionOptions<unknown>) =>
        around({ name, input, signal: options.abortSignal, run: () => execute(input, options) }),
    };
  }
  return wrapped;
}
