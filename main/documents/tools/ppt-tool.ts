import { tool } from 'ai';
import { z } from 'zod';
import { chartSchema } from '../chart/chart-request.ts';
import type { DocToolContext } from '../doc-tool-context.ts';
import { loadImage } from '../media/load-image.ts';
import { writeDocOutput } from '../paths/write-doc-output.ts';
import { outputPath } from './fields.ts';

const slide = z.object({
  title: z.string(),
  subtitle: z.string().optional().describe('只用于封面页'),
  bullets: z.array(z.string()).optional().describe('要点;以两个空格开头表示子要点'),
  table: z
    .array(z.array(z.union([z.string(), z.number()])))
    .optional()
    .describe('表格行,第一行是表头'),
  image: z.string().optional().describe('项目里的图片(png / jpg / gif)'),
  chart: chartSchema.optional(),
  notes: z.string().optional().describe('演讲者备注'),
});

export const pptCreateTool = (context: DocToolContext) =>
  tool({
    description:
      '生成 PPT(.pptx,16:9):第一页只有标题 / 副标题时是封面;内容页 = 标题 + 要点和/或一个可视元素(图表 / 图片 / 表格),要点和可视元素左右排。图表是 PowerPoint 原生图表(柱状 / 折线 / 饼图),用户能自己改。每页 3~6 条短要点。',
    inputSchema: z.object({
      path: outputPath('pptx', 'docs/产品介绍.pptx'),
      title: z.string().optional(),
      slides: z.array(slide).min(1),
    }),
    async execute({ path, title, slides }, { abortSignal }) {
      const loaded = await Promise.all(
        slides.map(async ({ image, ...rest }) => ({
          ...rest,
          image: image ? await loadImage(context.root, image, context.attachments()) : undefined,
        })),
      );
      const { buildPresentation } = await import('../slides/build-presentation.ts');
      const bytes = await buildPresentation(loaded, title);
      abortSignal?.throwIfAborted();
      return writeDocOutput(context, path, 'pptx', bytes, `,共 ${slides.length} 页`);
    },
  });
