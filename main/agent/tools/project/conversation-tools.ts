import { readFile, stat } from 'node:fs/promises';
import { tool } from 'ai';
import { z } from 'zod';
import type { ChatAction } from '../../../../shared/records/chat-message.ts';
import type { SavedBrief } from '../../../../shared/records/product-brief.ts';
import { toolMarker } from '../../../models/markers.ts';
import { writeBrief } from '../../brief.ts';
import type { ToolsetOptions } from '../options.ts';
import { resolveInProject } from '../sandbox.ts';

const imageBytes = 2 * 1024 * 1024;

const text = (max: number, marker: string) => z.string().max(max).describe(toolMarker(marker));

const briefSchema = z.object({
  audience: text(200, 'tef9c3dbd'),
  job: text(200, 't9055b04a'),
  flow: text(300, 't257927a6'),
  mustHave: z.array(z.string().max(80)).max(8).describe(toolMarker('td1bde739')),
  monetization: text(200, 't2f5224f0'),
  login: text(120, 'tfafbc25e'),
  notes: text(400, 't34f94034').optional(),
  status: z.enum(['draft', 'confirmed']),
});

const gameBriefSchema = briefSchema.extend({
  game: z
    .object({
      genre: text(80, 'tfa13875c'),
      controls: text(80, 'tae38007d'),
      session: text(60, 't47054944'),
      references: z.array(z.string().max(80)).max(5).describe(toolMarker('tb9a0c5e9')),
      theme: text(120, 'tfe2aff0a').optional(),
    })
    .describe(toolMarker('taadd98cf')),
});

export const saveBriefTool = (projectDir: string, { game, onBrief }: ToolsetOptions) =>
  tool({
    description: toolMarker('t6f256620'),
    inputSchema: game ? gameBriefSchema : briefSchema,
    async execute(input) {
      const brief: SavedBrief = { ...input, updatedAt: new Date().toISOString() };
      await writeBrief(projectDir, brief);
      onBrief?.(brief);
      return brief.status === 'draft'
        ? '简报草稿已展示给用户,等确认;本轮到此结束。'
        : '简报已确认并保存,可以开工了。';
    },
  });

export const askUserTool = ({ onAsk }: ToolsetOptions) =>
  tool({
    description: toolMarker('t99dbe0de'),
    inputSchema: z.object({
      question: z.string().min(1).max(200),
      options: z.array(z.string().min(1).max(60)).min(2).max(4),
    }),
    async execute(question) {
      onAsk?.(question);
      return '问题已展示给用户,等用户选择;本轮到此结束,不要继续。';
    },
  });

export const requestActionTool = (
  kinds: readonly ChatAction['kind'][],
  propose: (action: ChatAction) => void,
) =>
  tool({
    description: toolMarker('tf54964e5'),
    inputSchema: z.object({
      kind: z.enum(kinds).describe(toolMarker('t3edce45c')),
      reason: z.string().min(1).max(200).describe(toolMarker('te81f6c27')),
      platform: z.enum(['ios', 'android']).optional().describe(toolMarker('t5b1e0a7c')),
    }),
    async execute({ kind, reason, platform }) {
      propose({ kind, reason, ...(kind === 'build_store_submit' && platform && { platform }) });
      return '提议已展示给用户,等用户确认;本轮到此结束,不要说已经上线或已经提交。';
    },
  });

export const showImageTool = (projectDir: string, show: (image: Uint8Array) => void) =>
  tool({
    description: toolMarker('tbac36297'),
    inputSchema: z.object({
      path: z.string().describe(toolMarker('tcbdeedbb')),
      caption: z.string().max(80).optional(),
    }),
    async execute({ path, caption }) {
      const file = await resolveInProject(projectDir, path);
      if (!/\.(png|jpe?g|webp|gif)$/i.test(file))
        throw new Error('只支持 png / jpg / webp / gif;svg 请先转成 png');
      if ((await stat(file)).size > imageBytes) throw new Error('图片超过 2MB,先压缩或缩小');
      show(await readFile(file));
      return `图片已展示给用户:${path}${caption ? `(${caption})` : ''}`;
    },
  });
