import { join } from 'node:path';
import { tool } from 'ai';
import { z } from 'zod';
import { runApart } from '../../../common/processes/run-apart.ts';
import type { ChartRequest } from '../chart/chart-request.ts';
import type { DocToolContext } from '../doc-tool-context.ts';
import { type MediaMap, resolveMedia } from '../media/load-media.ts';
import { editTarget } from '../paths/edit-target.ts';
import { resolveReadablePath } from '../paths/guards.ts';
import { writeDocOutput } from '../paths/write-doc-output.ts';
import type { editFile } from '../word/editing/edit-program.ts';
import { charts, editOptions, outputPath } from './fields.ts';

async function picturesIn(
  texts: string[],
  context: DocToolContext,
  charts?: ChartRequest[],
): Promise<MediaMap> {
  const { markdownImages } = await import('../word/markdown-images.ts');
  return resolveMedia(
    { ...context, charts },
    texts.flatMap((text) => markdownImages(text)),
  );
}

export const wordCreateTool = (context: DocToolContext) =>
  tool({
    description:
      '生成 Word(.docx):用 Markdown 写全文——# 标题、段落、**粗体**、*斜体*、链接、两级列表、表格、引用、代码块、图片 ![说明](项目里的图片.png)、图表 ![说明](chart:0)(数据放 charts[])。用户要 Word / docx、或之后还要自己改的文档时用。',
    inputSchema: z.object({
      path: outputPath('docx', 'docs/方案.docx'),
      markdown: z.string(),
      title: z.string().optional(),
      charts,
    }),
    async execute({ path, markdown, title, charts }, { abortSignal }) {
      const media = await picturesIn([markdown], context, charts);
      const { markdownToDocx } = await import('../word/markdown-to-docx.ts');
      const bytes = await markdownToDocx(markdown, title, { media });
      abortSignal?.throwIfAborted();
      return writeDocOutput(context, path, 'docx', bytes);
    },
  });

const operation = z.discriminatedUnion('op', [
  z.object({ op: z.literal('replace'), find: z.string().min(1), replace: z.string() }),
  z.object({
    op: z.literal('append'),
    markdown: z.string().describe('可带 ![说明](项目里的图片.png) 和 ![说明](chart:0)'),
  }),
]);

const editProgram = join(import.meta.dirname, '../word/editing/edit-program.ts');

export const wordEditTool = (context: DocToolContext) =>
  tool({
    description:
      '改已有的 .docx(项目里或用户附件),保留其余格式:替换文字(在一个段落内匹配,跨粗体/斜体也行)和/或在末尾追加 Markdown。先用 read_document 看原文,照抄要替换的文字。默认另存为「原名-修改版.docx」,用户明确要改原件才覆盖。没找到的文字会报出来。',
    inputSchema: z.object({
      path: z.string().describe('已有的 .docx'),
      ops: z.array(operation).min(1),
      charts,
      ...editOptions,
    }),
    async execute({ path, ops, charts, saveAs, overwrite }, { abortSignal }) {
      const file = await resolveReadablePath(context, path);
      const appended = ops.flatMap((op) => (op.op === 'append' ? [op.markdown] : []));
      const media = await picturesIn(appended, context, charts);
      const { bytes, changes, notFound } = await runApart<typeof editFile>(
        editProgram,
        { file, ops, media },
        abortSignal,
      );
      const missing = notFound.length > 0 ? `;没找到:${notFound.join(' | ')}` : '';
      if (changes === 0) throw new Error(`没有改动${missing}`);
      const target = await editTarget(context, file, saveAs, overwrite);
      return writeDocOutput(context, target, 'docx', bytes, `,改了 ${changes} 处${missing}`);
    },
  });
