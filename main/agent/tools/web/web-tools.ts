import { tool } from 'ai';
import { z } from 'zod';
import { cutText } from '../../../../shared/text/cut-text.ts';
import { toolMarker } from '../../../models/markers.ts';
import type { AgentTools } from '../options.ts';
import type { WebClient, WebSearchHit } from './web-client.ts';

const pageChars = 12_000;

export const webTools = (web: WebClient): AgentTools => ({
  web_search: tool({
    description: toolMarker('t185a78c3'),
    inputSchema: z.object({
      query: z.string().min(1).max(128).describe(toolMarker('tfa8263ac')),
      count: z.int().min(1).max(10).optional().describe(toolMarker('t262c760c')),
    }),
    async execute({ query, count = 5 }, { abortSignal }) {
      const hits = await web.search(query, count, abortSignal);
      return hits.map(hitText).join('\n') || 'no results';
    },
  }),
  fetch_url: tool({
    description: toolMarker('te97a8912'),
    inputSchema: z.object({ url: z.url() }),
    async execute({ url }, { abortSignal }) {
      const { title, content } = await web.fetch(url, abortSignal);
      const rest = content.length > pageChars ? `\n\n…(全文 ${content.length} 字符,已截断到 12000)` : '';
      return `${title && `# ${title}\n\n`}${cutText(content, pageChars)}${rest}`;
    },
  }),
});

function hitText({ title, url, site, date, summary }: WebSearchHit, index: number): string {
  const source = [site, date?.slice(0, 10)].filter(Boolean).join(' · ');
  const gist = cutText(summary.replace(/\s+/g, ' '), 700);
  return [`${index + 1}. ${title}`, url, ...(source ? [`(${source})`] : []), gist].join('\n   ');
}
