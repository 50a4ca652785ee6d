import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { asSchema, type ToolSet } from 'ai';
import type { PreviewState } from '../../../shared/records/preview-state.ts';
import { writeFiles } from '../../projects/projects.fixture.ts';
import type { AgentPreview } from './options.ts';

/** For tests: a fresh folder with these files. */
export const folderWith = async (files: Record<string, string> = {}) =>
  writeFiles(await mkdtemp(join(tmpdir(), 'tova-agent-')), files);

const stateOf = (status: PreviewState['status']): PreviewState => ({
  status,
  url: status === 'ready' ? 'http://localhost:4300' : null,
  port: null,
  lanUrl: null,
  apiUrl: null,
  apiLanUrl: null,
});

/** A preview whose starts end as told, one after another; when none is left, a start never ends. */
export function previewThatStarts(...outcomes: PreviewState['status'][]): AgentPreview {
  const preview = {
    state: stateOf('stopped'),
    start() {
      const status = outcomes.shift();
      preview.state = stateOf(status ?? 'starting');
      return status ? Promise.resolve(preview.state) : new Promise<never>(() => {});
    },
    stop: async () => {},
    recentLogs: () => 'the log',
    clearLogs: () => {},
    buildErrors: () => '',
  };
  return preview;
}

/** Calls tools as the model client does: the input is checked first. */
export const callerOf =
  (tools: ToolSet) => async (name: string, input: object, abortSignal?: AbortSignal) => {
    const checked = await asSchema(tools[name]?.inputSchema).validate?.(input);
    if (!checked?.success) throw new Error(`bad input for ${name}`);
    return tools[name]?.execute?.(checked.value, {
      toolCallId: name,
      messages: [],
      context: {},
      abortSignal,
    });
  };
