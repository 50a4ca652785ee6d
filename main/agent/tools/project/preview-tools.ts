import { tool } from 'ai';
import { z } from 'zod';
import { orStopped } from '../../../../common/waiting/or-stopped.ts';
import { withPlainAddresses } from '../../../../desktop/windows/site-address.ts';
import type { PreviewState } from '../../../../shared/records/preview-state.ts';
import { toolMarker } from '../../../models/markers.ts';
import { originOf } from '../../../preview/pages/addresses.ts';
import { desktopView, phoneView } from '../../../preview/pages/inspection.ts';
import type { AgentPreview, AgentTools, ToolsetOptions } from '../options.ts';
import { formatInspectReport } from './inspect-report.ts';

const lastLines = 20;

const inspectSchema = z.object({
  path: z.string().optional().describe(toolMarker('t9ec357a4')),
  viewport: z.enum(['desktop', 'mobile']).optional().describe(toolMarker('taa384e99')),
});
const gameInspectSchema = inspectSchema.extend({
  playtest: z.boolean().optional().describe(toolMarker('t75bee04a')),
});

export const previewTools = (preview: AgentPreview, options: ToolsetOptions): AgentTools => ({
  start_preview: tool({
    description: toolMarker('t06ff3481'),
    inputSchema: z.object({}),
    async execute(_input, { abortSignal }) {
      const state = await orStopped(preview.start(), abortSignal);
      return startAnswer(preview, state, `(手机用 ${state.apiLanUrl})`);
    },
  }),
  restart_preview: tool({
    description: toolMarker('te57baa95'),
    inputSchema: z.object({}),
    execute: async (_input, { abortSignal }) =>
      startAnswer(preview, await orStopped(restart(preview), abortSignal)),
  }),
  inspect_preview: inspectPreviewTool(preview, options),
  read_preview_logs: tool({
    description: toolMarker('t33fc27f0'),
    inputSchema: z.object({ lines: z.int().max(400).default(80) }),
    execute: async ({ lines }) => preview.recentLogs(lines) || '(no logs)',
  }),
});

async function restart(preview: AgentPreview): Promise<PreviewState> {
  await preview.stop();
  preview.clearLogs();
  return preview.start({ clearCache: true });
}

function startAnswer(preview: AgentPreview, { status, url, apiUrl }: PreviewState, forPhones = ''): string {
  const api = apiUrl ? `\napi: ${apiUrl}${forPhones}` : '';
  const answer = `${status} ${withPlainAddresses(url ?? '')}${api}\n${preview.recentLogs(lastLines)}`;
  if (status !== 'ready') throw new Error(answer);
  return answer;
}

function inspectPreviewTool(preview: AgentPreview, options: ToolsetOptions) {
  const { inspector, game, defaultViewport, onScreenshot } = options;
  const inputSchema: z.ZodType<z.infer<typeof gameInspectSchema>> = game ? gameInspectSchema : inspectSchema;
  return tool({
    description: toolMarker('tbb6feb4d') + (game ? toolMarker('inspect_game') : ''),
    inputSchema,
    async execute({ path = '', viewport = defaultViewport, playtest }, { abortSignal: signal }) {
      if (!inspector) throw new Error('inspect_preview 在当前宿主不可用');
      const state =
        preview.state.status === 'ready' ? preview.state : await orStopped(preview.start(), signal);
      if (!state.url) throw new Error(`preview not ready: ${state.status}\n${preview.recentLogs(lastLines)}`);
      const front = withPlainAddresses(state.url);
      const { href, origin } = new URL(withPlainAddresses(path), front);
      // A whole address would open any file or server that this computer can reach.
      const isOwn = [front, state.apiUrl].some((own) => own && originOf(own) === origin);
      if (!isOwn) throw new Error(`path is outside the preview: ${path}`);

      // What the person has stored there is found under the page's own name only.
      const report = await inspector(href.replace(new URL(front).origin, new URL(state.url).origin), {
        ...(viewport === 'mobile' ? phoneView : desktopView),
        playtest,
        signal,
      });
      for (const shot of [report.screenshot, ...(report.playtest?.shots ?? [])])
        if (shot) onScreenshot?.(shot);
      return formatInspectReport(href, report, preview.buildErrors());
    },
  });
}
